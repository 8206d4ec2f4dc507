/*
 * Holds the side menu as one constant table of columns and tabs, and derives from it the union of
 * screen names, the type of the loader maps and the lookup from a screen to its place. The entries
 * go through `tab`, which fills in default roles and switches and keeps the screen name as a
 * literal type, so that names used elsewhere are checked against the table at compile time. The
 * lookup is built once, when the module loads. Nothing here decides access: `canOpen` combines
 * this data with the person's role and the menu rules.
 */
import type { Component } from 'vue'
import { TD_ROLES } from '../base/roles'
import type { TdRole } from '../base/roles'

/**
 * The values don't follow the area in `screen`: `ribao` belongs to the screen
 * `fenxi/daily_report`, and `order_upload` to `report/orders`.
 */
export type OutsideTool = 'fenxi' | 'ribao' | 'order_upload' | 'selection' | 'draw'

/**
 * The minus is part of the word, so `company` and `-company` are two unrelated words. The type
 * doesn't stop a list from containing both.
 */
export type SwitchWord = 'company' | '-company' | '-date' | 'shop' | 'caliber' | 'period'

/** One or more of the words, each only once, separated by spaces. */
type WordList<Word extends string, First extends string = Word> = First extends Word
  ? First | `${First} ${WordList<Exclude<Word, First>>}`
  : never

/**
 * `WordList` picks each word in turn as the first and recurses with the others, until `Exclude`
 * leaves `never` and the recursion ends. Any order is accepted, so `-company -date` and `-date
 * -company` are both valid, while a repeated word or a double space fails to compile. The compiler
 * lists all the combinations: six words give 6 + 30 + 120 + 360 + 720 + 720 = 1,956 strings, and a
 * seventh word would make that 13,699. Keep the vocabulary small.
 */
export type Switches = '' | WordList<SwitchWord>

/**
 * Splits first and compares whole words, because a substring search would find `company` inside
 * `-company`. For `-company -date` the parts are `-company` and `-date`, so asking for `-date`
 * gives true and asking for `company` gives false.
 */
export const hasSwitch = (switches: Switches, word: SwitchWord) =>
  switches.split(' ').includes(word)

/**
 * Only these two filters can be followed. For example, `tasks/single` follows both and has the
 * switches `-company`: that word hides the company filter, and without the word `shop` no shop
 * filter is added, so the header has to show both values.
 */
export type FollowedFilter = 'company' | 'shop'

/**
 * A screen, shown as a tab of its menu column. Its address contains the tab's index in the column,
 * so add new tabs at the end.
 */
export interface TdTab<Name extends string = ScreenName> {
  /**
   * Written by hand and independent of the tab's place. `OA-07-2` and `OA-07-3` are in the column
   * `tasks`, while `OA-07-1` is in `report`, so don't work out a column or an index from it.
   */
  readonly id: string
  readonly name: string
  /**
   * Can differ from `name`: the tab of `tasks/dispatched` is named 派出任务 but titled 我派出的.
   */
  readonly title: string
  readonly desc: string
  /** The roles that may open the screen. */
  readonly roles: readonly TdRole[]
  /** The screen's name in code, as `area/name`. The `screens.ts` of that area loads it. */
  readonly screen: Name
  /**
   * What the top bar shows on this screen, separated by spaces: `shop`, `caliber` (口径, paid or
   * shipped orders) and `period` add a filter, `-company` hides the company filter, `-date` the
   * date of the data. `company` has no effect, as the company filter is shown by default.
   */
  readonly switches: Switches
  /**
   * The top bar filters that apply to the screen. If the top bar hides one of them on this screen,
   * the screen's header shows its value.
   */
  readonly follows?: readonly FollowedFilter[]
  /** Hides the tab. Deleting its entry instead would change the indexes of the tabs after it. */
  readonly hidden?: true
  /**
   * Hides the tab only while the assign flow is switched off, whereas `hidden` applies regardless
   * of that state. The two add up: `tasks/single` has both, so switching the flow on doesn't bring
   * it back. Either way the tab keeps its index.
   */
  readonly hidden_when?: 'assign_flow_off'
  /** The external site or program for the same purpose, if there is one. */
  readonly external?: OutsideTool
}

