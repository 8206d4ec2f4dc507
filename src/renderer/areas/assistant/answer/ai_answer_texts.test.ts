/*
 * Checks the small readers and formatters behind an answer: table cells, skills, step details,
 * questions and the running state.
 */
import { expect, test } from 'vitest'
import { askUserOf, isAnswerRunning, newV2Answer, skillOf } from './ai_answer'
import { blockCellText, skillLine, stepDetailText } from './ai_answer_texts'

// Negative halves round up: -12.345 becomes -1234.5, then -1234, then -12.34. A negative zero is
// shown as 0. The last case exceeds the exact integer range, so its text must be kept.
test.each([
  ['12', '12'],
  [' 7 ', '7'],
  ['12.345', '12.35'],
  ['2.50', '2.5'],
  ['-12.345', '-12.34'],
  ['-0.004', '0'],
  ['1,234.5', '1,234.5'],
  [' — ', ' — '],
  ['90071992547409931', '90071992547409931'],
])('a table cell "%s" is shown as "%s"', (cell, text) => {
  expect(blockCellText(cell)).toBe(text)
})

// Without a title, `sql` becomes its own title, which `skillLine` drops because it has no Chinese
// character.
test('skills are listed by their Chinese titles, and steps with their duration', () => {
  const skills = [{ name: 'sql' }, { name: 'cust', title: '客户分层' }, { title: '没有名' }]
  const read = skills.map(skillOf)
  expect(read[2]).toBeNull()
  expect(skillLine(read.filter((skill) => skill !== null))).toBe('按『客户分层』分析')
  expect(skillLine([])).toBeNull()
  expect(stepDetailText({ ms: 0, detail: null })).toBe('这一步不到 1 秒')
  expect(stepDetailText({ ms: 80, detail: '查订单' })).toBe('查订单（用了 80 毫秒）')
})

// Blank and non-text options are dropped before the cut to four. Only a literal `false` forbids
// free text, so 0 allows it.
test('a question from the assistant has at most four options, and is ignored if it is blank', () => {
  const options = ['一', ' ', '二', 3, '三', '四', '五']
  expect(askUserOf({ question: '哪家店？', options, allow_free_text: 0 })).toEqual({
    question: '哪家店？',
    options: ['一', '二', '三', '四'],
    allowFreeText: true,
  })
  expect(askUserOf({ question: ' ' })).toBeNull()
})

test('an answer that continues in the background does not count as running', () => {
  const answer = newV2Answer(0)
  const background = { steps: [], etaMinutes: 2, text: '' }
  expect(isAnswerRunning(answer, true)).toBe(true)
  expect(isAnswerRunning(answer, false)).toBe(false)
  expect(isAnswerRunning({ ...answer, background }, true)).toBe(false)
})
