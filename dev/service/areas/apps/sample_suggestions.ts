/** What people have suggested so far: the same wishes come up in each company, from other persons. */
export interface Wish {
  readonly title: string
  readonly text: string
  readonly category: string
  readonly page: string
  readonly status: string
  readonly reply?: string
}

export const WISHES: readonly Wish[] = [
  {
    title: '待上传清单希望能按店铺导出',
    text: '现在只能整张导出，每天要自己再按店铺拆一遍。\n希望导出前先选店铺。',
    category: 'feature',
    page: '订单上传',
    status: 'pending',
  },
  {
    title: '催发货提醒读得太快，听不清单号',
    text: '仓库里吵，单号后四位常常听漏。',
    category: 'feature',
    page: '/inbox',
    status: 'scheduled',
    reply: '已排进下个版本：单号会逐字读，也能单独调慢。',
  },
  {
    title: '同一个客户一天出现在两份清单里',
    text: '客户跟进和货款未到账各提醒一次，能不能合成一条。',
    category: 'task_quality',
    page: '我的任务',
    status: 'confirmed',
  },
  {
    title: '昨日发货数和仓库对不上',
    text: '首页写 312，仓库交接单是 309，差的三单是补发。',
    category: 'data_question',
    page: '今日经营',
    status: 'done',
    reply: '补发单现在单独计数，不再算进昨日发货。',
  },
  {
    title: '日程和周计划想放在一屏看',
    text: '来回切很费事，尤其是排班那几天。',
    category: 'layout',
    page: '工作规划',
    status: 'rejected',
    reply: '小屏放不下两块，先不做；日程里可以点「本周」看到同样的内容。',
  },
  {
    title: '退货率希望能看到按款的明细',
    text: '只有店铺合计，看不出是哪一款拉高的。',
    category: 'data_question',
    page: '数据分析',
    status: 'pending',
  },
]
