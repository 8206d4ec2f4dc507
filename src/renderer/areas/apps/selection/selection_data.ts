/** Parses products and intents (选品意向) of the selection centre, and says how many there are. */
import { nonBlank, idOf, isObj, isOneOf, wholeNumber } from '../../../../core/tools/readers'
import { shape } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { textByStatus, withMalformedText } from '../../../base/requests/status_text'
import { suppliedOf } from '../sister_apps/supplied'
import type { Supplied } from '../sister_apps/supplied'

const isIntent = isOneOf(['want', 'skip'] as const)

const productOf = shape({ id: idOf, name: nonBlank })

const intentFields = shape(
  {
    productId: wholeNumber,
    productName: nonBlank,
    intent: (value) => (isIntent(value) ? value : null),
  },
  { id: wholeNumber, receiptId: nonBlank, receipt: isObj },
)
/** An intent is valid only if it or its receipt has an id. */
const intentOf = (raw: unknown) => {
  const intent = intentFields(raw)
  return intent && (intent.id ?? intent.receiptId) !== null ? intent : null
}
type Intent = Accepted<typeof intentFields>

export const parseProducts = suppliedOf(productOf, '选品中心暂时取不到商品资料')
export const parseIntents = suppliedOf(intentOf, '选品意向暂时取不到')

export const selectionFailureText = withMalformedText(
  textByStatus({ 403: '没有权限查看', 404: '接口尚未开通' }, '服务暂时不可用'),
  '数据格式无法识别',
)

/** The number of products to request. */
export const MOST_PRODUCTS = 2

export function productsText({ items, reason }: Supplied<unknown>): string {
  if (items === null) return reason ?? ''
  if (items.length === 0) return '商品资料：暂无商品'
  const most = items.length === MOST_PRODUCTS ? `（最多 ${MOST_PRODUCTS} 个）` : ''
  return `商品资料：读取到 ${items.length} 个商品${most}`
}

export function intentsText({ items, reason }: Supplied<Intent>): string {
  if (items === null) return reason ?? ''
  const answered = items.filter(({ receipt }) => receipt).length
  const count =
    items.length === 0
      ? '还没有选品意向'
      : `最近读取到 ${items.length} 条意向，其中 ${answered} 条带回执`
  return reason === null ? count : `${count}；部分公司回执暂时缺数`
}
