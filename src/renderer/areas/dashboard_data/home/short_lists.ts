/** Readers for small sections of the home page: figures, tasks, the report and alerts. */
import { isoDate } from '../../../../core/tools/days'
import { count, num, str } from '../../../../core/tools/readers'
import { from, listOf, shape, text, isTrue } from '../../../../core/tools/shapes'
import { level, parseScope, safeLinkPath } from './small_readers'

const TONES = ['up', 'down', 'flat', 'none'] as const

/**
 * The value is a required string here, so a card without it is dropped.
 */
export const parseMetrics = shape(
  {
    cards: listOf(
      shape(
        { key: str, label: str, value: str },
        {
          unit: text,
          compareText: text,
          // An unknown tone becomes `none` and the card stays.
          tone: (value) => TONES.find((tone) => tone === value) ?? 'none',
        },
      ),
      5,
    ),
  },
  { scope: parseScope },
)

/**
 * The list has at most three tasks, but the counts beside it come from the service and aren't
 * derived from it: `overdue` can be 8.
 */
export const parseTodos = shape(
  {
    items: listOf(
      shape(
        { id: num, title: str },
        {
          urgent: from('urgency', (value) => value === 'urgent'),
          urgencyLabel: text,
          dueDate: str,
          overdue: isTrue,
          overdueDays: count,
          sourceLabel: text,
          statusLabel: text,
        },
      ),
      3,
    ),
  },
  { todayDue: count, overdue: count, inProgress: count, blocked: count, openMine: count },
)

/**
 * A report without one of the three texts is rejected as a whole, while an unusable link just
 * becomes null.
 */
export const parseReport = shape(
  { reportDate: str, title: str, summary: str },
  { linkPath: safeLinkPath },
)

export const parseAlerts = shape({
  items: listOf(shape({ text: str }, { level, linkPath: safeLinkPath }), 3),
})

/**
 * The company is required, as the entries can belong to different ones. The shop is optional.
 */
export const parseAttention = shape({
  items: listOf(
    shape(
      { companyId: str, companyName: str, text: str },
      { level, shopCode: str, shopName: str, linkPath: safeLinkPath },
    ),
    10,
  ),
})

/**
 * Unlike in `parseMetrics`, a card without a figure stays, and its `value` is null.
 */
export const parseKpi = shape(
  {
    cards: listOf(
      shape(
        { key: str, label: str },
        {
          value: num,
          unit: text,
          date: isoDate,
          prevDay: num,
          lastWeek: num,
          dayChange: num,
          weekChange: num,
        },
      ),
      6,
    ),
  },
  { asOf: isoDate, scope: parseScope },
)
