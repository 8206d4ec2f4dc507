/** Filters, sorts and formats the unread reminders in the today drawer. */
import { GROUP_LABELS, isGroupKey } from '../../../core/message_groups'
import { nonBlank, lookup } from '../../../core/tools/readers'
import { firstOfEach, hasShares } from '../../areas/messages/shared/reminder_sources'
import type { Reminder } from '../../areas/messages/shared/reminder_sources'

const PER_SOURCE = 8
const MOST_SHOWN = 8

export const hasEnough = (reminders: readonly Reminder[]) => hasShares(reminders, PER_SOURCE)

const LEVELS = Object.freeze({
  urgent: { rank: 0, label: '紧急', tone: 'danger' },
  alert: { rank: 1, label: '告警', tone: 'warning' },
} as const)
const ORDINARY = Object.freeze({ rank: 2, label: '一般', tone: 'default' } as const)

const levelOf = ({ level }: Reminder) => lookup(LEVELS, level) ?? ORDINARY

/**
 * The name of a reminder's group: the service's label, or the client's own if that label is missing
 * or a code. Null for an unknown group.
 */
function groupName({ group, groupLabel }: Reminder): string | null {
  if (!isGroupKey(group)) return null
  const label = nonBlank(groupLabel)?.trim()
  return label && !/[a-z]/i.test(label) ? label : GROUP_LABELS[group]
}

const rowOf = (reminder: Reminder) => ({
  id: reminder.id,
  title: reminder.title,
  level: reminder.levelLabel || levelOf(reminder).label,
  tone: levelOf(reminder).tone,
  group: groupName(reminder),
})

/** Takes the first reminders of each source, and returns the most urgent and newest of them. */
export const reminderRows = (reminders: readonly Reminder[]) =>
  firstOfEach(reminders, PER_SOURCE)
    .sort((a, b) => levelOf(a).rank - levelOf(b).rank || b.id - a.id)
    .slice(0, MOST_SHOWN)
    .map(rowOf)
