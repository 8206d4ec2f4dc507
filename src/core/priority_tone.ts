/*
 * Reduces a priority of unknown type to one of three tones, which then select a tag theme and a
 * popup title.
 */
import { lookup } from './tools/readers'

export type PriorityTone = 'high' | 'medium' | 'low'

export const DEFAULT_TONE: PriorityTone = 'medium'

/** The theme of the tag that shows a priority. */
export const TONE_TAG = Object.freeze({
  high: 'danger',
  medium: 'primary',
  low: 'default',
} as const)

export const POPUP_TITLE = Object.freeze({
  high: '高优先级提醒',
  medium: '新提醒',
  low: '低优先级提醒',
} as const)

/**
 * `medium` needs no entry: it reaches `DEFAULT_TONE` the same way as an unknown priority.
 */
const TONES: Readonly<Record<string, PriorityTone>> = { high: 'high', low: 'low' }

export const toneOf = (priority: unknown): PriorityTone => lookup(TONES, priority) ?? DEFAULT_TONE
