/*
 * Lets platform administrators list employees' requests about their own data and settle each one
 * by export, erasure or rejection. The requests are held in memory and changed in place, so the
 * list shows a result at once. The three actions and the erase preview get their request through
 * `find`, which refuses one that is already handled, and the actions then record the outcome with
 * `settle`. The preview leaves the request open and only issues a token, which the erase compares
 * with the one it receives.
 */
import { randomUUID } from 'node:crypto'
import { nonBlank } from '../../../../src/core/tools/readers'
import type { Call } from '../../calls'
import { COMPANIES } from '../../data/companies'
import { personOf } from '../../data/staff'
import { json, notFound, Refusal } from '../../router'
import type { Routes } from '../../router'
import { DAY, HOUR, stamp } from '../../time'

interface Request {
  readonly id: number
  readonly person: string
  readonly kind: 'export' | 'erase'
  readonly reason: string
  readonly createdAt: number
  /**
   * Null while the request is open. The number of pending requests, the sort order, the status and
   * the check in `find` all depend on it.
   */
  handledAt: number | null
  result: string
}

const KINDS = { export: '导出', erase: '删除' } as const

/**
 * True counts as 1, so an open request before a handled one gives 0 - 1 = -1 and stays in front.
 * Equal ones keep their order, as the sort is stable.
 */
const openFirst = (a: Request, b: Request) =>
  Number(a.handledAt !== null) - Number(b.handledAt !== null)

/** Requests of employees to export or delete their own data. */
export function createPrivacyRoutes(now: () => number): Routes<Call> {
  // Ages are counted back from this one moment. Request 1 was made 60 days before it and handled
  // 56.5 days before it, so 3.5 days later.
  const started = now()
  const made = (
    id: number,
    person: string,
    kind: Request['kind'],
    reason: string,
    days: number,
  ) => ({
    id,
    person,
    kind,
    reason,
    createdAt: started - days * DAY,
    handledAt: null as number | null,
    result: '',
  })
  const requests: Request[] = [
    made(5, '林一诺', 'export', '想留一份自己的工作记录', 1),
    made(4, '秦砚秋', 'erase', '问答里写过家里的事，请删掉', 9),
    made(3, '贺远', 'erase', '换了岗位，旧的助手记忆不要了', 17),
    {
      ...made(2, '唐墨', 'export', '办落户要在岗记录', 40),
      handledAt: started - 38 * DAY,
      result: '已交给本人',
    },
    {
      ...made(1, '周橙', 'erase', '全部删除', 60),
      handledAt: started - 57 * DAY + 12 * HOUR,
      result: '部分通过：操作日志按规定保留',
    },
  ]
  const tokens = new Map<number, string>()

  // The role is checked before the id, so others get 403 whether or not the request exists.
  function find({ session }: Call, id: string) {
    if (session.person.role !== 'platform_admin') throw new Refusal(403, '只有平台管理员能处理')
    const request = requests.find((each) => String(each.id) === id)
    if (!request) throw notFound()
    if (request.handledAt !== null) throw new Refusal(409, '这条申请已经处理过了')
    return request
  }
  const settle = (request: Request, result: string) =>
    Object.assign(request, { handledAt: now(), result })

  return {
    'GET /api/admin/privacy/requests': ({ session }) => {
      if (session.person.role !== 'platform_admin') throw new Refusal(403, '只有平台管理员能看')
      return {
        pending: requests.filter(({ handledAt }) => handledAt === null).length,
        items: [...requests]
          .sort(openFirst)
          .map(({ id, person, kind, reason, createdAt, handledAt, result }) => ({
            id,
            person_name: person,
            company_name: COMPANIES.find((each) => each.id === personOf(person)?.company)?.name,
            kind,
            kind_text: KINDS[kind],
            reason,
            status: handledAt === null ? 'pending' : 'done',
            status_text: handledAt === null ? '待处理' : '已处理',
            created_at: stamp(createdAt),
            handled_at: handledAt === null ? null : stamp(handledAt),
            result,
          })),
      }
    },

    'POST /api/admin/privacy/requests/:id/export': (call, id) => {
      const request = find(call, id)
      // Exporting closes the request, so a second export gets 409 from `find`.
      settle(request, '已交给本人')
      return json(200, { name: request.person, questions: [], plans: [] })
    },
    'GET /api/admin/privacy/requests/:id/erase-preview': (call, id) => {
      const request = find(call, id)
      const token = randomUUID()
      // Each preview replaces the request's earlier token, so an erase that sends the earlier one
      // gets 409.
      tokens.set(request.id, token)
      return { preview: '将删除 42 条问答、7 条助手记忆和 3 份草稿。', confirm_token: token }
    },
    'POST /api/admin/privacy/requests/:id/erase': (call, id) => {
      const request = find(call, id)
      if (tokens.get(request.id) !== call.body.confirm_token)
        throw new Refusal(409, '数据有变化，请重新核对')
      settle(request, '已删除可删的内容')
      return { done: true }
    },
    'POST /api/admin/privacy/requests/:id/reject': (call, id) => {
      const note = nonBlank(call.body.note)
      if (note === null) throw new Refusal(422, '请写明原因')
      // `find` runs before `settle`, so nothing changes if it throws. The reason is kept as part
      // of the result text.
      settle(find(call, id), `驳回：${note}`)
      return { done: true }
    },
  }
}
