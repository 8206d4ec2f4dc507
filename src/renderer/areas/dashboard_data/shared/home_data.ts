/**
 * The data of the home page, with a separate load for each response. The client's frame and the data
 * status screen use `homeToday`; no screen uses the other loads yet.
 */
import type { ApiResult } from '../../../../shared/records'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import { api } from '../../../base/requests/api'
import type { Params } from '../../../base/requests/api'
import { textByStatus } from '../../../base/requests/status_text'
import { registerReset } from '../../../base/resets'
import { parseCompanies } from '../home/home_companies'
import { parseTaskList } from '../home/home_tasks'
import { parseHomeToday } from '../home/home_today'
import { parseHomeV4 } from '../home/home_v4'
import { currentCid, homeState } from './dashboard'

const about = (company: string): Params => (company === 'group' ? undefined : { company })

const todayFailureText = textByStatus(
  {
    0: '网络未连接，请检查网络后重试',
    403: '没有权限查看数据状态',
    404: '这项功能还没开通',
    unreadable: '数据状态返回不完整，请重试',
  },
  '数据服务暂时不可用，请稍后刷新',
  true,
)

export const homeToday = createLoad({
  scope: currentCid,
  async ask(company, { isCurrent }) {
    const response = await api.get('/api/home/today', about(company))
    const today = readResponse(response, parseHomeToday, todayFailureText)
    const isOff = response.status === 404
    if (isCurrent() && (isOff || today.data)) homeState.available = !isOff
    return today
  },
})

export const homeSections = createLoad({
  scope: currentCid,
  ask: async (company) => readResponse(await api.get('/api/home/v4', about(company)), parseHomeV4),
})

export const homeCompanies = createLoad({
  ask: async () => readResponse(await api.get('/api/home/companies'), parseCompanies),
})

registerReset(() => {
  for (const load of [homeToday, homeSections, homeCompanies]) load.reset()
})

const QUEUE_SHOW = 5
const TEAM_FETCH = 20

/**
 * The AI tasks (AI 执行单): the user's own, those that anybody can claim, and those of the team.
 * `listTodos` is passed in, as the task requests belong to another area.
 */
export function createHomeQueues(listTodos: (params: Params) => Promise<ApiResult>) {
  const queue = (limit: number, params: Params) =>
    createLoad({
      ask: async () =>
        readResponse(await listTodos({ ai_exec: 'true', limit, ...params }), (data) =>
          parseTaskList(data, limit),
        ),
    })
  return Object.freeze({
    mine: queue(QUEUE_SHOW, { scope: 'mine' }),
    pool: queue(QUEUE_SHOW, { scope: 'pool' }),
    team: queue(TEAM_FETCH, { scope: 'all', status: 'in_progress,blocked' }),
  })
}