/** An entry of the side menu, with its screens as tabs. */
export interface TdColumn {
  /**
   * Part of the screen's address, where `readTdAddress` accepts only lowercase letters and
   * underscores. An id with a digit or a hyphen would make the whole address unreadable, and
   * renaming an id breaks links that contain the old one. It needn't match the area in `screen`:
   * the column `draw` holds `apps/drawing`.
   */
  readonly id: string
  readonly name: string
  readonly desc: string
  /** Hides the column. Its addresses are ignored. */
  readonly hidden?: boolean
  /** Not in the side menu, but can be opened in other ways, such as from the tray. */
  readonly unlisted?: boolean
  /**
   * Indexes count hidden tabs and tabs of other roles too. In `tasks`, `tasks/dispatched` has
   * index 2 although `tasks/single` before it is hidden. Code that narrows the tabs down should
   * therefore pass on indexes into this array, as `canOpen` expects, and not positions in a
   * filtered copy.
   */
  readonly tabs: readonly TdTab[]
}

/**
 * The fields that an entry may leave out although `TdTab` requires them. Keep this in step with
 * the default values in `tab`, since a field named here without a default there could be missing
 * from the result.
 */
type Defaulted = 'roles' | 'switches'

/**
 * Infers `Name` from the entry's `screen` as a literal type. In a plain object the compiler would
 * widen it to `string`. The defaults stand before the spread, so the entry's own values win, and
 * they replace the default instead of extending it: `roles: ['boss']` leaves only that role, not
 * `TD_ROLES` plus one. Leave a field out to get its default; an explicit `undefined` would be
 * copied over it.
 */
const tab = <Name extends string>(
  entry: Omit<TdTab<Name>, Defaulted> & Partial<Pick<TdTab<Name>, Defaulted>>,
): TdTab<Name> => ({
  roles: TD_ROLES,
  switches: '',
  ...entry,
})

/**
 * Has `operator` but not `admin`, and `MANAGERS` has it the other way round; `hq` and `boss` are
 * in both. Choosing the wrong list therefore shuts out one role and lets in another. An entry
 * without `roles` gets all of `TD_ROLES`.
 */
const BUSINESS: readonly TdRole[] = ['hq', 'boss', 'operator']
/**
 * These are the roles that `tdRoleOf` returns, not necessarily the ones stored with the person. A
 * person with the role `branch_boss`, for instance, can open `tasks/dispatched`, which lists only
 * `boss` and `hq`.
 */
const MANAGERS: readonly TdRole[] = ['admin', 'hq', 'boss']

/**
 * Has no type annotation, because `ScreenName` is read from the inferred type. Annotating it with
 * `TdColumn` would be circular, as that type refers to `ScreenName` through `TdTab`. The columns
 * are checked against `TdColumn` only where `columns` is assigned, so a missing `desc` is reported
 * there and not at the entry. That assignment accepts unknown keys, so take care with the spelling
 * of optional ones such as `unlisted`.
 */
