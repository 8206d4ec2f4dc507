/** Reads the order overview: upload settings, segments to upload, and the latest uploads. */
import { isObj, num, wholeNumber } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { from, shape } from '../../../../core/tools/shapes'
import type { Accepted, Reader } from '../../../../core/tools/shapes'

const KEY_ID = /^[0-9a-f]{16}$/

/**
 * Strings pass unchanged, and a number becomes its digits, so 7 gives '7'. Where `num` finds no
 * number the result is '', so a field read by this is never null.
 */
const text = (value: unknown): string =>
  typeof value === 'string' ? value : String(num(value) ?? '')

const texts = (value: unknown): readonly string[] =>
  Array.isArray(value) ? value.filter((entry) => typeof entry === 'string') : []

const table = (value: unknown): Readonly<Record<string, string>> =>
  Object.fromEntries(
    Object.entries(isObj(value) ? value : {}).filter(
      (entry): entry is [string, string] => typeof entry[1] === 'string',
    ),
  )

/**
 * Entries that aren't objects, or that `read` refuses with null, are left out, so one malformed
 * record doesn't cost the others. Anything but a list gives an empty list.
 */
const records =
  <T>(read: (record: Rec) => T | null) =>
  (value: unknown): readonly T[] =>
    (Array.isArray(value) ? value.filter(isObj) : []).flatMap((record) => read(record) ?? [])

/**
 * An unreadable value counts as 0 and fails the test like 0 itself, so the cast is only reached by
 * a whole number of at least 1.
 */
const sizeLimit = (value: unknown) => ((wholeNumber(value) ?? 0) >= 1 ? (value as number) : null)

/**
 * Lower-cases the id because the upload store compares it exactly with the configured ones:
 * '00112233AABBCCDD' has to find '00112233aabbccdd'. `text` would also turn a number into digits,
 * hence the separate check for a string.
 */
const keyId = (value: unknown) => {
  const id = text(value).toLowerCase()
  return typeof value === 'string' && KEY_ID.test(id) ? id : null
}

/**
 * Takes a list or a number: a list of three gives 3, while a negative or unreadable number gives
 * 0.
 */
const howMany = (value: unknown) =>
  Array.isArray(value) ? value.length : Math.max(0, wholeNumber(value) ?? 0)

/** A shop and a range of days whose orders have to be uploaded. */
const segmentOf = shape(
  {},
  {
    shop: from('shop_name', text),
    startDate: text,
    endDate: text,
    kind: text,
    part: text,
    note: text,
    // Only true and the number 1 count; the string '1' doesn't.
    overdue: (value) => value === true || value === 1,
    deadline: text,
    upload: text,
  },
)
export type Segment = Accepted<typeof segmentOf>

const sentFileOf = shape(
  {},
  {
    batchNo: text,
    username: text,
    fileName: text,
    uploadedAt: text,
    status: text,
    message: text,
    shop: from('shop_name', text),
    dateRange: text,
  },
)
export type SentFile = Accepted<typeof sentFileOf>

const pendingOf: Reader<{ count: number; lastAt: string; lastUser: string }> = (value) => {
  const { count, last_at, last_user } = isObj(value) ? value : ({} as Rec)
  return { count: howMany(count), lastAt: text(last_at), lastUser: text(last_user) }
}

/**
 * The two settings in the first group can come out as null, and without them no upload can start.
 * The readers in the second group fall back to empty values instead, so gaps there leave the
 * overview usable.
 */
export const overviewOf = shape(
  { maxMb: sizeLimit, keyId },
  {
    branch: text,
    /** Shop codes by seller name. */
    sellers: table,
    /** Short shop names by shop code. */
    shopShort: table,
    shops: texts,
    segments: from('tasks', records(segmentOf)),
    tasksPushedAt: text,
    pending: pendingOf,
    history: records(sentFileOf),
  },
)
export type OrderOverview = Accepted<typeof overviewOf>
