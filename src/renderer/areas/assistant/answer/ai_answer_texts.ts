/** Texts and number formats for the assistant's answers. */
import type { V2Skill, V2Step, V2StepStatus } from './ai_answer'

export const AI_V2_BACKGROUND_TEXT = '已转后台，算完用 OA 提醒推给你'
export const AI_V2_GAP_TEXT = '要用的数据系统里还没有，已经记下，会统一整理后通过 OA 回复您。'

export const V2_STEP_TEXT: Readonly<Record<V2StepStatus, string>> = Object.freeze({
  pending: '待做',
  running: '进行中',
  done: '完成',
  error: '没成功',
})

/** Lists the skills that have a Chinese title. Others have only technical names. */
export function skillLine(skills: readonly V2Skill[]): string | null {
  const titles = skills.map(({ title }) => title).filter((title) => /[\u4e00-\u9fff]/.test(title))
  return titles.length > 0 ? `按『${titles.join('、')}』分析` : null
}

export function stepDetailText({ ms, detail }: Pick<V2Step, 'ms' | 'detail'>): string {
  const time = ms > 0 ? `用了 ${ms} 毫秒` : '不到 1 秒'
  return detail ? `${detail}（${time}）` : `这一步${time}`
}

/** Rounds a plain number to two decimals; any other text stays unchanged. */
export function blockCellText(text: string): string {
  const trimmed = text.trim()
  if (!/^-?\d+(\.\d+)?$/.test(trimmed)) return text
  const number = Number(trimmed)
  return Number.isInteger(number) ? trimmed : String(Math.round(number * 100) / 100 || 0)
}
