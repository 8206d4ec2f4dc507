/** The rows of the order screen: segments to upload, returned files and the upload history. */
import { lookup } from '../../../../core/tools/readers'
import type { OrderOverview, Segment, SentFile } from './overview'

const KINDS: Readonly<Record<string, string>> = {
  daily: '每日',
  weekly: '每周 30 天',
  supplement: '补导',
  redo: '重导',
  monthly: '每月专项',
}
const UPLOADS: Readonly<Record<string, string>> = {
  none: '未上传',
  partial: '部分已上传',
  pending: '等待数据中心处理',
  imported: '已入库',
  bad: '被退回，看上传历史',
}
const RESULTS: Readonly<Record<string, string>> = {
  uploaded: '等待数据中心处理',
  archived: '等待数据中心处理',
  imported: '已入库',
  rejected: '被退回',
  duplicate: '重复未入库',
  failed: '处理出错',
}
const labelOf = (labels: Readonly<Record<string, string>>, code: string) =>
  lookup(labels, code) ?? code

/** Shortens 2026-03-02 09:30:00 to 03-02 09:30. */
export const shortTime = (time: string) => time.slice(5, 16)

export const daySpan = (start: string, end: string) =>
  start === end ? start.slice(5) : `${start.slice(5)} ~ ${end.slice(5)}`

/** 03-02, or 03-02 18:00 if the deadline has a time. Anything but a date stays as it is. */
export const shortDeadline = (deadline: string) =>
  /^\d{4}-/.test(deadline) ? shortTime(deadline).replace('T', ' ') : deadline

type Names = Readonly<Record<string, string>>
export const shopNameOf = (shop: string, names: Names) =>
  (lookup(names, shop) ?? shop) || '店铺名称缺数'

export interface SegmentRow {
  readonly key: string
  readonly shopCode: string
  readonly shop: string
  readonly span: string
  readonly kind: string
  readonly deadline: string
  readonly upload: string
  readonly note: string
  /** Overdue, with files left to upload, including returned ones. */
  readonly late: boolean
}

const isSent = ({ upload }: Segment) => upload === 'pending' || upload === 'imported'
const isLate = (segment: Segment) => segment.overdue && !isSent(segment)

/** Keeps the service's order, in which overdue segments come first. */
export const segmentRowsOf = ({ segments, shopShort }: OrderOverview): readonly SegmentRow[] =>
  segments.map((segment) => {
    const { shop, startDate, endDate, kind, part, upload, deadline, note } = segment
    return {
      key: [shop, startDate, endDate, kind, part].join('|'),
      shopCode: shop,
      shop: shopNameOf(shop, shopShort),
      span: daySpan(startDate, endDate),
      kind: [labelOf(KINDS, kind), part].filter(Boolean).join(' · '),
      upload: labelOf(UPLOADS, upload),
      deadline,
      note,
      late: isLate(segment),
    }
  })

export function countSegments(segments: readonly Segment[]) {
  const total = segments.length
  const sent = segments.filter(isSent).length
  return {
    total,
    sent,
    todo: total - sent,
    overdue: segments.filter(isLate).length,
    percent: total === 0 ? 0 : Math.round((sent * 100) / total),
  }
}

export interface ShopChoice {
  readonly value: string
  readonly label: string
  readonly count: number
}

export const ALL_SHOPS = 'all'

/** The shops to filter by, those with segments first. Shops with the same name are listed once. */
export function shopChoicesOf(
  rows: readonly SegmentRow[],
  { shops, shopShort }: OrderOverview,
): readonly ShopChoice[] {
  const choices = new Map<string, ShopChoice>()
  for (const value of new Set([...rows.map(({ shopCode }) => shopCode), ...shops])) {
    const label = shopNameOf(value, shopShort)
    const count = rows.filter(({ shopCode }) => shopCode === value).length
    if (!choices.has(label)) choices.set(label, { value, label, count })
  }
  return [{ value: ALL_SHOPS, label: '全部店铺', count: rows.length }, ...choices.values()]
}

/** The files whose latest upload was returned or failed. */
export function returnedFiles(history: readonly SentFile[]): readonly SentFile[] {
  const latest = new Map<string, SentFile>()
  for (const file of history) {
    const name = file.fileName ? `file ${file.fileName}` : `batch ${file.batchNo}`
    const before = latest.get(name)
    if (!before || file.uploadedAt > before.uploadedAt) latest.set(name, file)
  }
  return [...latest.values()].filter(({ status }) => status === 'rejected' || status === 'failed')
}

export interface ReturnedRow {
  readonly key: string
  readonly file: string
  readonly shop: string
  readonly reason: string
  readonly at: string
}

export const returnedRowsOf = ({ history, shopShort }: OrderOverview): readonly ReturnedRow[] =>
  returnedFiles(history).map(({ batchNo, fileName, shop, message, uploadedAt }) => ({
    key: `${fileName}|${batchNo}`,
    file: fileName,
    shop: shop ? shopNameOf(shop, shopShort) : '店铺暂时没有',
    reason: message || '被退回，原因暂时没有',
    at: shortTime(uploadedAt),
  }))

export interface HistoryRow {
  readonly key: string
  readonly uploadedAt: string
  readonly fileName: string
  readonly dateRange: string
  readonly status: string
  readonly username: string
}

/**
 * The rows of the upload history. Accounts of the old web version are mail addresses, which are
 * replaced by 网页版旧账号 and the name of the `branch`.
 */
export const historyRowsOf = (
  history: readonly SentFile[],
  branch: string,
): readonly HistoryRow[] =>
  history.map(({ batchNo, uploadedAt, fileName, dateRange, status, username }) => ({
    key: `${fileName}|${batchNo}`,
    uploadedAt: shortTime(uploadedAt),
    fileName,
    dateRange,
    status: labelOf(RESULTS, status),
    username: username.includes('@') ? `网页版旧账号（${branch}）` : username,
  }))
