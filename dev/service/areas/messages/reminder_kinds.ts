/**
 * Kinds of sample reminders about shops, companies and the whole group. Their texts are templates
 * for `createFiller`. A placeholder such as `{goods}` has the same value throughout a reminder.
 */

export type Level = 'urgent' | 'alert' | 'normal'

/**
 * One kind describes a reminder completely except for the values of its placeholders.
 */
export interface Kind {
  /**
   * The inbox compares categories by text: `data_missing` and `monitor_alert` are listed there as
   * kinds that can contain merged alerts. Rename them in both places.
   */
  readonly category: string
  /**
   * A key of `GROUPS` in the preferences, which decides the channels. A group without a row there
   * can't be configured.
   */
  readonly group: string
  /**
   * A key of the inbox's domain labels. It is finer than the group and independent of it: goods
   * and stock are both in the group `product`, and customers are in `order`.
   */
  readonly domain: string
  /**
   * The inbox tests for `ops` alone: within a company, the other two values restrict a reminder to
   * the branch boss and those who see all.
   */
  readonly audience: 'ops' | 'boss' | 'hq_system'
  readonly source: string
  readonly source_name: string
  /**
   * More than a label: in the inbox, urgent reminders bypass mutes and stay unread when a whole
   * group is marked as read.
   */
  readonly level: Level
  /**
   * The kinds below get it from their level through `PRIORITY`, which never yields `low`.
   */
  readonly priority: 'high' | 'medium' | 'low'
  readonly title: string
  readonly body: string
  /**
   * A path within the client, or an empty string if the reminder leads nowhere.
   */
  readonly link: string
}

/**
 * The fields that all rows of one block share. What is omitted here comes from the row, or from
 * its level.
 */
type Area = Omit<Kind, 'category' | 'level' | 'priority' | 'title' | 'body' | 'link'>
/**
 * A tuple, so the position gives the meaning. Title and body are both plain strings, and the
 * compiler won't notice if they are swapped.
 */
type Row = readonly [category: string, level: Level, title: string, body: string, link?: string]

/**
 * Urgent and alert both become `high`, so the priority alone can't tell them apart.
 */
const PRIORITY = { urgent: 'high', alert: 'high', normal: 'medium' } as const

/**
 * Joins the shared fields with each row. The `order_late` row, for example, takes group `order`
 * and source `local` from its block, gets priority `high` from its level `urgent`, and keeps its
 * own link. A row without a fifth element gets an empty link.
 */
const area = (shared: Area, rows: readonly Row[]): Kind[] =>
  rows.map(([category, level, title, body, link = '']) => ({
    ...shared,
    category,
    level,
    priority: PRIORITY[level],
    title,
    body,
    link,
  }))

/**
 * The three sources are spread into the blocks, so that the key and the displayed name of a source
 * always change together.
 */
const FENXI = { source: 'fenxi', source_name: '经营分析' }
const LOCAL = { source: 'local', source_name: 'ERP' }
const SYSTEM = { source: 'system', source_name: 'OA' }

/**
 * Reminders about one shop. Besides the general placeholders they may use `{shop}`, but none uses
 * `{company}` or `{person}`. Some texts build a number around a placeholder: `1.{few}` becomes 1.3
 * when `{few}` is 3, so `{few}` has to be a plain whole number. All have the audience `ops`.
 */
