/** A list of the user's own memories or scheduled questions, with search, export and deletion. */
import { computed, reactive, shallowReactive } from 'vue'
import type { ApiResult } from '../../../../shared/records'
import { createLoad } from '../../../base/model_kit/load'
import type { LoadResult } from '../../../base/model_kit/load_result'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { deleteFailureText } from '../../../base/requests/delete_failure'
import { isReadOnly } from '../../../base/roles'
import { samePerson } from '../../../base/same_person'
import type { Question } from '../../../kit/dialogs/confirm'
import { aiRoleOf, scopeLineOf, scopeTagOf } from '../records/ai_roles'
import { serviceFailure } from '../records/ai_v2_api'
import { exportCsv } from '../records/table_files'

/** Exported in place of data that the service doesn't provide. */
export const NOT_SUPPLIED = '暂未提供'

export interface SavedItemsDeps extends ScreenDeps {
  readonly ask: (question: Question) => Promise<boolean>
}

export interface SavedItemKind<Row> {
  readonly read: () => Promise<LoadResult<readonly Row[]>>
  /** Whether a row matches the search. `word` is trimmed. */
  readonly matches: (row: Row, word: string) => boolean
  readonly remove: (id: number) => Promise<ApiResult>
  readonly question: (row: Row) => Pick<Question, 'title' | 'text' | 'note' | 'yes'>
  readonly removed: string
  readonly title: string
  /** The columns of the exported file, each with its title and the text of a cell. */
  readonly columns: readonly (readonly [head: string, cell: (row: Row) => string])[]
}

export function createSavedItems<Row extends { readonly id: number }>(
  deps: SavedItemsDeps,
  kind: SavedItemKind<Row>,
) {
  const { person, who, toast, ask } = deps
  const state = shallowReactive({ word: '' })
  const list = createLoad({ ask: kind.read })
  const readOnly = computed(() => isReadOnly(person()))
  const rows = computed(() =>
    (list.state.data ?? []).filter((row) => kind.matches(row, state.word.trim())),
  )
  /** The user's role, and the data that the assistant may show them. */
  const scope = computed(() => {
    const role = aiRoleOf(person())
    return [`身份：${scopeTagOf(role).replace('视角', '')}`, scopeLineOf(role, person())]
  })

  async function remove(row: Row) {
    if (readOnly.value) return
    const isSame = samePerson(who)
    await ask({
      ...kind.question(row),
      no: '先不删',
      danger: true,
      async run() {
        const failure = await deleteFailureText(
          await kind.remove(row.id),
          serviceFailure,
          async () =>
            !(await list.load()) || (list.state.data ?? []).some(({ id }) => id === row.id),
        )
        if (!isSame()) return null
        if (failure) return failure
        toast.success(kind.removed)
        list.change((all) => all.filter(({ id }) => id !== row.id))
        void list.load()
        return null
      },
    })
  }

  return reactive({
    list,
    state,
    readOnly,
    rows,
    scope,
    remove,
    canExport: computed(() => list.state.kind === 'ready' && rows.value.length > 0),
    exportRows: () =>
      exportCsv(deps, {
        title: kind.title,
        columns: kind.columns.map(([head]) => head),
        rows: rows.value.map((row) => kind.columns.map(([, cell]) => cell(row))),
      }),
  })
}
