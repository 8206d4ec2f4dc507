/** Readers for values that occur in several sections of the home page's data. */
import { compareTexts } from '../../../../core/tools/collation'

export const level = (value: unknown) => (value === 'danger' ? 'danger' : 'warn')

/** Whether a section is about the whole group or one company. */
export const parseScope = (value: unknown) => (value === 'all' ? 'all' : 'company')

/** A path without a host name; null for anything that could lead to another site. */
export const safeLinkPath = (value: unknown): string | null =>
  typeof value === 'string' && /^\/(?![/\\])\S*$/.test(value) ? value : null

/** The latest days, oldest first. If a day occurs twice, the later entry counts. */
export const latestDays = <Day extends { readonly date: string }>(
  days: readonly Day[],
  max: number,
): readonly Day[] =>
  [...new Map(days.map((day) => [day.date, day])).values()]
    .sort((a, b) => compareTexts(a.date, b.date))
    .slice(-max)
