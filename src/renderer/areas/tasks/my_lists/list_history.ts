/** Opens the chosen list as of an earlier day, and returns to the latest one. */
import { shallowReactive, watch } from 'vue'
import { createTurn } from '../../../../core/tools/turn'
import { loadErrorText } from '../shared/task_pages'
import type { ThemeApi, ThemeView } from './theme_lists/theme_api'
import { sameKind, themeListsOf } from './theme_lists/theme_list'
import type { ThemeList } from './theme_lists/theme_list'

export interface ListHistoryDeps {
  readonly themes: Pick<ThemeApi, 'history'>
  readonly inView: () => ThemeView
  readonly chosen: () => ThemeList | null
  /** The lists of the newest data day. */
  readonly latest: () => readonly ThemeList[]
  readonly choose: (list: ThemeList) => void
}

export function createListHistory({ themes, inView, ...deps }: ListHistoryDeps) {
  const state = shallowReactive({ day: '', problem: '', busy: false })
  const turn = createTurn()

  // Ignores a pending response once another list is chosen, as it would replace that choice.
  watch(
    () => deps.chosen()?.id,
    () => {
      // Makes the number held by a waiting `openDay` outdated, so that it stops after its request.
      turn.next()
      // `busy` has to be reset here, because an outdated `openDay` returns before it would clear
      // the flag.
      Object.assign(state, { day: deps.chosen()?.dataDay ?? '', problem: '', busy: false })
    },
    { flush: 'sync' },
  )

  // Looks up the list of the same kind for the picked day and chooses it. That changes the chosen
  // id, so the watcher above then sets `day` to the day of the opened list.
  async function openDay() {
    const chosen = deps.chosen()
    if (chosen === null) return
    if (!state.day) return void (state.problem = '先选一个数据日')
    const mine = turn.next()
    Object.assign(state, { busy: true, problem: '' })
    const response = await themes.history(chosen, state.day, inView())
    if (!turn.isCurrent(mine)) return
    state.busy = false
    const dayLists = response.ok ? themeListsOf(response.data) : null
    // A successful response that can't be read as lists ends here too, not just a failed request.
    if (dayLists === null) return void (state.problem = loadErrorText(response))
    const earlier = dayLists.find((list) => sameKind(list, chosen) && list.dataDay === state.day)
    if (earlier) deps.choose(earlier)
    else state.problem = '这个数据日没有可见清单'
  }

  function backToLatest() {
    const chosen = deps.chosen()
    // Matches by kind because the newest list has a different id from the earlier one. With no
    // list chosen, the message below appears as well.
    const newest = chosen && deps.latest().find((list) => sameKind(list, chosen))
    if (newest) deps.choose(newest)
    else state.problem = '这份清单还没有最新一期'
  }

  return Object.freeze({ state, openDay, backToLatest })
}
