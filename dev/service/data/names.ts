/** Names for long lists, in which each customer and product appears once. */
import { CUSTOMERS, GOODS } from './filler'

const words = (text: string) => text.split(' ')

const CITIES = words('宁波 金华 温州 长沙 合肥 南昌 福州 济南 昆明 南宁 太原 沈阳')
const NAMES = words('木棉 初见 山海 百汇 小满 青禾 万家 悦选 拾光 友邻 晨曦 鼎盛')
const TRADES = words('家居 百货 超市 生活馆 杂货 礼品 批发部 商行')
const COLOURS = words('米白 浅灰 墨绿 天蓝 奶咖 焦糖 雾粉 藏青 透明 原木')
const SIZES = words('小号 中号 大号 两只装 四只装 加厚款 升级款 便携款')

const pick = (list: readonly string[], at: number) => list[at % list.length] ?? ''

/** One word from each list. Repeats only after all combinations have been used. */
function combine(lists: readonly (readonly string[])[], at: number) {
  let rest = at
  return lists.map((list) => {
    const word = pick(list, rest)
    rest = Math.floor(rest / list.length)
    return word
  })
}

export const customerAt = (at: number) =>
  CUSTOMERS[at] ?? combine([CITIES, NAMES, TRADES], at - CUSTOMERS.length).join('')

export function goodsAt(at: number) {
  const [goods = '', ...kind] = combine([GOODS, COLOURS, SIZES], at - GOODS.length)
  return GOODS[at] ?? `${goods} ${kind.join('')}`
}
