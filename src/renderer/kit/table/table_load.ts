import type { LoadState } from '../../base/model_kit/load'

/** What a table has to know of a load; those of `createLoad` are fit. */
export interface TableLoad {
  readonly state: Pick<LoadState<unknown>, 'kind' | 'data' | 'text' | 'busy'>
  readonly load: () => unknown
}

/** What it means that there are no rows: `unsure` when some may be lacking. */
function meaningOfNone(states: readonly TableLoad['state'][]) {
  if (states.some(({ kind }) => kind === 'failed')) return 'failed'
  if (states.some(({ kind, text }) => kind !== 'ready' && !text)) return 'waiting'
  return states.some(({ text }) => text) ? 'unsure' : 'empty'
}

/** What a table tells of the loads that its rows come from. Rows without a load are all there. */
export function combineLoads(loads: readonly TableLoad[]) {
  const lacking = loads.filter(({ state }) => state.text)
  return {
    /** Why rows are lacking, or older than they should be. */
    text: lacking[0]?.state.text ?? '',
    /** Whether people wait; with the first rows they work while the rest comes in. */
    busy: loads.some(({ state }) => state.busy && (state.kind !== 'partial' || state.text !== '')),
    none: meaningOfNone(loads.map(({ state }) => state)),
    retry: () => lacking.forEach(({ load }) => void load()),
  }
}
