/*
 * Builds the frozen table of menu entries and derives from it the names offered in the form for
 * suggestions. `toPage` and `menuEntry` fill in the defaults of an entry, and the row handed to
 * them overrides these. The entries of the experts are made first, from `V2_EXPERTS`, and then
 * spread into the table, so that they follow the entry for free questions.
 */
import { V2_EXPERTS } from '../../core/ai_experts'
import type { V2ExpertKey } from '../../core/ai_experts'
import type { PageKey } from '../../shared/records'

/** The name of each page, as shown to people. */
export const PAGE_LABELS: Readonly<Record<PageKey, string>> = Object.freeze({
  home: '今日经营',
  fenxi: '数据分析',
  inbox: '消息中心',
  tasks: '我的任务',
  plan: '工作规划',
  team: '工作闭环',
  ai: 'AI经营助手',
  order_upload: '订单上传',
  suggest: '建议收集',
  settings: '系统设置',
  external: '外部入口',
})

/** An entry of the client's menu: a page, a site or an action. */
export interface MenuDef {
  readonly key: string
  readonly label: string
  readonly icon: string
  readonly tip: string | null
  /**
   * `kind` tells which other fields exist: a page may name the expert to open with, a site has its
   * key, and an action carries nothing more.
   */
  readonly target:
    | { readonly kind: 'page'; readonly page: PageKey; readonly expert?: V2ExpertKey }
    | { readonly kind: 'site'; readonly site: string }
    | { readonly kind: 'action' }
  readonly extra: boolean
  readonly bottom: boolean
  readonly group: 'biz' | 'work' | 'ai' | 'tool' | 'ext'
}

/**
 * What an entry made by `toPage` must state itself; any other field is optional and replaces a
 * default.
 */
type Row = Pick<MenuDef, 'icon' | 'group'> & Partial<MenuDef>

/**
 * `row` is spread last, so its fields win: the `ai` entry keeps the key `ai` but is labelled 自由提问
 * instead of AI经营助手.
 */
const toPage = (page: PageKey, row: Row): MenuDef =>
  Object.freeze<MenuDef>({
    key: page,
    label: PAGE_LABELS[page],
    tip: null,
    target: { kind: 'page', page },
    extra: false,
    bottom: false,
    ...row,
  })

/**
 * Has no defaults for the key, label, tip and target, so the type demands them. Unlike `toPage`,
 * it sets `extra` to true unless the row says otherwise.
 */
const menuEntry = (row: Row & Pick<MenuDef, 'key' | 'label' | 'tip' | 'target'>): MenuDef =>
  Object.freeze({ extra: true, bottom: false, ...row })

/**
 * `CLIENT_MENUS` leaves these entries out by comparing objects, so `MENU_DEFS` has to hold these
 * very objects and not copies. The prefix in `key` keeps them apart from the `ai` page, whose
 * target they share.
 */
export const EXPERT_DEFS: readonly MenuDef[] = Object.freeze(
  V2_EXPERTS.map(({ key, title, hint, icon }) =>
    menuEntry({
      key: `ai_${key}`,
      label: title,
      icon,
      tip: `${title}：${hint}，点了切过去直接问`,
      target: { kind: 'page', page: 'ai', expert: key },
      group: 'ai',
    }),
  ),
)

/** All menu entries. Only their labels are used so far. */
export const MENU_DEFS: readonly MenuDef[] = Object.freeze([
  toPage('home', { icon: 'desk', group: 'biz' }),
  toPage('fenxi', { icon: 'biz', group: 'biz', tip: '经营分析系统（1688 与 ERP 经营数据）' }),
  toPage('inbox', { icon: 'msg', group: 'work' }),
  toPage('tasks', { icon: 'task', group: 'work', tip: 'AI 执行单：接单、回报、验收' }),
  toPage('plan', {
    icon: 'clock',
    group: 'work',
    tip: '日程、待办、每日计划、目标、重复任务',
    extra: true,
  }),
  toPage('team', {
    icon: 'team',
    group: 'work',
    tip: '今日待闭环、按人闭环：逾期、卡住、待我验收，一键催办',
  }),
  toPage('ai', { icon: 'chat', group: 'ai', label: '自由提问' }),
  ...EXPERT_DEFS,
  toPage('order_upload', { icon: 'upload', group: 'tool' }),
  menuEntry({
    key: 'xuanpin',
    label: '选品中心',
    icon: 'goods',
    tip: '选品中心（选品、商品库），在浏览器中打开；先到前台商品库，有后台账号的从右上角账号菜单进后台',
    target: { kind: 'site', site: 'ai' },
    group: 'tool',
  }),
  menuEntry({
    key: 'draw',
    label: 'AI绘图',
    icon: 'ai',
    tip: 'Pixora 澜图工坊',
    target: { kind: 'action' },
    group: 'tool',
  }),
  toPage('suggest', {
    icon: 'flag',
    group: 'ext',
    tip: '网站要加什么功能，跟 AI 说清楚，整理好由你确认后提交',
    extra: true,
  }),
  menuEntry({
    key: 'passport',
    label: '通行证设置',
    icon: 'link',
    tip: '通行证个人设置（登录设备、改绑邮箱），在浏览器中打开',
    target: { kind: 'site', site: 'id' },
    group: 'ext',
  }),
  toPage('settings', {
    icon: 'settings',
    group: 'ext',
    tip: '音色、语音朗读、专注模式、开机自启、QQ绑定、版本更新',
    extra: true,
    bottom: true,
  }),
])

/** The names of pages, sites and tools, to choose from in the form for suggestions. */
export const CLIENT_MENUS: readonly string[] = Object.freeze(
  MENU_DEFS.filter((menu) => !EXPERT_DEFS.includes(menu)).map(({ key, label }) =>
    key === 'ai' ? PAGE_LABELS.ai : label,
  ),
)
