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

/** The filters of the top bar. */
export type ScreenView = Omit<typeof tdView, 'company'> & {
  /** The OA service's company code, such as "SH03"; empty for the whole group. */
  readonly company: string
}

/** The environment of a screen's model. Its test passes in `createTestDeps` instead. */
export interface ScreenDeps {
  /** The current record of the signed-in person. */
  readonly person: () => Me | null
  /** Identifies the person and whom they view the client as, for `samePerson`. */
  readonly who: () => unknown
  readonly view: ScreenView
  readonly now: () => number
  readonly toast: ShowToast
  readonly saveCsv: Saving['saveCsv']
  readonly saveFile: Saving['saveFile']
}

/**
 * Passed to the model of a screen, which declares the parts that it needs:
 *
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
