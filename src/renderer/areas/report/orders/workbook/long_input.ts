/*
 * Builds the workbook up front and returns a function that only runs `hintOf`, so a caller can
 * time the detection without the construction.
 */
import { workbookOf } from '../../../../../core/tools/workbook'
import { hintOf } from './orders'

/** Benchmark: detects the shop and days of a workbook with `size` orders. */
export const longInput = {
  what: 'orders in a file',
  async work(size: number) {
    // Days repeat after 28: order 27 falls on 03-28, order 28 on 03-01 again.
    const rows = Array.from({ length: size }, (_, at) => [
      `订单 ${at}`,
      '橙溪 1688 旗舰店',
      `2026-03-${String((at % 28) + 1).padStart(2, '0')} 09:12:00`,
    ])
    const heads = ['订单编号', '卖家会员名', '订单创建时间']
    const sheet = { name: '订单', widths: [20, 20, 20], rows: [heads, ...rows] }
    const file = workbookOf(sheet, new Date('2026-03-02T08:00:00Z'))
    return () => hintOf(file, { '橙溪 1688 旗舰店': 'cx1' })
  },
}
