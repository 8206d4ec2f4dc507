/** Formats evidence as lines of text. The service sends texts, numbers, lists or nested records. */
import { fmtNum } from '../../../../core/tools/numbers'
import { isObj, num, lookup } from '../../../../core/tools/readers'

/**
 * Different keys may share a label, such as `metric` and `metric_key`, so a label can't be turned
 * back into its key.
 */
const LABELS: Readonly<Record<string, string>> = {
  text: '内容',
  title: '标题',
  label: '项目',
  metric: '指标',
  metric_key: '指标',
  value: '当前值',
  unit: '单位',
  baseline: '基准',
  before_value: '原值',
  after_value: '现值',
  source: '来源',
  as_of: '数据日期',
  materials: '执行材料',
  content: '内容',
  evidence: '依据',
  priority: '优先级',
  expected: '预期变化',
  risk: '风险提醒',
  verify: '回查要求',
  day: '天数',
  steps: '办理步骤',
  action: '建议动作',
  note: '说明',
  reason: '原因',
  description: '说明',
  scripts: '沟通话术',
  alternatives: '替代款',
  titles: '可用标题',
  links: '相关链接',
  url: '链接',
  confidence: '置信程度',
  owner: '负责人',
}

/**
 * An unlisted key is shown as it came, so new fields of the service stay visible.
 */
export const evidenceLabel = (key: string): string => lookup(LABELS, key) ?? key

const MISSING = '缺数'
const MAX_LEVELS = 6

/**
 * Lists and records call this again with `level + 1`. Simple values return before the level is
 * checked, so only a list or record that lies too deep is replaced by the message.
 */
export function evidenceText(value: unknown, level = 0): string {
  if (value === null || value === undefined) return MISSING
  if (typeof value === 'string') return value
  if (typeof value === 'boolean') return value ? '是' : '否'
  if (typeof value === 'number') return num(value) === null ? MISSING : fmtNum(value)
  if (level > MAX_LEVELS) return '内容层级过多，请查看原始证据'
  // A list adds a level but no label, so in `{ metric: [1234.5, false] }` only the first line
  // starts with 指标.
  if (Array.isArray(value)) return value.map((each) => evidenceText(each, level + 1)).join('\n')
  if (!isObj(value)) return MISSING
  return Object.entries(value)
    .map(([key, part]) => `${evidenceLabel(key)}：${evidenceText(part, level + 1)}`)
    .join('\n')
}