const catalog = [
  {
    id: 'workbench',
    name: '工作首页',
    desc: 'OA 是办事的地方：顶上只露一行经营数，主区先是清单汇总，再是值最急的几行。',
    tabs: [
      tab({
        id: 'OA-01-1',
        name: '个人首页',
        title: '运营工作台',
        screen: 'workbench/operator',
        desc: '打开每日日报，看今天的日程和收到的提醒。',
        roles: ['operator'],
        switches: '-company -date',
      }),
      tab({
        id: 'OA-01-2',
        name: '公司首页',
        title: '老板工作台',
        screen: 'workbench/boss',
        desc: '打开每日日报，看今天的日程和收到的提醒。',
        roles: ['boss'],
        switches: '-company -date',
      }),
      tab({
        id: 'OA-01-3',
        name: '总部首页',
        title: '集团工作台',
        screen: 'workbench/hq',
        desc: '打开总部日报（可点进各家），看今天的日程和收到的提醒。',
        roles: ['hq'],
        switches: '-company -date',
      }),
      tab({
        id: 'OA-01-4',
        name: '系统首页',
        title: '系统工作台',
        screen: 'workbench/admin',
        desc: '检查系统、投递、账号路由和版本；下方可查看最近中断召回，并进入只读视角。',
        roles: ['admin'],
      }),
      tab({
        id: 'OA-01-5',
        name: '提醒聚合',
        title: '提醒聚合',
        screen: 'workbench/alerts',
        desc: '当前可见的未结束经营提醒，按类型归并；同类跨公司收在一条里，点开看明细，可复制、导出 Excel，并把 AI 建议写回本机。',
        hidden: true,
        switches: '-company',
      }),
    ],
  },
  {
    id: 'ribao',
    name: '每日日报',
    desc: '每天日跑后生成的经营日报，按身份看对应版本。',
    tabs: [
      tab({
        id: 'OA-12-1',
        name: '每日日报',
        title: '经营日报',
        screen: 'fenxi/daily_report',
        desc: '跳转日报站点，通行证已登录免二次登录。',
        external: 'ribao',
      }),
    ],
  },
  {
    id: 'tasks',
    name: '待办清单',
    desc: '一类事一份清单：左边点一份，右边就是那张表，读、筛、办、导出都在一处。',
    tabs: [
      tab({
        id: 'OA-02-1',
        name: '我的待办',
        title: '我的清单',
        screen: 'tasks/my_lists',
        desc: '一类事一份清单；选择清单后筛选、办理和回看。',
        switches: 'shop',
      }),
      tab({
        id: 'OA-02-2',
        name: '单件任务',
        title: '单件任务',
        screen: 'tasks/single',
        follows: ['company', 'shop'],
        desc: '不属于任何清单的单件事：AI 执行单、老板手派的、AI 助手转成的，都在这一张表里办。',
        hidden: true,
        hidden_when: 'assign_flow_off',
        switches: '-company',
      }),
      tab({
        id: 'OA-02-3',
        name: '派出任务',
        title: '我派出的',
        screen: 'tasks/dispatched',
        follows: ['company', 'shop'],
        desc: '我派出去、还没结束的事：谁在办、卡在哪、该催谁，都在这一张表里；没人接的可以改派。',
        roles: ['boss', 'hq'],
        hidden_when: 'assign_flow_off',
        switches: '-company',
      }),
      tab({
        id: 'OA-02-4',
        name: '办结回查',
        title: '已结束与回查结果',
        screen: 'tasks/ended',
        follows: ['company', 'shop'],
        desc: '一件事怎么关的、员工当场回了什么、第 7 / 14 / 28 天回查的结果；办完和见效分开看。',
        hidden: true,
        switches: '-company',
      }),
      tab({
        id: 'OA-02-5',
        name: '任务详情',
        title: '任务详情',
        screen: 'tasks/detail',
        follows: ['company', 'shop'],
        desc: '一件任务从头看到尾：对象、问题、影响、期限、负责人、状态时间线、证据、处理记录和验收。',
        hidden_when: 'assign_flow_off',
        switches: '-company',
      }),
      tab({
        id: 'OA-07-2',
        name: '数据核验',
        title: '数据核验',
        screen: 'report/verification',
        desc: '每周核一次：后台看到的数和系统里的数对不对得上；五分钟填完。',
        roles: ['hq', 'boss'],
        switches: '-company -date',
      }),
      tab({
        id: 'OA-07-3',
        name: '缺数补录',
        title: '缺数与补录',
        screen: 'report/gaps',
        desc: '哪家缺哪张表、停在哪天、谁在补；补齐以后自动关单。',
        roles: BUSINESS,
        switches: '-company',
      }),
    ],
  },
  {
    id: 'team',
    name: '团队管理',
    hidden: true,
    desc: '只有老板和总部有：把没人负责的行分出去、验收、看谁卡住了。数字都按行算。',
    tabs: [
      tab({
        id: 'OA-03-1',
        name: '任务分配',
        title: '待分配',
        screen: 'team/pool',
        desc: '各份清单里还没人负责的行，按店铺分组；看每人手上还有多少，勾选后一次派给同一个人。',
        roles: MANAGERS,
      }),
      tab({
        id: 'OA-03-2',
        name: '任务验收',
        title: '待验收',
        screen: 'team/acceptance',
        desc: '员工说办完了，程序核到的是另一回事：两边并排看，验收表示办理完成，效果以回查结论为准。',
        roles: MANAGERS,
      }),
      tab({
        id: 'OA-03-3',
        name: '团队执行',
        title: '团队执行',
        screen: 'team/execution',
        desc: '团队执行不做排名榜：先看谁手上卡住了、哪一环停得久；按行算，不按人头论功。',
        roles: MANAGERS,
      }),
      tab({
        id: 'OA-03-4',
        name: '店铺分工',
        title: '店铺负责人',
        screen: 'team/owners',
        desc: '每家店谁负责、主负责人是谁；派单默认派给主负责人，没人负责的店整店进「待分配」。',
        roles: MANAGERS,
      }),
    ],
  },
  {
    id: 'messages',
    name: '消息中心',
    desc: '日跑推送和工作计划两类提醒都在这里。',
    tabs: [
      tab({
        id: 'OA-04-1',
        name: '收到的提醒',
        title: '收到的提醒',
        screen: 'messages/received',
        follows: ['company', 'shop'],
        desc: '一批清单一条汇总，其余一件事一条；按天倒序排，点一条就去处理。',
      }),
      tab({
        id: 'OA-04-2',
        name: '经营动态',
        title: '经营动态',
        screen: 'messages/business',
        follows: ['company', 'shop'],
        desc: '新出现、变严重、见效、恢复、机会都要送到手上；一条只说一件事，写清影响多少、谁的责任。',
        hidden: true,
      }),
      tab({
        id: 'OA-04-3',
        name: '数据提醒',
        title: '数据与缺数',
        screen: 'messages/data_status',
        follows: ['company', 'shop'],
        desc: '哪家公司、哪个数据源、停在哪天、已停几天；缺数提醒按公司分组，谁的责任写清楚。',
        hidden: true,
        switches: '-company',
      }),
      tab({
        id: 'OA-04-4',
        name: '催办提醒',
        title: '催办',
        screen: 'messages/nudges',
        follows: ['company', 'shop'],
        desc: '谁的什么没按时办、催了几次、最后回复是什么；催不动的在这里再催一次，记进时间线。',
        hidden: true,
      }),
      tab({
        id: 'OA-04-5',
        name: '系统通知',
        title: '系统通知',
        screen: 'messages/system',
        follows: ['company', 'shop'],
        desc: '客户端版本、维护公告、账号变更、数据源变更这类必达通知，按时间线倒序，每条写清影响谁、要做什么。',
        hidden: true,
        switches: '-company',
      }),
    ],
  },
  {
    id: 'assistant',
    name: '智能助手',
    desc: '用问话代替找报表；回答带出处，权限在服务端挡。',
    tabs: [
      tab({
        id: 'OA-05-1',
        name: '经营问答',
        title: 'AI 助手',
        screen: 'assistant/thread',
        desc: '问经营数、问清单、问客户：回答里带取数和出处，点数字能追到取数结果。',
        roles: BUSINESS,
        switches: '-company',
      }),
      tab({
        id: 'OA-05-2',
        name: '定时问答',
        title: '常用与定时问题',
        screen: 'assistant/questions',
        desc: '常问的点一下就进对话；定时的每天自己问、自己把结果送到人手上。',
        roles: BUSINESS,
        hidden: true,
        switches: '-company',
      }),
      tab({
        id: 'OA-05-3',
        name: '助手记忆',
        title: '记住的内容',
        screen: 'assistant/memories',
        desc: 'AI 按这些偏好和口径回答；每一条都能看到是哪次对话记下的，也能改、能删。',
        roles: BUSINESS,
        hidden: true,
        switches: '-company',
      }),
    ],
  },
  {
    id: 'plans',
    name: '工作计划',
    desc: '个人安排和经营任务分开放，互相关联但不重复建单。',
    tabs: [
      tab({
        id: 'OA-06-1',
        name: '日程提醒',
        title: '日程与提醒',
        screen: 'plans/schedule',
        desc: '早上定计划、白天按日程办、晚上记总结；固定要做的事设重复规则，逾期和改期都在这一页。',
        switches: '-company',
      }),
      tab({
        id: 'OA-06-2',
        name: '重复任务',
        title: '重复任务',
        screen: 'plans/recurring',
        desc: '固定要做的事设一次，按重复规则自动生成日程；暂停后不再生成新实例，明天及以后还没办的一起删掉。',
        hidden: true,
        switches: '-company',
      }),
      tab({
        id: 'OA-06-3',
        name: '计划总结',
        title: '早晚计划与总结',
        screen: 'plans/notes',
        desc: '早上定计划、晚上记卡点和明天跟进；这些记录只有本人和获准查看的管理者能看到。',
        hidden: true,
        switches: '-company',
      }),
      tab({
        id: 'OA-06-4',
        name: '目标管理',
        title: '目标与里程碑',
        screen: 'plans/goals',
        desc: '把目标拆成能核对的节点，完成一个勾一个；进度以本人填写为准，不自动改。',
        hidden: true,
        switches: '-company',
      }),
      tab({
        id: 'OA-06-5',
        name: '下属计划',
        title: '下属计划',
        screen: 'plans/members',
        desc: '看下属今天要怎么干：只读标题、状态、计划和负责人；要办理回待办清单或找本人。',
        roles: ['hq', 'boss'],
        switches: '-company',
      }),
    ],
  },
  {
    id: 'report',
    name: '订单上传',
    desc: '订单数据上传入口：文件通过校验才算本次补数完成，重复行按订单号自动跳过。',
    tabs: [
      tab({
        id: 'OA-07-1',
        name: '订单上传',
        title: '订单上传',
        screen: 'report/orders',
        desc: '补齐平台订单数据：文件通过校验才算这次补数完成；重复行按订单号自动跳过，不会重复计入成交额。',
        roles: BUSINESS,
        external: 'order_upload',
      }),
    ],
  },
  {
    id: 'fenxi',
    name: '经营分析',
    hidden: true,
    desc: '经营数据在分析系统查看；OA 保留入口，办理任务回到 OA。',
    tabs: [
      tab({
        id: 'OA-08-1',
        name: '经营分析',
        title: '经营分析',
        screen: 'fenxi/entry',
        desc: '一个入口：看经营数去分析系统；派单、催办、验收到那边做，接手处理回 OA 办。',
        external: 'fenxi',
      }),
    ],
  },
  {
    id: 'selection',
    name: '选品中心',
    desc: '看代发价、货源和出单情况；从任务带过来直接看这一款。',
    tabs: [
      tab({
        id: 'OA-09-1',
        name: '选品中心',
        title: '选品中心',
        screen: 'apps/selection',
        desc: '独立工具，用到时从任务带过去：OA 里只做入口，不重复做选品页面。',
        external: 'selection',
      }),
    ],
  },
  {
    id: 'draw',
    name: '智能绘图',
    desc: '做商品图、主图和详情图；生成的图带回任务里。',
    tabs: [
      tab({
        id: 'OA-09-2',
        name: '智能绘图',
        title: 'AI 绘图',
        screen: 'apps/drawing',
        desc: '做商品图、主图和详情图；从「改主图」任务带过来，出图在澜图工坊里做。',
        roles: BUSINESS,
        external: 'draw',
      }),
    ],
  },
  {
    id: 'feedback',
    name: '建议反馈',
    unlisted: true,
    desc: '对系统本身的意见：哪里不好用、希望怎么改。',
    tabs: [
      tab({
        id: 'OA-09-3',
        name: '建议反馈',
        title: '建议反馈',
        screen: 'apps/suggestions',
        desc: '对系统本身的意见：哪里不好用、希望怎么改；和任务里的「这条提醒有没有用」分开记。',
        switches: '-company',
      }),
    ],
  },
  {
    id: 'manage',
    name: '系统管理',
    desc: '个人偏好和授权管理分开；人员身份以统一通行证为准。',
    tabs: [
      tab({
        id: 'OA-10-1',
        name: '人员查看',
        title: '人员查看',
        screen: 'manage/people',
        desc: '账号、角色、公司、启停都来自统一通行证，这一页只读；订单上传授权只显示状态，授权动作在「授权映射」。',
        roles: MANAGERS,
        switches: 'company',
      }),
      tab({
        id: 'OA-10-2',
        name: '授权映射',
        title: '授权映射',
        screen: 'manage/grants',
        follows: ['company'],
        desc: '谁在这套系统里能看哪一页、OA 账号和通行证账号怎么对上、谁能用订单上传；改权限在统一登录后台，这一页只读。',
        roles: MANAGERS,
        switches: '-company',
      }),
      tab({
        id: 'OA-10-3',
        name: '投递隔离',
        title: '投递隔离',
        screen: 'manage/delivery',
        follows: ['company'],
        desc: '谁能收到哪家公司的提醒、从哪个渠道送到、送不到的先压在哪；分公司之间互不可见是硬规矩。',
        roles: MANAGERS,
        switches: '-company',
      }),
      tab({
        id: 'OA-10-4',
        name: '来源管理',
        title: '来源管理',
        screen: 'manage/sources',
        desc: '数据从哪来：五家的 ERP、两路采集、一路手动；能启停、能看最近一次同步和负责人。',
        roles: MANAGERS,
        switches: '-company',
      }),
      tab({
        id: 'OA-10-5',
        name: '绑定机器人',
        title: '绑定机器人',
        screen: 'manage/bots',
        follows: ['company'],
        desc: '每人一个专属机器人：能绑 QQ 和企业微信，心跳、最近投递、失败次数都在这；能从这里发一条测试消息给自己。',
        roles: MANAGERS,
        switches: '-company',
      }),
      tab({
        id: 'OA-10-6',
        name: '团队统计',
        title: '团队统计',
        screen: 'manage/team_stats',
        follows: ['company'],
        desc: '人效排行看三件事：办了多少件、按时不按时、反馈填没填；按周看，没有样本的写缺数。',
        roles: MANAGERS,
        hidden: true,
        switches: '-company',
      }),
      tab({
        id: 'OA-10-7',
        name: '使用分析',
        title: '使用分析',
        screen: 'manage/usage',
        follows: ['company'],
        desc: '谁在用、用得最多的页是哪一页、哪些功能真被点过；按人只看次数和最近使用时间。',
        roles: MANAGERS,
        switches: '-company',
      }),
      tab({
        id: 'OA-10-8',
        name: '操作日志',
        title: '操作日志',
        screen: 'manage/oplog',
        follows: ['company'],
        desc: '时间倒序：谁、什么动作、动了什么、结果如何；能按角色、动作、时间筛，点一行看补充信息。',
        roles: MANAGERS,
        hidden: true,
        switches: '-company',
      }),
      tab({
        id: 'OA-10-9',
        name: '配置快照',
        title: '配置快照',
        screen: 'manage/config',
        desc: '配置项现在是什么、什么时候变的、能回到哪一版；回滚要先确认一次，密钥类永远不上页面。',
        roles: MANAGERS,
        hidden: true,
        switches: '-company',
      }),
      tab({
        id: 'OA-10-10',
        name: '每日寄语',
        title: '每日寄语',
        screen: 'manage/quotes',
        desc: '顶栏每天一句：按角色分开写，启停随时改；今天是哪一句、长什么样，右边就能看到。',
        roles: MANAGERS,
        hidden: true,
        switches: '-company',
      }),
      tab({
        id: 'OA-10-11',
        name: '模型用量',
        title: '模型用量',
        screen: 'manage/ai_usage',
        follows: ['company'],
        desc: 'AI 用了多少、花在哪、谁用得多；只看次数、用量和费用，不含任何对话内容。',
        roles: MANAGERS,
        switches: '-company',
      }),
      tab({
        id: 'OA-10-12',
        name: '隐私请求',
        title: '隐私请求',
        screen: 'manage/privacy',
        desc: '员工要导出或删除自己的数据，都从这里处理；导出只能下载一次，删除只删可删的，日志与账号资料按规定保留。',
        roles: MANAGERS,
        hidden: true,
        switches: '-company',
      }),
    ],
  },
  {
    id: 'settings',
    name: '偏好设置',
    desc: '通知与语音、专注模式、开机自启和版本都在这里。',
    tabs: [
      tab({
        id: 'OA-11-1',
        name: '偏好设置',
        title: '偏好设置',
        screen: 'settings/preferences',
        desc: '调整自己的提醒偏好：桌面提醒、语音、专注模式、开机自启和版本；这些设置只存在这台电脑上。',
        switches: '-company',
      }),
    ],
  },
]