export const SHOP_KINDS: readonly Kind[] = [
  ...area({ group: 'order', domain: 'order', audience: 'ops', ...LOCAL }, [
    [
      'order_late',
      'urgent',
      '{few} 笔订单快超时，今天 {hour}:00 前要发出',
      '{shop}有 {few} 笔 1688 订单离承诺发货时间不到 4 小时，金额合计 {money}。超时会扣服务分，先发「{goods}」这几单。',
      '/plan/todo',
    ],
    [
      'order_hold',
      'alert',
      'ERP 卡住 {few} 笔订单：地址不完整',
      '{shop}有 {few} 笔订单停在审单，客户没写门牌号。联系客户补全后点「重新审单」。',
      '/plan/todo',
    ],
    [
      'order_big',
      'normal',
      '{customer}下了 {money} 的单',
      '{customer}在{shop}订了「{goods}」{many} 件，要求 {days} 天内到货。和仓库确认现货后回客户一声。',
    ],
    [
      'order_missing_stock',
      'alert',
      '「{goods}」缺货，{few} 笔订单发不出',
      '仓库可用数为 0，最近一批采购 {days} 天后到。先问客户愿不愿意换色或拆单。',
      '/plan/todo',
    ],
  ]),
  ...area({ group: 'promo', domain: 'promo', audience: 'ops', ...FENXI }, [
    [
      'promo_budget',
      'alert',
      '推广预算 {hour} 点前就会花完',
      '{shop}今天已花 {money}，比平时快 {rate}。下午是下单高峰，要么加预算，要么先停「{goods}」的计划。',
    ],
    [
      'promo_low_roi',
      'normal',
      '「{goods}」连续 {few} 天推广不划算',
      '{shop}这款每花 1 元只带回 1.{few} 元，低于保本线。建议降出价或换主图。',
    ],
    [
      'promo_good',
      'normal',
      '「{goods}」推广见效，单量涨了 {rate}',
      '{shop}近 {few} 天多出 {many} 单，花费没变。可以把预算再加一成看看。',
    ],
  ]),
  ...area({ group: 'product', domain: 'goods', audience: 'ops', ...FENXI }, [
    [
      'goods_drop',
      'alert',
      '「{goods}」访客少了 {rate}',
      '{shop}这款从昨天起搜索流量下滑，同行有新款降价 {few} 元。先看价格和主图。',
    ],
    [
      'goods_title',
      'normal',
      '{few} 款商品标题里有禁用词',
      '{shop}的「{goods}」等 {few} 款被平台提示，3 天内不改会被搜索降权。',
    ],
  ]),
  ...area({ group: 'product', domain: 'stock', audience: 'ops', ...LOCAL }, [
    [
      'stock_low',
      'alert',
      '「{goods}」只够卖 {few} 天',
      '近 7 天平均每天卖 {many} 件，采购周期要 {days} 天，今天就得下采购单。',
      '/plan/todo',
    ],
    [
      'stock_stale',
      'normal',
      '「{goods}」{many} 件 60 天没动过',
      '占用资金 {money}。清仓、调拨还是保留，请在清单里选一个。',
      '/plan/todo',
    ],
  ]),
  ...area({ group: 'aftersale', domain: 'aftersale', audience: 'ops', ...LOCAL }, [
    [
      'refund_wait',
      'urgent',
      '{few} 笔退款今天到期，不处理会自动退',
      '{shop}最大一笔 {money}，买家说「{goods}」少了配件。先核对发货视频再决定。',
      '/plan/todo',
    ],
    [
      'refund_rate',
      'alert',
      '退款率升到 {rate}',
      '{shop}本周退款多数是「{goods}」破损，建议让仓库换五层纸箱。',
    ],
    [
      'review_bad',
      'normal',
      '有 {few} 条差评等回复',
      '买家反映「{goods}」色差。48 小时内回复，评价可以再改。',
    ],
  ]),
  ...area({ group: 'order', domain: 'customer', audience: 'ops', ...FENXI }, [
    [
      'customer_lost',
      'normal',
      '{customer}已经 {days} 天没下单',
      '以前平均 12 天订一次，最近一次是「{goods}」。打个电话问问是不是换了供货商。',
      '/plan/todo',
    ],
    [
      'customer_new',
      'normal',
      '新增 {few} 位代发客户',
      '{customer}等 {few} 位昨天第一次下单，头三单的体验决定会不会留下来。',
    ],
  ]),
  ...area({ group: 'system', domain: 'data', audience: 'ops', ...FENXI }, [
    [
      'data_missing',
      'alert',
      '{shop}昨天的订单没采到',
      '采集账号要重新登录。补登后 20 分钟内会自动补数，日报随后更新。',
    ],
    [
      'data_stale',
      'normal',
      '{shop}推广数据停在 {few} 天前',
      '平台接口限流，正在分批回补。这几天的投产比先不要用。',
    ],
  ]),
]

