/** Parses single reminders, and picks the first ones from each source. */
import { idOf, str } from '../../../../core/tools/readers'
import { shape, text } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'

export const reminderOf = shape(
  { id: idOf },
  {
    source: text,
    title: text,
    level: text,
    levelLabel: str,
    group: str,
    groupLabel: str,
    createdAt: text,
    readAt: str,
  },
)
export type Reminder = Accepted<typeof reminderOf>

const SOURCES = ['fenxi', 'local', 'plan']

type Sourced = Pick<Reminder, 'source'>

/** The first `share` reminders of each source. */
export const firstOfEach = <T extends Sourced>(reminders: readonly T[], share: number): T[] =>
  SOURCES.flatMap((source) => reminders.filter((each) => each.source === source).slice(0, share))

/** Whether every source has at least `share` reminders. */
export const hasShares = (reminders: readonly Sourced[], share: number) =>
  firstOfEach(reminders, share).length === SOURCES.length * share
