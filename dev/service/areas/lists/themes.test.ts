import { expect, test } from 'vitest'
import { openService } from '../../testing'

interface Row {
  id: number
  status: string
  tasks: { id: number; status: string; todo_id: number; row_key: string; has_rows: boolean }[]
}
interface List {
  id: number
  theme_key: string
  company_id: string
  data_day: string
  row_count: number
  pending_rows: number
  requires_confirmation: boolean
}

const TODAY = '2026-03-02'

function people() {
  const service = openService()
  const ask = { operator: service.as('operator'), boss: service.as('叶南橙') }
  const listOf = (theme: string) => {
    const { items } = ask.boss<{ items: List[] }>('GET /api/plan/theme-lists?scope=company')
    const list = items.find(({ theme_key, data_day }) => theme_key === theme && data_day === TODAY)
    if (!list) throw new Error(`no list of today for ${theme}`)
    return { ...list, path: `/api/plan/theme-lists/${String(list.id)}` }
  }
  const rowsOf = (path: string) =>
    ask.boss<{ items: Row[] }>(`GET ${path}/rows?page_size=200`).items
  return { ...ask, listOf, rowsOf }
}

test('a row handled in a list is done there once it is accepted in its task', () => {
  const { operator, boss, listOf, rowsOf } = people()
  const { path } = listOf('promotion_round')
  const task = rowsOf(path)
    .flatMap(({ tasks }) => tasks)
    .find(({ status, has_rows }) => status === 'open' && has_rows)
  const again = () =>
    rowsOf(path)
      .flatMap(({ tasks }) => tasks)
      .find(({ id }) => id === task?.id)
  expect(operator(`POST ${path}/handle`, { task_ids: [task?.id], result: '' })).toMatchObject({
    handled_tasks: 1,
  })
  expect(again()).toMatchObject({ status: 'check' })
  expect(operator(`POST ${path}/handle`, { task_ids: [task?.id] })).toMatchObject({
    handled_tasks: 0,
  })

  const todo = `/api/plan/todo/${String(task?.todo_id)}`
  const { rows } = boss<{ rows: { row_key: string }[] }>(`GET ${todo}`)
  const row = rows.find(({ row_key }) => row_key === task?.row_key)
  boss(`POST ${todo}/rows/accept`, { rows: [row] })
  expect(again()).toMatchObject({ status: 'done' })
})

test('rows of an unconfirmed list can be skipped, but not handled', () => {
  const { operator, boss, listOf, rowsOf } = people()
  const { path, requires_confirmation, pending_rows } = listOf('goods_handling')
  expect(requires_confirmation).toBe(true)
  const [first, second] = rowsOf(path)
  const body = { task_ids: first?.tasks.slice(0, 1).map(({ id }) => id), result: '清仓' }
  expect(operator(`POST ${path}/handle`, body)).toBe(409)
  expect(operator(`POST ${path}/confirm`)).toBe(403)
  // A row can be skipped before the list is confirmed.
  const [third] = rowsOf(path).slice(2)
  expect(boss(`POST ${path}/rows/${String(third?.id)}/skip`, { note: '断货了' })).toMatchObject({
    ok: true,
  })
  expect(boss(`POST ${path}/confirm`)).toEqual({ ok: true })
  expect(operator(`POST ${path}/handle`, body)).toBe(422)
  const skip = `POST ${path}/rows/${String(second?.id)}/skip`
  expect(operator(skip, { note: '留着' })).toBe(403)
  expect(boss(skip, { note: '' })).toBe(422)
  expect(boss(skip, { note: '过季了，留到明年' })).toMatchObject({ ok: true })
  expect(listOf('goods_handling')).toMatchObject({
    requires_confirmation: false,
    pending_rows: pending_rows - 2,
  })
})
