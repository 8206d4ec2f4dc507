import { addDays, daysBetween, isoDate } from '../../../../src/core/tools/days'
import { filled, own, str } from '../../../../src/core/tools/readers'
import type { Rec } from '../../../../src/core/tools/readers'
import { seesAll } from '../../calls'
import type { Viewer } from '../../calls'
import { createChance, seedOf } from '../../data/chance'
import { companyName, COMPANIES } from '../../data/companies'
import type { Shop } from '../../data/companies'
import { createFiller } from '../../data/filler'
import { PEOPLE } from '../../data/people'
import type { Role } from '../../data/people'
import { colleagueOf } from '../../data/staff'
import type { Colleague } from '../../data/staff'
import { notFound, Refusal } from '../../router'
import { dayOf, HOUR, momentOf, stamp } from '../../time'
import { STATUS_LABELS, STEPS, SUPERVISORS, TODO_KINDS } from './todo_kinds'

export interface Todo {
  readonly id: number
  readonly title: string
  readonly detail: string
  readonly module: string
  readonly urgency: 'urgent' | 'normal'
  readonly source: 'oa' | 'biz'
  readonly ai: boolean
  readonly company: string
  readonly shop: Shop | null
  readonly due: string | null
  readonly createdAt: number
  readonly createdBy: Colleague
  owner: Colleague | null
  /** A boss has to approve it before anybody may claim it. */
  unapproved: boolean
  status: string
  updatedAt: number
  readonly trail: Rec[]
}

const FIRST_ID = 5000
export const ENDED = ['done', 'dropped']
const FIRST_STATUSES = ['open', 'open', 'in_progress', 'in_progress', 'blocked', 'check', 'done']

const workersOf = (company: string): readonly Role[] => [
  'operator',
  'operator',
  'branch_boss',
  ...PEOPLE.flatMap((person) => (person.company === company && person.role) || []),
]

/** How many tasks each company has of each kind. */
const OF_EACH_KIND = 3

/**
 * Each company's work as the daily run left it. Each kind has a chance of its own in each company,
 * so that a new one changes nobody's figures.
 */
function writeTodos(now: number): Todo[] {
  const work = COMPANIES.flatMap((company, place) =>
    TODO_KINDS.map((kind, at) => ({
      company,
      kind,
      firstId: FIRST_ID + place * 100 + at * OF_EACH_KIND,
    })),
  )
  return work.flatMap(({ company, kind, firstId }) => {
    const chance = createChance(seedOf(company.id + kind.title))
    return Array.from({ length: OF_EACH_KIND }, (_, index): Todo => {
      const shop = chance.pick(company.shops)
      const fill = createFiller(chance, company, shop)
      const status = chance.pick(FIRST_STATUSES)
      const createdAt = momentOf(addDays(dayOf(now), -chance.whole(1, 9)), '06:30')
      const createdBy = colleagueOf('branch_boss', company.id)
      return {
        id: firstId + index,
        title: fill(kind.title),
        detail: fill(kind.detail),
        module: kind.module,
        urgency: chance.happens(0.3) ? 'urgent' : 'normal',
        source: kind.ai ? 'biz' : 'oa',
        ai: kind.ai,
        company: company.id,
        shop,
        due: addDays(dayOf(now), chance.whole(-4, 9)),
        createdAt,
        createdBy,
        owner:
          status === 'open' ? null : colleagueOf(chance.pick(workersOf(company.id)), company.id),
        unapproved: kind.ai && status === 'open' && chance.happens(0.25),
        status,
        updatedAt: createdAt + HOUR,
        trail: [],
      }
    })
  })
}

