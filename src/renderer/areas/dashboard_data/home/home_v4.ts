/** The newer sections of the home page: GET /api/home/v4. */
import { count, int, isObj, num, lookup, str } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { from, listOf, shape, trimmed } from '../../../../core/tools/shapes'
import { parseSection } from './section'

/**
 * Turns an empty text into null, which makes `shape` reject the entry if the field is required: a
 * finding or a feedback without text is dropped.
 */
const trimmedOrNull = (value: unknown) => trimmed(value) || null

/** Reads a summary. The service sends an object, or only the headline as a string. */
function summaryOf({ summary, holiday_note }: Rec) {
  // A plain string becomes the headline of an object without other fields, so both forms are read
  // alike below. The holiday note can then only come from the section's own `holiday_note`.
  const parts = isObj(summary) ? summary : { headline: summary }
  return {
    headline: trimmed(parts.headline),
    toAll: trimmed(parts.to_all),
    holidayNote: trimmed(parts.holiday_note) || trimmed(holiday_note),
  }
}

function parseDesk(value: unknown) {
  // Null makes `parseSection` report the section as malformed. An object without a headline is
  // accepted, but isn't `ready`.
  if (!isObj(value)) return null
  const summary = summaryOf(value)
  return Object.freeze({ ready: summary.headline !== '', ...summary })
}

const readFindings = listOf(shape({ text: trimmedOrNull }, { n: int, basis: trimmed }), 20)

function parseGroup(value: unknown) {
  if (!isObj(value)) return null
  const summary = summaryOf(value)
  // The note stands in for a missing headline. Below, `headline` has to follow the spread of
  // `summary`, which would otherwise overwrite it with the empty text.
  const headline = summary.headline || trimmed(value.note)
  const findings = readFindings(value.findings) ?? []
  return Object.freeze({
    ready: headline !== '' || findings.length > 0,
    ...summary,
    headline,
    findings,
  })
}

const parseReview = shape({
  counts: shape(
    {},
    {
      issued: count,
      open: count,
      doing: count,
      check: count,
      review: count,
      blocked: count,
      objected: count,
      overdue: count,
    },
  ),
})

/** At most 50 entries of a list, and its full length. */
function listed<Entry>(value: unknown, read: (entry: unknown, at: number) => Entry | null) {
  if (!isObj(value) || !Array.isArray(value.items)) return null
  // Entries are read before the list is cut, so invalid ones take up none of the 50 places, and
  // `read` gets the position in the list as it was sent.
  const items = value.items
    .map(read)
    .filter((entry) => entry !== null)
    .slice(0, 50)
  // A total smaller than the list is raised: 50 items and a `total` of 40 give 50.
  return { items, total: Math.max(items.length, count(value.total)) }
}

const field = (name: string) => (entry: unknown) => (isObj(entry) ? str(entry[name]) : null)

function parseTests(value: unknown) {
  const tests = listed(value, field('verdict'))
  return tests && Object.freeze({ verdicts: tests.items, total: tests.total })
}

function parseDist(value: unknown) {
  const customers = listed(value, field('risk_level'))
  return customers && Object.freeze({ levels: customers.items, total: customers.total })
}

/**
 * Two roles share one label. A role that isn't listed here gets an empty text in `readFeedback`.
 */
const ROLE_TEXT: Readonly<Record<string, string>> = Object.freeze({
  ops: '运营',
  service: '运营',
  co_boss: '老板',
  hq: '总部',
})

const readFeedback = shape(
  { body: trimmedOrNull },
  {
    id: num,
    who: from('username', trimmed),
    role: from('user_role', (role) => lookup(ROLE_TEXT, role) ?? ''),
    at: from('created_at', str),
    companyId: str,
  },
)

function parseFeedback(value: unknown) {
  return listed(value, (entry, at) => {
    const feedback = readFeedback(entry)
    if (feedback === null) return null
    // Feedback without an id is keyed by its position in the sent list. The prefixes keep both
    // kinds apart: id 3 gives `id3`, position 3 gives `row3`.
    const { id, ...rest } = feedback
    return Object.freeze({ key: id === null ? `row${at}` : `id${id}`, ...rest })
  })
}

const readSections = shape(
  {},
  {
    generatedAt: str,
    desk: from('v4_desk', (value) => parseSection(value, parseDesk)),
    review: from('v4_review', (value) => parseSection(value, parseReview)),
    tests: from('v4_tests', (value) => parseSection(value, parseTests)),
    dist: from('v4_dist', (value) => parseSection(value, parseDist)),
    feedback: from('v4_feedback', (value) => parseSection(value, parseFeedback)),
    group: from('v4_group', (value) => parseSection(value, parseGroup)),
  },
)

/**
 * The test is for the key, not its value: a response with just `v4_desk: null` is accepted, and
 * its sections come out as `unavailable`.
 */
const KEYS = ['v4_desk', 'v4_review', 'v4_tests', 'v4_dist', 'v4_feedback', 'v4_group']

/** Null if none of the sections was sent. */
export const parseHomeV4 = (response: unknown) =>
  isObj(response) && KEYS.some((key) => key in response) ? readSections(response) : null
