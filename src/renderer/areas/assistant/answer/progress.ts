/** Describes the progress of an answer in one line. */
import type { V2Answer, V2Step } from './ai_answer'

/** IDs of steps that read no data, such as planning or checking the answer. */
const INTERNAL_STEP = /^(?:understand|scope|verify|degrade|think\d*)$/

export const dataSteps = (steps: readonly V2Step[]) =>
  steps.filter(({ id }) => !INTERNAL_STEP.test(id))

export function progressLine({ status, steps }: V2Answer, running: boolean): string | null {
  if (!running) {
    const { length } = dataSteps(steps)
    return length > 0 ? `查了 ${length} 项数据` : null
  }
  const step = steps.findLast((each) => each.status === 'running')
  if (step && step.id !== 'understand' && step.id !== 'scope') return `${step.label}…`
  if (status === 'streaming') return '正在写回答…'
  return steps.length === 0 ? '正在理解问题…' : '正在整理分析…'
}
