/** For tests and benchmarks only. */
import { reactive, shallowReactive } from 'vue'
import { notificationIdentity } from '../../../core/view_as'
import type { Me } from '../../../shared/records'
import type { SaveTexts } from '../save_file'
import type { ScreenDeps, ScreenView } from './screen_deps'

/** Records each toast as "kind: text". */
export function recordToasts() {
  const recorded: string[] = []
  const note = (kind: string) => (text: unknown) => void recorded.push(`${kind}: ${String(text)}`)
  const toast = Object.assign((text: unknown, kind = 'info') => note(kind)(text), {
    info: note('info'),
    success: note('success'),
    warning: note('warning'),
    error: note('error'),
    closeError: note('closed'),
  })
  return { recorded, toast }
}

/** A person of the company SH03. */
export const personOf = (role: string, more: Partial<Me> = {}): Me => ({
  person_no: 'P1',
  company_id: 'SH03',
  roles: [{ role }],
  ...more,
})

/**
 * The dependencies for the test of a screen's model. The test can change `world` and `view` at any
 * time. Toasts and saved files are recorded.
 */
export function createTestDeps(
  me: Me | null = personOf('operator'),
  now = '2026-03-02T10:00:00+08:00',
) {
  const { recorded, toast } = recordToasts()
  const saved: unknown[][] = []
  const world = shallowReactive({ me, now: Date.parse(now) })
  const view: { -readonly [Key in keyof ScreenView]: ScreenView[Key] } = reactive({
    company: '',
    shop: '',
    caliber: 'orders_shipped',
    period: '7d',
    key: '',
  })
  function save({ done = '已导出' }: SaveTexts = {}, ...file: unknown[]) {
    saved.push(file)
    toast.success(done)
    return Promise.resolve(true)
  }
  const deps: ScreenDeps = {
    person: () => world.me,
    who: () => notificationIdentity(world.me),
    view,
    now: () => world.now,
    toast,
    saveCsv: (name, rows, texts) => save(texts, name, ...rows),
    saveFile: (name, content, texts) => save(texts, name, content),
  }
  return { deps, world, view, recorded, saved }
}
