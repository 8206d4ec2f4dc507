import { int } from '../../../../src/core/tools/readers'
import { createPerViewer, personKey, seesAll } from '../../calls'
import type { Call, Viewer } from '../../calls'
import { GOODS } from '../../data/filler'
import { createRandom, seedOf } from '../../data/random'
import type { Routes } from '../../router'
import { HOUR, stamp } from '../../time'

const PRODUCTS = GOODS.map((name, at) => ({
  id: 300 + at,
  name,
  code: `LH${String(1200 + at * 7)}`,
  has_selling: at % 3 > 0,
  variants: [{ spec: '米白', stock_status: 'in' }],
}))

/** The selection centre (选品中心): its products, and which of them a person wants or skips. */
export function createSelectionRoutes(now: () => number): Routes<Call> {
  const intentsOf = createPerViewer((viewer: Viewer) => {
    const random = createRandom(seedOf(`${viewer.self.name}selection`))
    return PRODUCTS.filter(() => random.happens(0.5)).map((product, at) => ({
      id: 70 + at,
      product_id: product.id,
      product_name: product.name,
      intent: random.happens(0.8) ? 'want' : 'skip',
      created_at: stamp(now() - (at * 9 + 2) * HOUR),
      receipt: at % 3 === 0 ? { center_accepted: true, status_label: '选品中心已收下' } : null,
    }))
  }, personKey)

  const first = <T>({ query }: Call, all: readonly T[]) =>
    all.slice(0, int(Number(query.get('limit'))) || all.length)

  return {
    'GET /api/apps/selection/products': (call) => ({ state: 'ok', items: first(call, PRODUCTS) }),

    // For people who see all companies, the data are marked as incomplete, as if one company hadn't
    // sent anything yet.
    'GET /api/apps/selection/intents': (call) => ({
      state: seesAll(call.viewer) ? 'partial' : 'ok',
      items: first(call, intentsOf(call.viewer)),
    }),
  }
}
