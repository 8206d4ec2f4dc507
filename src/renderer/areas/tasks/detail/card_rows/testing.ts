/** For tests only: a sample task that is split into rows. */
import type { Rec } from '../../../../../core/tools/readers'
import { sampleTask } from '../../action/testing'

const GOODS = ['折叠收纳箱 45L 加厚款', '便携保温餐盒 800ml', '儿童防滑浴室凳', '宝宝餐椅坐垫']
/**
 * `DONE` copies these fields and then sets its own `status`. The spread has to come first there,
 * as the later key wins in an object literal.
 */
const CHECKED = { handler_name: '程小溪', handled_at: '2026-12-30T17:02:00+08:00', status: 'check' }
const DONE = {
  ...CHECKED,
  status: 'done',
  acceptor_name: '顾明岩',
  accepted_at: '2026-12-31T09:05:00+08:00',
}
/**
 * `splitRows` picks a state by the row's index modulo 3. Of 7 rows, indexes 0, 3 and 6 are done, 1
 * and 4 wait for acceptance, and 2 and 5 are open.
 */
const STATES = [
  { ...DONE, result: '清仓：7 折报元旦活动', actions: [] },
  { ...CHECKED, result: '供应商答应换货', actions: ['accept', 'reject'] },
  { status: 'open', result: '', actions: ['handle'] },
]

/**
 * Rows in the service's format. Their states repeat: done, waiting for acceptance, to be handled.
 */
export const splitRows = (count: number): Rec[] =>
  Array.from({ length: count }, (_, at) => ({
    row_key: `row${at}`,
    stage: 1,
    revision: 1,
    shop_code: ['al_chengxi', 'tm_chengxi'][at % 2],
    action: `库存 ${310 - (at % 300)} 件，建议清仓`,
    columns: {
      商品: `${GOODS[at % GOODS.length] ?? ''} ${at + 1} 号`,
      ...Object.fromEntries(
        Array.from({ length: 11 }, (__, column) => [
          `近 ${(column + 1) * 7} 天销量`,
          (at * 37 + column * 11) % 900,
        ]),
      ),
    },
    ...STATES[at % STATES.length],
  }))

/**
 * `more` is spread last, so a test can replace any field set here, even `rows`.
 */
export const sampleSplit = (count: number, more: Rec = {}) =>
  sampleTask({
    title: '滞销商品：清仓、调拨或保留',
    has_rows: true,
    rows: splitRows(count),
    ...more,
  })
