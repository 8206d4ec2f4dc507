/** Tasks about products that sell well elsewhere, with a row for each product. */
import type { Role } from '../../../data/people'

export interface RowKind {
  readonly key: string
  readonly label: string
  readonly category: string
  readonly action: string
  readonly steps: string
  /** Titles of its subtasks. */
  readonly children: readonly string[]
  /** Column names and cell templates for `createFiller`. */
  readonly columns: Readonly<Record<string, string>>
  readonly owner: Role
}

export const ROW_KINDS: readonly RowKind[] = [
  {
    key: 'peer_rise',
    label: '同行热卖',
    category: 'jst_peer_rise',
    action: '决定跟不跟，跟的话交给哪家店',
    steps: '1. 看同行卖多少、卖什么价；2. 问供货商拿货价；3. 定跟不跟，交给一家店',
    children: ['问三家供货商的拿货价'],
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
    steps: '1. 找供货商要样品；2. 拍图、写标题；3. 上架后填链接编号',
    children: ['找仓库借两件样品拍图', '和美工约周三的首图'],
    columns: { 商品: '{goods}', 同行近7天销量: '{many}', 同行售价: '￥{few}.{many}' },
    owner: 'operator',
  },
]
