import { watch } from 'vue'
import { shanghaiDate } from '../../../core/tools/days'
import { uncertainWrites } from '../requests/write_failure'
import { store } from '../store'
import type { Load } from './load'

type Loads = Pick<Load<unknown>, 'state' | 'load' | 'scope' | 'isAsked'>

export interface ReloadOptions {
  /** Reads again when the service has newer data, or when something else tells of them. */
  readonly newerData?: boolean | (() => unknown)
  /** Reads again when another day has begun. */
  readonly newDay?: boolean
}

const isAmiss = ({ state }: Loads) => state.status !== 200 || state.text !== ''

/**
 * Keeps loads up to date while a screen is open. Each is read at once, and again when its `scope`
 * changes: what a load asks with, such as the company in view or the assign flow, stands there.
 * While a failure stands it is read every minute. A hidden window waits until it is shown, and news
 * wait for the answer under way.
 *
 *     const model = createPool({ todos: todoApi, ...screenDeps })
 *     useReloads([model.pool, model.people], { newerData: true })
 */
export function useReloads(loads: Loads | readonly Loads[], wishes: ReloadOptions = {}) {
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
    const follow = () => {
      if (!load.isAsked()) read(load, false)
    }
    watch(load.scope, follow, { immediate: true })
    watch(() => load.state.busy, readDue)
  }
  // News that waited, too, come first: they read everything.
  watch(() => store.shown, readDue, { flush: 'post' })

  const { newerData } = wishes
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
      const isNewDay = wishes.newDay === true && day !== today()
      day = today()
      for (const load of all) if (isNewDay || isAmiss(load)) read(load)
    },
  )
}