/** All work with its rules: who sees it, who may do what, and what that leads to. */
export function createTodoBook(now: () => number) {
  const todos = writeTodos(now())
  let revision = 1

  const self = ({ role, company }: Viewer) => colleagueOf(role, company)
  const isMine = (viewer: Viewer, { owner }: Todo) => owner?.id === self(viewer).id
  const supervises = ({ role }: Viewer) => SUPERVISORS.includes(role)

  const visible = (viewer: Viewer) =>
    viewer.role === null
      ? []
      : todos.filter(({ company }) => seesAll(viewer) || company === viewer.company)

  const scopes: Readonly<Record<string, (viewer: Viewer, todo: Todo) => boolean>> = {
    mine: isMine,
    pool: (_, { owner, status }) => owner === null && status === 'open',
    assigned: (viewer, { createdBy }) => createdBy.id === self(viewer).id,
    all: () => true,
  }

  function mayDo(viewer: Viewer, todo: Todo, action: string) {
    const [from, , who] = own(STEPS, action) ?? []
    if (!from?.includes(todo.status)) return false
    if (todo.unapproved !== (action === 'approve')) return false
    if (who === 'supervisor') return supervises(viewer)
    return who === 'anybody' ? todo.owner === null || isMine(viewer, todo) : isMine(viewer, todo)
  }

  const lateBy = ({ status, due }: Todo) =>
    ENDED.includes(status) || due === null ? 0 : (daysBetween(due, dayOf(now())) ?? 0)

  function wire(viewer: Viewer, todo: Todo) {
    const { id, title, detail, module, urgency, source, ai, company, shop, due, owner } = todo
    const late = lateBy(todo)
    return {
      id,
      title,
      detail,
      module,
      urgency,
      urgency_label: urgency === 'urgent' ? '紧急' : '普通',
      source,
      source_label: source === 'biz' ? '经营' : '办公',
      ai_exec: ai,
      status: todo.status,
      status_label: STATUS_LABELS[todo.status],
      tier: urgency === 'urgent' ? 'must' : 'week',
      overdue: late > 0,
      overdue_days: Math.max(0, late),
      due_date: due,
      company_id: company,
      company_name: companyName(company),
      shop_code: shop?.code ?? null,
      shop_name: shop?.name ?? null,
      owner,
      owner_is_me: isMine(viewer, todo),
      created_at: stamp(todo.createdAt),
      updated_at: stamp(todo.updatedAt),
      done_at: ENDED.includes(todo.status) ? stamp(todo.updatedAt) : null,
      can_report: mayDo(viewer, todo, 'report'),
      reported: todo.status === 'check',
      need_approval: todo.unapproved,
      approved: !todo.unapproved,
      can_approve: mayDo(viewer, todo, 'approve'),
      has_rows: false,
      timeline: todo.trail,
      actions: Object.keys(STEPS).filter((action) => mayDo(viewer, todo, action)),
    }
  }

  function find(viewer: Viewer, id: string) {
    const todo = visible(viewer).find((each) => each.id === Number(id))
    if (!todo) throw notFound()
    return todo
  }

  function ownerOf(todo: Todo, body: Rec) {
    const owner = [colleagueOf('operator', todo.company), colleagueOf('branch_boss', todo.company)]
    const chosen = owner.find(({ id }) => id === body.owner_id)
    if (!chosen) throw new Refusal(422, '请选一位同事')
    return chosen
  }

  function act(viewer: Viewer, id: string, action: string, body: Rec) {
    const todo = find(viewer, id)
    const [, to, , label] = own(STEPS, action) ?? []
    if (!label) throw notFound()
    if (!mayDo(viewer, todo, action)) throw new Refusal(409, '任务状态已经变了，请刷新后再办')
    if (action === 'claim') todo.owner = self(viewer)
    if (action === 'approve') todo.unapproved = false
    if (action === 'assign') todo.owner = ownerOf(todo, body)
    todo.status = to ?? todo.status
    todo.updatedAt = now()
    revision += 1
    todo.trail.push({
      action,
      action_label: label,
      actor: self(viewer),
      note: str(body.note) ?? str(body.reason) ?? '',
      reason_code: str(body.reason_code) ?? '',
      evidence: str(body.evidence) ?? '',
      acted_on: str(body.acted_on) ?? '',
      at: stamp(now()),
    })
    return wire(viewer, todo)
  }

  function create(viewer: Viewer, body: Rec) {
    const title = filled(body.title)?.trim()
    if (!title || title.length > 200) throw new Refusal(422, '任务标题要写 1 到 200 个字')
    if (filled(body.due_date) && !isoDate(body.due_date)) throw new Refusal(422, '截止日不对')
    const todo: Todo = {
      id: Math.max(...todos.map(({ id }) => id)) + 1,
      title,
      detail: str(body.detail) ?? '',
      module: '办公',
      urgency: body.urgency === 'urgent' ? 'urgent' : 'normal',
      source: 'oa',
      ai: false,
      company: viewer.company,
      shop: null,
      due: isoDate(body.due_date),
      createdAt: now(),
      createdBy: self(viewer),
      owner: self(viewer),
      unapproved: false,
      status: 'in_progress',
      updatedAt: now(),
      trail: [],
    }
    todos.unshift(todo)
    revision += 1
    return wire(viewer, todo)
  }

  return Object.freeze({
    visible,
    open: (viewer: Viewer) => visible(viewer).filter(({ status }) => !ENDED.includes(status)),
    find,
    wire,
    act,
    mayDo,
    create,
    isMine,
    supervises,
    lateBy,
    inScope: (viewer: Viewer, todo: Todo, scope: string | null) =>
      (own(scopes, scope) ?? isMine)(viewer, todo),
    /** Changes whenever somebody has changed something. */
    revision: () => `${dayOf(now())}.${String(revision)}`,
  })
}

export type TodoBook = ReturnType<typeof createTodoBook>
