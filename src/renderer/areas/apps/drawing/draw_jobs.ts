/** The picture jobs that the user has submitted to the drawing application. */
import { formatTime } from '../../../../core/tools/days'
import {
  nonBlank,
  isObj,
  validEntries,
  list,
  obj,
  lookup,
  str,
  wholeNumber,
} from '../../../../core/tools/readers'
import { shape, text } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import type { ApiResult } from '../../../../shared/records'
import { appFailureText } from '../../../base/requests/status_text'
import { suppliedOf } from '../sister_apps/supplied'

const jobOf = shape(
  { jobId: nonBlank, productName: nonBlank },
  {
    size: text,
    /** The OA task that the picture is for. */
    taskId: wholeNumber,
    status: nonBlank,
    submittedAt: nonBlank,
    createdAt: nonBlank,
    errorCode: nonBlank,
  },
)
export type DrawJob = Accepted<typeof jobOf>

export const parseDrawList = suppliedOf(jobOf, '出图任务暂时取不到，请稍后再试')

const DRAW_STATUS: Readonly<Record<string, string>> = Object.freeze({
  queued: '排队中',
  pending: '排队中',
  running: '出图中',
  submitted: '已提交',
  done: '已完成',
  failed: '出图失败',
})

export const drawStatusText = (status: string | null) =>
  status === null ? '状态缺数' : (lookup(DRAW_STATUS, status) ?? '处理中')

export const isUnderWay = ({ status }: DrawJob) =>
  status !== null && status !== 'done' && status !== 'failed'

/** The status in the list, where a finished job is called 已出图. */
export const resultText = ({ status }: DrawJob) =>
  status === 'done' ? '已出图' : drawStatusText(status)

const NONE = '暂时没有'

/** The time of submission, or else of creation, without seconds. */
export function submittedText({ submittedAt, createdAt }: DrawJob): string {
  const at = submittedAt ?? createdAt
  return at === null ? NONE : formatTime(at).slice(0, 16)
}

export const sizeOf = ({ size }: DrawJob) => size || NONE
export const taskOf = ({ taskId }: DrawJob) => (taskId === null ? '没有带任务' : `任务 ${taskId}`)

export interface DrawDetail {
  readonly job: DrawJob | null
  /** The addresses of the pictures. */
  readonly works: readonly string[]
  /** Tells the user which data are missing, or why; empty if none are missing. */
  readonly missing: string
  /** The title of the OA task; null if unknown or not loaded yet. */
  readonly task: string | null
}

const textsOf = (value: unknown) => list(value).filter((each) => typeof each === 'string')

/** Null for a malformed response. */
export function detailOf(response: unknown): DrawDetail | null {
  if (!isObj(response)) return null
  const job = jobOf(response.job)
  const missing =
    response.state === 'missing'
      ? (nonBlank(response.reason) ?? '出图结果暂时缺数')
      : textsOf(response.missing).join('、')
  if (job === null && !missing) return null
  return {
    job,
    works: validEntries(response.works, (work) => str(obj(work)?.url)),
    missing,
    task: null,
  }
}

/** Adds the title of the OA task. `missing` also gets the task's missing data or its load error. */
export function withTask(detail: DrawDetail, { ok, status, data }: ApiResult): DrawDetail {
  const response = obj(data)
  const problems = ok
    ? [
        [detail.missing, ...textsOf(response?.missing)].filter(Boolean).join('、'),
        str(response?.reason),
      ]
    : [detail.missing, `任务准备信息：${appFailureText({ status })}`]
  return {
    ...detail,
    missing: problems.filter(Boolean).join('；'),
    task: str(obj(response?.task)?.title),
  }
}
