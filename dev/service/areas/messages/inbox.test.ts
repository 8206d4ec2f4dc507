/*
 * Tests the inbox through its routes: paging, who gets which reminders, and marking a group as
 * read. Each test opens its own service, so reminders that one adds or marks don't affect another.
 * The expected numbers mostly come from comparing two routes that must agree, not from fixed
 * totals.
 */
import { expect, test } from 'vitest'
import { openService } from '../../testing'

interface Item {
  id: number
  fold_count: number
  fold_unread: number
  read_at: string | null
  company_id: string
  audience: string
  category: string
}
interface Page {
  items: Item[]
  unread_count: number
  total: number
  next_offset: number | null
  next_cursor: string | null
}

type Ask = ReturnType<ReturnType<typeof openService>['as']>

/**
 * Follows `next_offset` until it is null and collects the rows of all pages. The totals are those
 * of the last page, which is enough because each page reports them for the whole inbox.
 */
function everyRow(ask: Ask, scope = '') {
  const rows: Item[] = []
  let offset: number | null = 0
  let last: Page | null = null
  while (offset !== null) {
    last = ask<Page>(`GET /api/hub/inbox/folded?offset=${String(offset)}&limit=50${scope}`)
    rows.push(...last.items)
    offset = last.next_offset
  }
  return { rows, total: last?.total, unread: last?.unread_count }
}

const sum = (numbers: number[]) => numbers.reduce((all, each) => all + each, 0)

test('the pages of the folded inbox contain every reminder exactly once', () => {
  const ask = openService().as('admin')
  const { rows, total, unread } = everyRow(ask)
  // A row missing between two pages would leave fewer distinct ids than `total`.
  expect(new Set(rows.map(({ id }) => id)).size).toBe(total)
  // Reminders of overdue tasks are added to the sample history.
  const history = rows.filter(({ category }) => category !== 'task_overdue')
  expect(sum(history.map((row) => row.fold_count))).toBe(600)
  expect(sum(rows.map((row) => row.fold_unread))).toBe(unread)
  // The folded and the plain list must agree on the number of unread reminders, although they
  // count them along different paths.
  expect(ask<Page>('GET /api/hub/inbox?unread_only=true').unread_count).toBe(unread)

  // Takes a fold with several reminders, as a single one wouldn't show whether `same` returns them
  // all. The first must be the one that stands for the row.
  const folded = rows.find((row) => row.fold_count > 3)
  const same = ask<Page>(`GET /api/hub/messages/${String(folded?.id)}/same`)
  expect(same.items).toHaveLength(folded?.fold_count ?? 0)
  expect(same.items[0]?.id).toBe(folded?.id)
})

test('people get only the reminders that concern them', () => {
  const service = openService()
  const own = everyRow(service.as('operator')).rows
  // '*' marks reminders to the whole group, which an operator gets besides those of their own
  // company.
  expect(new Set(own.map((row) => row.company_id))).toEqual(new Set(['SH01', '*']))
  expect(own.some((row) => row.audience === 'boss')).toBe(false)
  expect(everyRow(service.as('none')).rows).toEqual([])

  const hq = service.as('hq')
  // Both spellings of the company must select the same rows.
  expect(everyRow(hq, '&company=suyan')).toEqual(everyRow(hq, '&company=SH03'))

  // Reminders to the whole group are included when one company is chosen, so that the message
  // centre shows the same number as the tray.
  const boss = service.as('boss')
  expect(everyRow(boss, '&company=SH03').unread).toBe(everyRow(boss).unread)
})

test('unread reminders are listed newest first, without duplicates across pages', () => {
  const service = openService()
  // 120 is more than two pages of 50, so that the loop has to follow the cursor.
  service.ask('POST /dev/remind', { company: 'SH03', count: 120 })
  const boss = service.as('boss')
  const ids: number[] = []
  let cursor = ''
  for (;;) {
    const page = boss<Page>(`GET /api/hub/inbox?status=unread&limit=50&cursor=${cursor}`)
    ids.push(...page.items.map(({ id }) => id))
    if (page.next_cursor === null) break
    cursor = page.next_cursor
  }
  // Compares with a sorted copy without duplicates, so a repeated id fails as well as a wrong
  // order. This relies on newer reminders having higher ids.
  expect(ids).toEqual([...new Set(ids)].sort((one, other) => other - one))
  expect(ids).toHaveLength(boss<Page>('GET /api/hub/inbox?unread_only=true').unread_count)
})

test('marking a group as read skips its urgent reminders', () => {
  const service = openService()
  const boss = service.as('boss')
  // Clears what the sample history left unread in this group, so that the counts below come from
  // the four reminders added next.
  boss('POST /api/hub/inbox/read-group', { group: 'promo' })
  service.ask('POST /dev/remind', { person: 'boss', group: 'promo', level: 'normal', count: 3 })
  service.ask('POST /dev/remind', { person: 'boss', group: 'promo', level: 'urgent' })
  const read = () => boss('POST /api/hub/inbox/read-group', { group: 'promo' })
  expect(read()).toEqual({ changed: 3, skipped_urgent: 1 })
  // The second call finds nothing more to change, but the urgent reminder is still unread and is
  // reported as skipped again.
  expect(read()).toEqual({ changed: 0, skipped_urgent: 1 })
})
