/*
 * Supplies invented words and numbers for sample records. A filler draws one value for each
 * placeholder when it is created, then puts these values into every text it is given. The lists of
 * goods and customers also serve as the first entries of longer generated lists.
 */
import { fmtNum } from '../../../src/core/tools/numbers'
import type { Company, Shop } from './companies'
import type { Random } from './random'

export const GOODS = [
  '折叠收纳箱 45L',
  '加厚不锈钢晾衣架',
  '双层玻璃保温杯',
  '硅藻泥吸水脚垫',
  '竹纤维洗碗巾',
  '儿童餐盘三件套',
  '无痕挂钩 20 只装',
  '防潮密封罐',
  '桌面文件架',
  '牛皮纸手提袋',
  '户外折叠椅',
  '便携保温餐盒',
  'A5 活页笔记本',
  '旋转调料盒',
  '衣物真空压缩袋',
]
export const CUSTOMERS = [
  '杭州禾木家居',
  '义乌联盛百货',
  '成都小满生活馆',
  '广州优品汇',
  '青岛海岸礼品',
  '武汉一丁文具',
  '西安老周批发部',
  '厦门鹭岛杂货',
  '郑州佳和超市',
  '苏州木子店',
]
const COLLEAGUES = ['陈嘉禾', '许青', '何小满', '罗一鸣', '宋知夏', '梁栋']
const LISTS = ['催发货', '快断货', '老客户回访', '差评回复', '滞销清理']

/**
 * Returns a function that fills placeholders such as `{goods}` in sample texts. Each placeholder
 * keeps its value, so that the title and text of a record match.
 */
export function createFiller(
  random: Random,
  company: Company | null,
  shop: Shop | null,
  known: Readonly<Record<string, string>> = {},
) {
  // All values are drawn here, used or not, so the texts don't affect later random numbers. Adding
  // or moving a draw changes the sample data that follow. Entries in `known` win over drawn ones.
  const values: Readonly<Record<string, string>> = {
    few: String(random.integer(2, 9)),
    many: String(random.integer(12, 86)),
    days: String(random.integer(8, 45)),
    hour: String(random.integer(15, 20)),
    rate: `${String(random.integer(8, 46))}%`,
    money: `￥${fmtNum(random.integer(12, 480) * 50)}`,
    goods: random.pick(GOODS),
    customer: random.pick(CUSTOMERS),
    person: random.pick(COLLEAGUES),
    list: random.pick(LISTS),
    company: company?.name ?? '集团',
    shop: shop?.name ?? '各店',
    ...known,
  }
  // An unknown placeholder stays in the text, braces included.
  return (text: string) => text.replace(/\{(\w+)\}/g, (gap, name: string) => values[name] ?? gap)
}

/**
 * Gives one colleague in about 60% of cases, otherwise an empty list.
 */
export const pickColleagues = (random: Random) =>
  random.happens(0.6) ? [random.pick(COLLEAGUES)] : []