/**
 * Goes from the table to its columns, to their tabs, to the union of their `screen` values. Adding
 * a tab adds its name, and removing one turns the remaining uses of the name into compile errors.
 * This depends on every entry using `tab`: a single plain object with a widened `screen` would
 * turn the whole union into `string`. Screens of hidden tabs and columns, such as `team/pool`, are
 * included, so a valid name doesn't mean that the screen can be opened.
 */
export type ScreenName = (typeof catalog)[number]['tabs'][number]['screen']

/** The entries of the side menu with their screens, in this order. */
export const columns: readonly TdColumn[] = catalog

/** The screens of an area, each with a function that loads its component. */
export type Screens = Readonly<
  Partial<Record<ScreenName, () => Promise<{ readonly default: Component }>>>
>

/** The menu column of each screen, and the index of the screen's tab in that column. */
const PLACES = Object.fromEntries(
  columns.flatMap(({ id, tabs }) => tabs.map(({ screen }, tab) => [screen, { column: id, tab }])),
) as Readonly<Record<ScreenName, { readonly column: string; readonly tab: number }>>

/**
 * Lets callers name a screen instead of writing down its index. `report/gaps` gives the column
 * `tasks` and the tab 6, which `tdAddress` turns into `#/oa/tasks/6`. There is a place for each
 * `ScreenName`, because the names and the places come from the same table. Roles and hidden flags
 * aren't considered, so use `canOpen` for that. List a screen in one tab only: with two,
 * `Object.fromEntries` would keep the later place, and the earlier tab could no longer be found by
 * name.
 */
export const placeOf = (screen: ScreenName) => PLACES[screen]
