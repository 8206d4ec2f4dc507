/** Employees' requests to export or erase their own data. */
import { instantOf, shanghaiDate } from '../../../../core/tools/days'
import { DASH } from '../../../../core/tools/numbers'
import { nonBlank, idOf, validEntries, num, obj, isOneOf } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'
import type { Tone } from '../../../kit/status_texts'

const DAY_MS = 86_400_000
/** Days within which a request must be answered. */
const TERM = 15

export interface PrivacyRequest {
  readonly key: string
  /** Null if the service sent no valid id; the request then can't be handled. */
  readonly id: number | null
  readonly name: string
  readonly company: string
  /** Null for a kind that the client doesn't know. */
  readonly wants: 'export' | 'erase' | null
  readonly kind: string
  readonly kindTone: Tone
  readonly reason: string
  readonly isOpen: boolean
  readonly status: string
  readonly createdAt: string
  readonly handledAt: string
  readonly result: string
}

const isKnownKind = isOneOf(['export', 'erase'] as const)

const requestOf = (raw: Rec): PrivacyRequest => {
  const kind = nonBlank(raw.kind_text) ?? '类型缺数'
  return {
    key: String(raw.id),
    id: idOf(raw.id),
    name: text(raw.person_name),
    company: nonBlank(raw.company_name) ?? nonBlank(raw.company) ?? DASH,
    wants: isKnownKind(raw.kind) ? raw.kind : null,
    kind,
    kindTone: raw.kind === 'erase' || kind === '删除' ? 'danger' : 'primary',
    reason: nonBlank(raw.reason) ?? DASH,
    isOpen: raw.status === 'pending',
    status: nonBlank(raw.status_text) ?? '状态缺数',
    createdAt: text(raw.created_at),
    handledAt: text(raw.handled_at),
    result: nonBlank(raw.result) ?? DASH,
  }
}

/** The actions for an open request; none for a settled one. */
export const waysToSettle = ({ isOpen, wants }: PrivacyRequest) =>
  isOpen ? ([...(wants ? [wants] : []), 'reject'] as const) : []

export interface PrivacyList {
  readonly requests: readonly PrivacyRequest[]
  /** Number of open requests. */
  readonly open: number
}

export function privacyListOf(response: unknown): PrivacyList | null {
  const raw = obj(response)
  if (raw === null) return null
  const requests = validEntries(raw.items, obj).map(requestOf)
  return { requests, open: num(raw.pending) ?? requests.filter(({ isOpen }) => isOpen).length }
}

export interface Deadline {
  readonly day: string
  /** The time left or overdue; empty once the request is handled. */
  readonly note: string
  readonly isOver: boolean
}

/** The deadline for answering a request; null if the request has no valid creation date. */
export function deadlineOf({ createdAt, isOpen }: PrivacyRequest, now: number): Deadline | null {
  const from = instantOf(createdAt)
  if (from === null) return null
  const end = from + TERM * DAY_MS
  const day = shanghaiDate(0, end)
  const left = Math.ceil(Math.abs(end - now) / DAY_MS)
  const isOver = isOpen && end < now
  const note = end === now ? '今天到期' : isOver ? `已超期 ${left} 天` : `剩 ${left} 天`
  return { day, note: isOpen ? note : '', isOver }
}

/** The average days from request to answer; null if no handled request has valid dates. */
export function averageDays(requests: readonly PrivacyRequest[]): number | null {
  const spans = requests.flatMap(({ isOpen, createdAt, handledAt }) => {
    const [from, to] = [instantOf(createdAt), instantOf(handledAt)]
    return !isOpen && from !== null && to !== null && to >= from ? [(to - from) / DAY_MS] : []
  })
  const sum = spans.reduce((all, days) => all + days, 0)
  return spans.length === 0 ? null : Math.round((sum / spans.length) * 10) / 10
}

export const applicantOf = ({ name }: PrivacyRequest) => name || '申请人缺数'
export const addressed = ({ name }: Pick<PrivacyRequest, 'name'>) => name || '这位申请人'
