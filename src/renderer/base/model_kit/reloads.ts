import { watch } from 'vue'
import { shanghaiDate } from '../../../core/tools/days'
import { uncertainWrites } from '../requests/write_failure'
import { store } from '../store'
import type { Load } from './load'

type AnyLoad = Pick<Load<unknown>, 'state' | 'load' | 'scope' | 'isLoading'>

export interface ReloadOptions {
  /** Reloads when there are newer data. Pass a function to reload only when its result changes. */
  readonly newerData?: boolean | (() => unknown)
  /** Reloads when another day has begun. */
  readonly newDay?: boolean
}

const needsRetry = ({ state }: AnyLoad) =>
  !state.busy && (state.status !== 200 || state.text !== '')

/**
 * Keeps loads up to date while a screen is open. Each load starts at once, and again when its
 * `scope` changes, so `scope` must include everything that the request depends on, such as the
 * company chosen in the top bar. A failed load is retried about once a minute. While the window is
 * hidden, loads wait until it is shown. Newer data are loaded after the running request.
 *
 *     const model = createPool({ todos: todoApi, ...screenDeps })
 *     useReloads([model.pool, model.people], { newerData: true })
 */
export function useReloads(loads: AnyLoad | readonly AnyLoad[], options: ReloadOptions = {}) {
  const all = [loads].flat() as readonly AnyLoad[]
  const due = new Set<AnyLoad>()

  function reload(load: AnyLoad, mayWait = true) {
    if (!store.shown || (mayWait && load.state.busy)) due.add(load)
    else {
      due.delete(load)
      void load.load()
    }
  }
  const reloadDue = () => [...due].forEach((load) => reload(load))

  for (const load of all) {
    const onScopeChange = () => {
      if (!load.isLoading()) reload(load, false)
    }
    watch(load.scope, onScopeChange, { immediate: true })
    watch(() => load.state.busy, reloadDue)
  }
  // `post` runs this after the watcher for newer data, so that a shown window loads only once.
  watch(() => store.shown, reloadDue, { flush: 'post' })

  const { newerData } = options
  if (newerData)
    watch(newerData === true ? () => store.pollTick : newerData, () =>
      all.forEach((load) => reload(load)),
    )

  watch(uncertainWrites, () => all.forEach((load) => reload(load)))

  const today = () => shanghaiDate(0, Date.now())
  let day = today()
  watch(
    () => store.inboxPolls,
    () => {
      const isNewDay = options.newDay === true && day !== today()
      day = today()
      for (const load of all) if (isNewDay || needsRetry(load)) reload(load)
    },
  )
}
