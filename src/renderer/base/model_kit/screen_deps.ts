import { computed, reactive, readonly, toRefs } from 'vue'
import { oaCompanyOf } from '../../../core/companies'
import type { Me } from '../../../shared/records'
import { signedIn } from '../same_person'
import { saveCsv, saveFile } from '../save_file'
import type { Saving } from '../save_file'
import { store } from '../store'
import { toast } from '../toasts'
import type { ShowToast } from '../toasts'
import { tdView } from '../top_bar_state/td_view'

/** What the top bar has in view. */
export type ScreenView = Omit<typeof tdView, 'company'> & {
  /** The service's id, such as "SH03"; empty for the whole group. */
  readonly company: string
}

/** What a screen's model is handed; its test hands it `createTestDeps` instead. */
export interface ScreenDeps {
  /** Who is signed in, as the service describes them now. */
  readonly person: () => Me | null
  /** For `samePerson` and `createRequestRunner`. */
  readonly who: () => unknown
  readonly view: ScreenView
  readonly now: () => number
  readonly toast: ShowToast
  readonly saveCsv: Saving['saveCsv']
  readonly saveFile: Saving['saveFile']
}

/**
 *     export function createPool({ todos, person, view, toast }: PoolDeps) {}
 *     interface PoolDeps extends Pick<ScreenDeps, 'person' | 'view' | 'toast'> { … }
 *
 *     const model = createPool({ todos: todoApi, ...screenDeps })
 */
export const screenDeps: ScreenDeps = Object.freeze({
  person: () => store.auth.me,
  who: signedIn,
  view: readonly(
    reactive({
      ...toRefs(tdView),
      company: computed(() => (tdView.company === 'group' ? '' : oaCompanyOf(tdView.company))),
    }),
  ),
  now: Date.now,
  toast,
  saveCsv,
  saveFile,
})
