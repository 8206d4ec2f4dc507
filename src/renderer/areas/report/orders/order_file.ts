/** The states of an order file during its upload, and the texts for its errors. */
import { nonBlank, obj, shortLine } from '../../../../core/tools/readers'
import { orderNameFault } from '../../../../shared/order_upload'
import type { ApiResult } from '../../../../shared/records'
import type { OrderHint } from './workbook/orders'

/** The last four states end an upload. Of these, only `failed` can be retried. */
export type OrderFileState =
  'waiting' | 'checking' | 'encrypting' | 'uploading' | 'done' | 'dup' | 'invalid' | 'failed'

export interface OrderFile {
  readonly key: number
  readonly name: string
  readonly size: number
  readonly state: OrderFileState
  /** Why the file wasn't uploaded; empty during the upload and after a success. */
  readonly text: string
  readonly hint: OrderHint | null
  /** Whether the file is left from an earlier upload, in which it failed. */
  readonly isOld: boolean
}

const UNDER_WAY: readonly OrderFileState[] = ['waiting', 'checking', 'encrypting', 'uploading']
export const isUnderWay = ({ state }: OrderFile) => UNDER_WAY.includes(state)
export const hasArrived = ({ state }: OrderFile) => state === 'done' || state === 'dup'

export type OrderFileEnd = Pick<OrderFile, 'text'> & {
  readonly state: 'done' | 'dup' | 'invalid' | 'failed'
}
const ending = (state: OrderFileEnd['state']) => (text: string) => ({ state, text })
export const [dup, invalid, failed] = [ending('dup'), ending('invalid'), ending('failed')]

export const READ_FAIL = '读不到这个文件，请重新选择'
/** The browser refuses to read a file that was changed, so it has to be chosen again. */
export const CHANGED = '文件在上传前被改动了，请重新选择'
export const ENCRYPT_FAIL = '加密失败，请重试'
export const UNEXPECTED = '处理失败，请重试'
export const SAME_AS_OTHER = '和列表里另一个文件完全一样，不用再传'
const SEND_FAIL = '上传失败，请稍后重试'

export const knownText = (known: string) =>
  `这份文件已传过（${known.replace(/\s*已传过$/, '')}），不用再传`

const MIB = 1024 * 1024
const NAME_FAULTS = {
  temporary: '这是 Excel 打开时的临时文件，不用传',
  kind: '只收 1688 导出的 .xlsx 原文件',
  length: '文件名太长，请改短后再传',
}

/** Why a file can't be uploaded; null if it can. */
export function fileProblem(name: string, size: number, maxMb: number): string | null {
  const fault = orderNameFault(name)
  if (fault !== null) return NAME_FAULTS[fault]
  if (size === 0) return '空文件'
  return size > maxMb * MIB ? `超过 ${maxMb} 兆，请缩短日期段分开导出` : null
}

/** The result of an upload. Only a response with `ok: true` in its body counts as a success. */
export function endOf({ ok, status, data, error }: ApiResult): OrderFileEnd {
  const response = obj(data)
  const detail = shortLine(response?.detail)
  if (ok && response?.ok === true)
    return response.duplicate === true
      ? dup('这份文件你之前已传过，不用再传')
      : { state: 'done', text: '' }
  if (status === 409) return dup(detail ?? '这份文件已传过，不用再传')
  if (ok) return failed(SEND_FAIL)
  return failed(detail ?? (status === 0 ? nonBlank(error) : null) ?? SEND_FAIL)
}