/**
 * Reminders about one company. Their texts may name `{company}` but never `{shop}`, as no single
 * shop belongs to them. The two `work` blocks differ in audience only: overdue and escalated tasks
 * go to the boss, while daily lists and assigned tasks go to everybody in the company.
 */
export const COMPANY_KINDS: readonly Kind[] = [
  ...area({ group: 'finance', domain: 'finance', audience: 'boss', ...FENXI }, [
    [
      'receivable_late',
      'urgent',
      '{customer}欠款 {money} 超期 {days} 天',
      '{company}已经催过 {few} 次。是否先停发货，请今天定下来。',
      '/plan/todo',
    ],
    [
      'profit_drop',
      'alert',
      '{company}昨日利润少了 {rate}',
      '主要是「{goods}」降价和推广花费多了 {money}。',
    ],
    [
      'statement_ready',
      'normal',
      '上月对账单出来了，差 {few} 笔',
      '{company}与物流公司对账，{few} 笔重量对不上，合计 {money}。',
    ],
  ]),
  ...area({ group: 'work', domain: 'work', audience: 'boss', ...SYSTEM }, [
    [
      'todo_overdue',
      'alert',
      '{person}有 {few} 件任务逾期',
      '最久的一件是「{goods}补货」，已经拖了 {days} 天。点开可以催办或改派。',
      '/plan/todo',
    ],
    [
      'escalation',
      'urgent',
      '「{goods}」缺货没人接，已升级给你',
      '{company}运营组 24 小时内没人认领。请指定一个人。',
      '/plan/todo',
    ],
  ]),
  ...area({ group: 'work', domain: 'work', audience: 'ops', ...SYSTEM }, [
    [
      'todo_group',
      'normal',
      '今天的「{list}」清单来了，共 {many} 行',
      '{company}日跑已完成，其中必办 {few} 行。按清单一次办完，不用一条条点。',
      '/plan/todo',
    ],
    [
      'todo_assigned',
      'normal',
      '{person}派给你一件事：核对「{goods}」库存',
      '盘点数和系统数差 {few} 件，今天下班前回报结果。',
      '/plan/todo',
    ],
  ]),
  ...area({ group: 'ai', domain: 'other', audience: 'ops', source: 'ai', source_name: 'AI 助手' }, [
    [
      'ai_answer',
      'normal',
      '你定时问的「昨天哪几款卖得好」有答案了',
      '{company}昨天卖得最好的是「{goods}」，{many} 单。点开看完整回答。',
      '/ai?conversation_id=12',
    ],
    [
      'ai_scorecard',
      'normal',
      'AI 上周提的 {many} 条建议，办成 {few} 条',
      '见效最明显的是给「{goods}」换主图，点击多了 {rate}。',
    ],
  ]),
]

/**
 * Reminders about the service itself. Their texts use no shop, company, customer or goods, so they
 * can be filled without choosing any of these. All rows share one block, hence the single call of
 * `area` without a spread.
 */
export const GROUP_KINDS: readonly Kind[] = area(
  { group: 'system', domain: 'system', audience: 'hq_system', ...SYSTEM },
  [
    [
      'client_version',
      'normal',
      'OA 客户端有新版本',
      '修好了弹窗偶尔挡住输入法的问题，下次空闲时更新即可。',
    ],
    [
      'maintenance',
      'alert',
      '今晚 23:00 系统维护 30 分钟',
      '维护期间收不到提醒，订单上传请提前完成。',
    ],
    [
      'monitor_alert',
      'alert',
      '消息积压 {many} 条，正在处理',
      '提醒可能晚到几分钟，不用重复刷新。',
    ],
    ['monitor_recovered', 'normal', '消息投递恢复正常', '积压的 {many} 条已经全部送达。'],
    [
      'progress',
      'normal',
      '你提的建议有进展：「清单支持按店铺排序」',
      '已经排进下个版本，做好了会再通知你。',
    ],
    ['morning', 'normal', '早上计划', '今天先办 {few} 件逾期，再看「{list}」清单。'],
  ],
)
