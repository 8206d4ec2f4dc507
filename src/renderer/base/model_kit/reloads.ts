import { watch } from 'vue'
import { shanghaiDate } from '../../../core/tools/days'
import { uncertainWrites } from '../requests/write_failure'
import { store } from '../store'
import type { Load } from './load'

type Loads = Pick<Load<unknown>, 'state' | 'load' | 'scope' | 'isAsked'>

export interface ReloadOptions {
  /** Reloads when the service has newer data, or when the result of this function changes. */
  readonly newerData?: boolean | (() => unknown)
  /** Reloads when another day has begun. */
  readonly newDay?: boolean
}

const hasFailed = ({ state }: Loads) => state.status !== 200 || state.text !== ''

/**
 * Keeps loads up to date while a screen is open. Each one starts at once, and again when its
 * `scope` changes, so `scope` must include everything that the request depends on, such as the
 * company chosen in the top bar. A failed load is retried about once a minute. A hidden window
 * reloads when it is shown, and newer data are loaded after the running request.
 *
 *     const model = createPool({ todos: todoApi, ...screenDeps })
 *     useReloads([model.pool, model.people], { newerData: true })
 */
export function useReloads(loads: Loads | readonly Loads[], options: ReloadOptions = {}) {
  const all = [loads].flat() as readonly Loads[]
  const due = new Set<Loads>()

  function read(load: Loads, mayWait = true) {
    if (!store.shown || (mayWait && load.state.busy)) due.add(load)
    else {
      due.delete(load)
      void load.load()
    }
  }
  const readDue = () => [...due].forEach((load) => read(load))

  for (const load of all) {
    const onScopeChange = () => {
      if (!load.isAsked()) read(load, false)
    }
    watch(load.scope, onScopeChange, { immediate: true })
    watch(() => load.state.busy, readDue)
  }
  // `post`: after the refreshes that waited for the window, too, as they reload everything.
  watch(() => store.shown, readDue, { flush: 'post' })

  const { newerData } = options
  if (newerData)
    watch(newerData === true ? () => store.pollTick : newerData, () =>
      all.forEach((load) => read(load)),
    )

  watch(uncertainWrites, () => all.forEach((load) => read(load)))

  const today = () => shanghaiDate(0, Date.now())
  let day = today()
  watch(
    () => store.inboxLooks,
    () => {
      const isNewDay = options.newDay === true && day !== today()
      day = today()
      for (const load of all) if (isNewDay || hasFailed(load)) read(load)
    },
  )
}
