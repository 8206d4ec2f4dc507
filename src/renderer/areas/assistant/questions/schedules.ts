/** Describes how often a scheduled question is asked. */
import type { AiSchedule } from '../records/conversation_records'

export const WEEKDAYS = [...'一二三四五六日'].map((name, at) => ({
  value: at + 1,
  label: `周${name}`,
}))

export const FREQUENCIES = [
  { value: 'daily', label: '每天' },
  { value: 'weekly', label: '每周' },
] as const

type Rhythm = Pick<AiSchedule, 'freq' | 'weekday'>

const dayOfWeek = ({ weekday }: Rhythm) => WEEKDAYS.find(({ value }) => value === weekday)?.label

const rhythmText = (rhythm: Rhythm, weekly: (day: string) => string) => {
  if (rhythm.freq === 'daily') return '每天'
  const day = dayOfWeek(rhythm)
  return day ? weekly(day) : '每周（日期暂未提供）'
}

/** Such as 每天 or 周三, for the table. */
export const rhythmOf = (rhythm: Rhythm) => rhythmText(rhythm, (day) => day)
/** Such as 每天 or 每周三, for exported files. */
export const fullRhythmOf = (rhythm: Rhythm) => rhythmText(rhythm, (day) => `每${day}`)
