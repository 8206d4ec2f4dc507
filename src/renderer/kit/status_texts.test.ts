import { expect, test } from 'vitest'
import { tdStatusLabel, tdStatusTone } from './status_texts'

test.each([
  ['done', '已完成'],
  [undefined, '缺数'],
  ['  ', '缺数'],
  ['later', 'later'],
  ['constructor', 'constructor'],
])('status %j is shown as %s', (status, label) => expect(tdStatusLabel(status)).toBe(label))

test.each([
  ['必办', 'danger'],
  ['本周', 'warning'],
  ['知会', 'default'],
  ['已逾期', 'danger'],
  ['未读', 'warning'],
  ['已读', 'default'],
  ['已读取', 'success'],
  ['处理中', 'primary'],
  ['未通过', 'danger'],
  ['不完整', 'warning'],
  ['未启用', 'default'],
  ['待回查', 'primary'],
  ['blocked', 'danger'],
  ['', 'default'],
  ['constructor', 'default'],
])('the label or status %j has the tone %s', (label, tone) =>
  expect(tdStatusTone(label)).toBe(tone),
)
