/** Products that sell elsewhere: one task for all of them, with a row for each. */
import type { Role } from '../../../data/people'

export interface RowKind {
  readonly key: string
  readonly label: string
  readonly category: string
  readonly action: string
  /** Column names with texts whose gaps `createFiller` fills. */
  readonly columns: Readonly<Record<string, string>>
  readonly owner: Role
}

export const ROW_KINDS: readonly RowKind[] = [
  {
    key: 'peer_rise',
    label: '同行热卖',
    category: 'jst_peer_rise',
    action: '决定跟不跟，跟的话交给哪家店',
    columns: {
      商品: '{goods}',
      同行近7天销量: '{many}',
      比上周多: '{rate}',
      同行售价: '￥{few}.{many}',
    },
    owner: 'branch_boss',
  },
  {
    key: 'product_follow',
    label: '商品跟进',
    category: 'jst_product_follow',
    action: '上架同款，或者说明为什么先不动',
    columns: { 商品: '{goods}', 同行近7天销量: '{many}', 同行售价: '￥{few}.{many}' },
    owner: 'operator',
  },
]
