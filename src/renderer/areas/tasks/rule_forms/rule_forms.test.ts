import { expect, test } from 'vitest'
import {
  emptyValues,
  fieldsFor,
  formBody,
  missingLabels,
  requiredKeys,
  ruleChoice,
  ruleFormsOf,
  ruleOfRow,
} from './rule_forms'

const field = (key: string, more: object = {}) => ({ key, label: key, type: 'text', ...more })
const forms =
  ruleFormsOf({
    goods: {
      title: '滞销处理',
      fields: [
        field('怎么处理', { type: 'single', required: true }),
        field('哪天', { type: 'date', required_when: { key: '怎么处理', value: 'clear' } }),
        field('通知仓库', { type: 'bool', required: true }),
        field('渠道', { type: 'multi', required: true }),
      ],
    },
    switched: {
      fields: [
        field('降价', { type: 'bool' }),
        field('为什么不降', { required_when: { key: '降价', value: false } }),
      ],
    },
    broken: { title: '坏的', fields: {} },
    bare: { title: '没有栏目', fields: [] },
  }) ?? {}

test('required fields without a value are reported, including those that another value makes required', () => {
  const fields = fieldsFor(forms, 'goods')
  const empty = emptyValues(fields)
  expect(missingLabels(fields, empty)).toEqual(['怎么处理', '渠道'])
  const values = { ...empty, 怎么处理: 'clear', 渠道: ['a'], 别的: 1 }
  expect(missingLabels(fields, values)).toEqual(['哪天'])
  expect(formBody(fields, values)).toEqual({
    怎么处理: 'clear',
    哪天: '',
    通知仓库: false,
    渠道: ['a'],
  })
})

test('an untouched switch counts as off when another field depends on it', () => {
  const fields = fieldsFor(forms, 'switched')
  expect([{}, { 降价: true }].map((values) => [...requiredKeys(fields, values)])).toEqual([
    ['为什么不降'],
    [],
  ])
})

test.each([
  [['goods', 'goods'], 'form'],
  [['goods', 'other'], 'conflict'],
  [['goods', ''], 'conflict'],
  [['broken', 'bare', 'constructor'], 'none'],
  [[], 'none'],
])('for rows with the rules %j, ruleChoice returns "%s"', (rules, kind) => {
  expect(ruleChoice(forms, rules).kind).toBe(kind)
})

test('a row without a rule id takes it from the column 规则, and a malformed response with rule forms is rejected', () => {
  expect(
    [{ 规则: 'goods' }, {}].map((columns) => ({ ruleId: '', columns })).map(ruleOfRow),
  ).toEqual(['goods', ''])
  expect([ruleFormsOf(null), ruleFormsOf([])]).toEqual([null, null])
})
