/**
 * Describes one entry of the list below, which is plain data without ids, authors or times.
 * `category`, `page` and `status` are plain strings, so the compiler doesn't notice a misspelt
 * value.
 */
export interface SampleSuggestion {
  readonly title: string
  /**
   * May contain line breaks, as in the suggestion about exporting by shop.
   */
  readonly text: string
  /**
   * The samples use `layout`, `feature`, `task_quality` and `data_question`.
   */
  readonly category: string
  /**
   * Either the name of a page as users see it or a path such as `/inbox`. The samples contain both
   * forms, so code that shows this value meets both.
   */
  readonly page: string
  /**
   * The samples use `pending`, `confirmed`, `scheduled`, `done` and `rejected`, so each of these
   * can be seen in the client without changing data first.
   */
  readonly status: string
  /**
   * Set for each sample that is `done` or `rejected`, and for one that is `scheduled`. The others
   * leave it out, so a scheduled suggestion appears both with and without an answer.
   */
  readonly reply?: string
}

/** Sample suggestions for improving the client. Each appears in two companies. */
export const SAMPLE_SUGGESTIONS: readonly SampleSuggestion[] = [
  {
    title: '提醒弹窗盖住了表格的最后一行',
    text: '办清单的时候弹出来，要先关掉才能看到合计。',
    category: 'layout',
    page: '消息中心',
    status: 'confirmed',
  },
  {
    title: 'AI 助手的回答想直接存成表格',
    text: '现在要一段段复制到表里。',
    category: 'feature',
    page: 'AI经营助手',
    status: 'scheduled',
  },
  {
    title: '周末不想收到普通提醒',
    text: '只留紧急的就够了，周一再看其他的。',
    category: 'feature',
    page: '系统设置',
    status: 'done',
    reply: '接收设置里已经可以按星期选择。',
  },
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
    title: '推广轮次清单里有已经下架的款',
    text: '下架三天了还在催着改出价。',
    category: 'task_quality',
    page: '我的任务',
    status: 'confirmed',
  },
  {
    title: '库存数比仓库系统晚半天',
    text: '上午补的货下午才看得到，容易重复下单。',
    category: 'data_question',
    page: '数据分析',
    status: 'pending',
  },
  {
    title: '任务详情里想看到客户上次买了什么',
    text: '打电话前要先去另一个系统里查。',
    category: 'feature',
    page: '我的任务',
    status: 'pending',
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
    title: '字太小，投到会议室屏幕上看不清',
    text: '周会要投屏，后排都看不见。',
    category: 'layout',
    page: '今日经营',
    status: 'scheduled',
  },
  {
    title: '催办以后想知道对方看没看到',
    text: '不然只好再打一个电话。',
    category: 'feature',
    page: '工作闭环',
    status: 'pending',
  },
  {
    title: '同行上新提醒重复了三天',
    text: '同一款每天都推一次，已经点过不要。',
    category: 'task_quality',
    page: '/inbox',
    status: 'done',
    reply: '点过「不要」的款不再提醒。',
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
