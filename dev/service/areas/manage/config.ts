import type { Call } from '../../calls'
import { Refusal } from '../../router'
import type { Routes } from '../../router'
import { DAY, stamp } from '../../time'

const ITEMS = [
  ['分析系统催办写入口', true, '运维', 12],
  ['待办回查节点', true, '运维', 30],
  ['班次与交接记录', true, '运维', 45],
  ['反馈官方回复', false, '运维', 12],
  ['提醒合并窗口（分钟）', 3, '默认', null],
  ['日报生成时间', '07:10', '运维', 60],
  ['单次导出上限（行）', 20000, '默认', null],
  ['备用短信通道', null, '', null],
] as const
const CHANGES = [
  [12, '沈书岚', '以下配置与上次不同：反馈官方回复由开启改为关闭'],
  [30, '', '服务启动，以下配置与上次不同：待办回查节点由关闭改为开启'],
  [90, '', '服务首次启动，记录了当前配置'],
] as const

/** The service's settings and their latest changes. Read-only. */
export const createConfigRoutes = (now: () => number): Routes<Call> => ({
  'GET /api/admin/config': ({ session }) => {
    if (!['platform_admin', 'hq'].includes(session.person.role ?? ''))
      throw new Refusal(403, '只有平台管理员和总部能看')
    const ago = (days: number | null) => (days === null ? null : stamp(now() - days * DAY))
    return {
      items: ITEMS.map(([label, value, source, days]) => ({ label, value, source, at: ago(days) })),
      history: CHANGES.map(([days, who, summary]) => ({ at: ago(days), who, summary })),
    }
  },
})
