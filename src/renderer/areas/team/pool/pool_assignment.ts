/** Assigns a single task, the ticked tasks or all tasks of a shop to one person. */
import { shallowReactive } from 'vue'
import type { Load } from '../../../base/model_kit/load'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { writeFailureText } from '../../../base/requests/write_failure'
import { createForm } from '../../../kit/dialogs/form'
import type { Refusal } from '../../../kit/dialogs/form'
import type { RowTicks } from '../../../kit/table/row_ticks'
import type { TodoApi } from '../../tasks/shared/todo_api'
import { shopTextOf } from '../supervision/board'
import { isCut } from '../supervision/growing_tasks'
import { sendInChunks } from '../supervision/in_chunks'
import { createOwnerCheck } from '../supervision/new_owner'
import type { TeamScope } from '../supervision/team_scope'
import { isOutdated, refusalText } from '../supervision/team_texts'
import { poolWithout, waitsForBoss } from './pool_tasks'
import type { PoolPage } from './pool_tasks'

const CHUNK_SIZE = 200
const failureText = refusalText({ 403: '没有权限派单' })

interface Choice {
  person: number | null
}

export interface PoolAssignment {
  /** The title of a single task, or how many tasks were selected. */
  readonly subject: string
  readonly company: string
  /** The shop's name if all tasks belong to one shop, else empty. */
  readonly shop: string
  readonly form: ReturnType<typeof createForm<Choice>>
}

export interface PoolAssignmentDeps extends Pick<ScreenDeps, 'toast' | 'who'> {
  readonly todos: Pick<TodoApi, 'get' | 'assign' | 'batchAssign'>
  readonly scope: Pick<TeamScope, 'readOnly'>
  readonly pool: Load<PoolPage>
  readonly ticks: RowTicks
  readonly changed: () => void
}

export function createPoolAssignment(deps: PoolAssignmentDeps) {
  const { todos, scope, pool, ticks, changed, toast, who } = deps
  const state = shallowReactive({
    /** The result of the last assignment. */
    notice: '',
    /** How many tasks the service left unassigned although it accepted the request. */
    left: 0,
    /** Whether the service has refused to assign several tasks at once. */
    batchOff: false,
    opened: null as PoolAssignment | null,
  })

  const inPool = (ids: ReadonlySet<number>) =>
    (pool.state.data?.items ?? []).filter(({ id }) => ids.has(id))

  /** Assigned tasks that no reload of the pool has confirmed yet. */
  let unconfirmed = new Set<number>()

  async function settle(ids: readonly number[], missed: number) {
    const notice = (message: string) =>
      [message, missed > 0 && `${missed} 行已不在待分配里`].filter(Boolean).join('；')
    const message = ids.length === 1 ? '已派单' : `已批量派 ${ids.length} 行`
    Object.assign(state, { notice: notice(message), left: 0 })
    unconfirmed = new Set([...unconfirmed, ...ids])
    pool.change(poolWithout(new Set(ids)))
    changed()
    const hasLoaded = await pool.load()
    // A newer reload has replaced this one: the next assignment checks these tasks, too.
    if (!hasLoaded && pool.state.busy) return
    const left = inPool(unconfirmed).map(({ id }) => id)
    const confirmed = unconfirmed.size - left.length
    unconfirmed = new Set()
    if (left.length === 0) return
    ticks.tick([...ticks.state.ticked, ...left])
    const confirmedText = confirmed > 0 ? `已批量派 ${confirmed} 行` : ''
    Object.assign(state, { notice: notice(confirmedText), left: left.length })
  }

  function open(ids: readonly number[]) {
    if (scope.readOnly) return toast.error('只读视角，不能派单')
    if (ids.length === 0) return toast.info('先勾选要派的行')
    const rows = inPool(new Set(ids))
    const companies = new Set(rows.map(({ companyId }) => companyId))
    const shops = new Set(rows.map(shopTextOf))
    if (companies.size > 1) return toast.info('一次只能批量派同一家公司的行')
    const waiting = rows.filter(waitsForBoss).length
    if (waiting > 0 && waiting === rows.length) return toast.info('这些行等老板拍板，批了才能派')
    let left = ids
    /** How many selected tasks colleagues have assigned meanwhile; 0 again once reported. */
    let missed = 0
    const checkOwner = ids.length === 1 ? createOwnerCheck(todos, ids[0] ?? 0) : null
    const scopeAtOpening = pool.scope()

    /**
     * Reloads the pool and returns the selected tasks that are still unassigned. Returns all of them
     * if the pool doesn't load completely or its query has changed.
     */
    async function stillFree(): Promise<readonly number[]> {
      const isComplete =
        (await pool.load()) && !isCut(pool.state) && pool.scope() === scopeAtOpening
      if (!isComplete) return left
      const free = new Set(inPool(new Set(left)).map(({ id }) => id))
      return left.filter((id) => free.has(id))
    }

    async function save(
      { person }: Choice,
      isSame: () => boolean,
    ): Promise<string | Refusal<Choice> | null> {
      if (person === null) return { text: '先选一位负责人', fields: ['person'] }
      const ownerWarning = (await checkOwner?.()) ?? null
      if (ownerWarning !== null) {
        void pool.load()
        return ownerWarning
      }
      const free = checkOwner ? left : await stillFree()
      if (!isSame()) return null
      missed += left.length - free.length
      left = free
      const [first] = left
      if (first === undefined) return '选中的行都已不在待分配里'
      const isOne = left.length === 1
      const sent = await sendInChunks(
        left,
        CHUNK_SIZE,
        (chunk) =>
          isOne
            ? todos.assign(first, { owner_id: person })
            : todos.batchAssign({ todo_ids: chunk, owner_id: person }),
        isSame,
      )
      if (sent === null) return null
      const { reached, refusal } = sent
      if (reached.length > 0) {
        void settle(reached, missed)
        missed = 0
      }
      if (refusal === null) return null
      left = left.slice(reached.length)
      if (isOutdated(refusal)) void pool.load()
      const partText =
        reached.length > 0 ? `已派 ${reached.length} 行；其余 ${left.length} 行：` : ''
      if (refusal.status !== 404 || isOne)
        return partText + writeFailureText(refusal, failureText(refusal))
      state.batchOff = true
      return `${partText}批量派单功能还没开通，先逐行派单`
    }

    const form = createForm<Choice>(
      { person: null },
      { who, toast, save: (fields, { isSame }) => save(fields, isSame) },
    )
    const only = (names: ReadonlySet<string>) => (names.size === 1 ? ([...names][0] ?? '') : '')
    const waitingText = waiting > 0 ? `，其中 ${waiting} 行等老板拍板` : ''
    const subject = (ids.length === 1 && rows[0]?.title) || `已选 ${ids.length} 行${waitingText}`
    state.opened = { subject, company: only(companies), shop: only(shops), form }
  }

  return Object.freeze({ state, open })
}
