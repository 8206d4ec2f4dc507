/** The people whom the user may see, as listed by the identity service. Read-only. */
import { computed, reactive, shallowReactive, watch } from 'vue'
import { saveRows } from '../../../base/model_kit/save_rows'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { createPeopleLoads } from '../records/people_loads'
import type { PeopleLoadsDeps } from '../records/people_loads'
import { NOT_GIVEN } from '../shared/manage_texts'
import { completeness, NO_FILTERS, passes, rowOf } from './people_rows'
import type { PeopleFilters, PersonRow } from './people_rows'

export type PeopleDeps = PeopleLoadsDeps & Pick<ScreenDeps, 'toast' | 'saveCsv'>

/**
 * Loads three lists separately and joins them in `rows`, from which the filtered list and the open
 * person are derived. The drawer keeps an id and not a row, so it shows fresh data after a reload
 * and closes if the person is no longer listed.
 */
export function createPeople(deps: PeopleDeps) {
  const { people, companies, grants, scopeText } = createPeopleLoads(deps)
  const state = shallowReactive({
    filters: NO_FILTERS as PeopleFilters,
    openId: null as number | null,
  })

  // Closes the drawer when the company changes, or it would reopen when the user switches back.
  watch(people.scope, () => void (state.openId = null), { flush: 'sync' })

  // Worked out again whenever one of the lists changes, so people appear without waiting for
  // companies or grants. Until the grants are there, each row shows their failure text, or the
  // loading text if there is none.
  const rows = computed(() => {
    const otherLists = {
      companies: companies.state.data,
      grants: grants.state.data,
      noGrants: grants.state.text || '正在加载授权状态',
    }
    return (people.state.data ?? []).map((person) => rowOf(person, otherLists))
  })

  return reactive({
    state,
    people,
    companies,
    grants,
    rows,
    shown: computed(() => rows.value.filter(({ person }) => passes(person, state.filters))),
    opened: computed(() => rows.value.find(({ person }) => person.id === state.openId) ?? null),
    scope: computed(scopeText),

    /** Why lists failed to load. A reason that the people list already gives isn't repeated. */
    problems: computed(() => {
      const { text } = people.state
      // An empty or repeated reason gives a falsy value, which the filter below removes. If people
      // loaded and grants failed with 'X', the result is '订单上传授权：X'; if people failed with 'X' as
      // well, it is just 'X'.
      const also = (name: string, other: string) => other && other !== text && `${name}：${other}`
      return [text, also('公司名单', companies.state.text), also('订单上传授权', grants.state.text)]
        .filter(Boolean)
        .join('；')
    }),
    // Starts all three loads together and resolves when they are done.
    refresh: () => Promise.all([people, companies, grants].map(({ load }) => load())),

    // Exports the rows it is given, in their order, so the caller decides whether the filters
    // apply. Each column pairs a heading with a function that reads its cell from a row.
    exportRows(shown: readonly PersonRow[]) {
      saveRows(deps, {
        name: '人员名单',
        rows: shown,
        columns: [
          ['人员编号', ({ person }) => person.personNo],
          ['姓名', ({ person }) => person.name],
          ['公司', ({ company }) => company],
          ['角色', ({ roles }) => roles],
          ['状态', ({ state: word }) => word],
          ['最后登录', ({ lastSeen }) => lastSeen],
          ['补全情况', completeness],
          ['订单上传授权', ({ grant }) => grant],
        ],
        csv: { missing: NOT_GIVEN },
      })
    },
  })
}
