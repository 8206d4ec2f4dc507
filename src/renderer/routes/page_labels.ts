import type { PageKey } from '../../shared/records'

/** What people call each page. */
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

/** Everything that people can open, by name: the pages, and between them the sites and tools. */
export const CLIENT_MENUS: readonly string[] = Object.freeze([
  PAGE_LABELS.home,
  PAGE_LABELS.fenxi,
  PAGE_LABELS.inbox,
  PAGE_LABELS.tasks,
  PAGE_LABELS.plan,
  PAGE_LABELS.team,
  PAGE_LABELS.ai,
  PAGE_LABELS.order_upload,
  '选品中心',
  'AI绘图',
  PAGE_LABELS.suggest,
  '通行证设置',
  PAGE_LABELS.settings,
])
