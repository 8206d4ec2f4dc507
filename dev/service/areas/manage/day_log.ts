/** The operation log. Every day has the same entries. */
import { COMPANIES } from '../../data/companies'
import { PEOPLE } from '../../data/people'
import { DAY, dayOf, momentOf, stamp } from '../../time'

const ROLE_NAMES = {
  hq: '总部',
  branch_boss: '分公司老板',
  operator: '运营',
  service: '客服',
  platform_admin: '平台管理员',
}

type Row = readonly [
  clock: string,
  /** The key of a sample person; null for actions of the system. */
  person: string | null,
  action: string,
  target: string,
  hasFailed?: true,
]

const ROWS: readonly Row[] = [
  ['00:00', null, '备份数据', '全集团'],
  ['06:20', null, '采集订单', '岚禾'],
  ['06:24', null, '采集订单', '素岩'],
  ['06:31', null, '采集订单', '远帆', true],
  ['07:12', null, '推送日报', '远帆'],
  ['07:14', null, '推送日报', '素岩'],
  ['08:02', 'service', '登录', 'OA 客户端'],
  ['08:11', 'operator', '登录', 'OA 客户端'],
  ['08:26', 'boss', '登录', 'OA 客户端'],
  ['08:40', 'hq', '切换公司', '墨棠'],
  ['08:58', 'boss', '批量派单', '素岩 · 12 行'],
  ['09:12', 'operator', '提交验收', '催发货 · 3 行'],
  ['09:47', null, '重发提醒', '橙溪', true],
  ['10:06', 'operator', '上传订单', '橙溪童品专营店'],
  ['10:31', 'boss', '验收', '滞销处理 · 5 行'],
  ['10:52', 'admin', '导出日志', '操作日志'],
  ['13:20', 'hq', '催办', '逾期任务 · 4 件'],
  ['14:05', 'service', '回访客户', '杭州悦邻便利连锁'],
  ['15:30', 'boss', '改派', '补货提醒 · 2 件'],
  ['16:45', 'admin', '停用账号', '郑远'],
  ['18:10', null, '汇总晚总结', '全集团'],
  ['20:00', null, '检查数据缺口', '全集团'],
]

/** Reasons for failed actions. */
const REASONS: Readonly<Record<string, string>> = {
  采集订单: '平台要求重新登录',
  重发提醒: '企业微信没有绑定',
}

/** The log of the last `days` days, newest first. */
export const logOf = (now: number, days = 1) =>
  Array.from({ length: days }, (_, ago) => dayOf(now - ago * DAY))
    .flatMap((day) =>
      ROWS.map(([clock, key, action, target, hasFailed], at) => {
        const person = PEOPLE.find((each) => each.key === key)
        return {
          id: `log-${day}-${String(at + 1)}`,
          at: momentOf(day, clock),
          time: stamp(momentOf(day, clock)),
          actor_name: person?.name ?? '',
          actor_roles: person?.role ? ROLE_NAMES[person.role] : '系统',
          actor_company: COMPANIES.find(({ id }) => id === person?.company)?.name ?? '',
          actor_company_id: person?.company ?? '',
          action,
          target,
          result: hasFailed ? 'failed' : 'ok',
          source: person ? 'OA 客户端' : '定时任务',
          module: person ? '人工操作' : '调度',
          summary: `${action}：${target}`,
          reason: hasFailed ? (REASONS[action] ?? '') : '',
          repeat_count: hasFailed ? 3 : 1,
          detail: hasFailed ? [{ label: '下次重试', value: '30 分钟后' }] : [],
        }
      }).reverse(),
    )
    .filter(({ at }) => at <= now)
