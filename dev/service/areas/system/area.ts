/*
 * Serves one monitoring reply, made of fixed signals and a time that follows the service's clock.
 * The route calls `admit` first, which throws for anyone but a platform administrator.
 */
import type { Area } from '../../area'
import type { Viewer } from '../../calls'
import { Refusal } from '../../router'
import { MINUTE, stamp } from '../../time'

/** The service's health, with sample values. */
export const area: Area = ({ now }) => {
  function admit({ role }: Viewer) {
    if (role !== 'platform_admin') throw new Refusal(403, '只有平台管理员能看')
  }

  return {
    routes: {
      'GET /api/admin/monitor/status': ({ viewer }) => {
        admit(viewer)
        // The time is rounded down to the full minute, so 10:20:45 becomes 10:20:00. `breached` is
        // written out for each signal and not worked out from its value, so keep the two
        // consistent.
        return {
          sampled_at: stamp(now() - (now() % MINUTE)),
          signals: [
            { name: 'db', label: '库健康', value: { latency_ms: 4 }, breached: false },
            { name: 'scheduler', label: '调度', value: { late_jobs: 0 }, breached: false },
            {
              name: 'heartbeat',
              label: '本机心跳',
              value: { age_seconds: null, expires_at: '' },
              breached: false,
            },
            {
              name: 'backlog',
              label: '消息积压',
              value: { waiting: 412, most: 200 },
              breached: true,
            },
            { name: 'failure_rate', label: '消息失败率', value: { percent: 0.4 }, breached: false },
          ],
        }
      },
    },
  }
}
