/** Reminders of the daily runs and of a person's own plan, among all others in the inbox. */
const SOURCES = ['fenxi', 'local', 'plan']

interface Sourced {
  readonly source: string
}

/** The first so many of each source. */
export const firstOfEach = <T extends Sourced>(reminders: readonly T[], share: number): T[] =>
  SOURCES.flatMap((source) => reminders.filter((each) => each.source === source).slice(0, share))

/** Whether every source has given its share. */
export const hasShares = (reminders: readonly Sourced[], share: number) =>
  firstOfEach(reminders, share).length === SOURCES.length * share
