import type { LoadState } from '../../base/model_kit/load'

/** The properties of a load that tables use. See `createLoad`. */
export interface TableLoad {
  readonly state: Pick<LoadState<unknown>, 'kind' | 'data' | 'text' | 'busy'>
  readonly load: () => unknown
}

/** Why a table has no rows. `unsure` means that some data are missing or out of date. */
function whyNoRows(states: readonly TableLoad['state'][]) {
  if (states.some(({ kind }) => kind === 'failed')) return 'failed'
  if (states.some(({ kind, text }) => kind !== 'ready' && !text)) return 'waiting'
  return states.some(({ text }) => text) ? 'unsure' : 'empty'
}

/** Combines the states of the loads that a table's rows come from. */
export function combineLoads(loads: readonly TableLoad[]) {
  const incomplete = loads.filter(({ state }) => state.text)
  return {
    /** Why rows are missing or out of date; empty if no load reports a reason. */
    text: incomplete[0]?.state.text ?? '',
    /** Whether the table is loading. False if the first rows are shown and the rest is loading. */
    busy: loads.some(({ state }) => state.busy && (state.kind !== 'partial' || state.text !== '')),
    none: whyNoRows(loads.map(({ state }) => state)),
    retry: () => incomplete.forEach(({ load }) => void load()),
  }
}
