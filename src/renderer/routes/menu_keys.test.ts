import { expect, test } from 'vitest'
import { assignFlowEnabledOf, filterTdColumns, visibleMenuKeysOf } from './menu_keys'

const COLUMNS = ['workbench', 'tasks', 'messages', 'fenxi', 'selection', 'draw', 'manage'].map(
  (id) => ({ id }),
)

test.each([
  [null, ['workbench', 'tasks', 'messages', 'fenxi', 'selection', 'draw', 'manage']],
  [[], ['workbench', 'tasks']],
  [['fenxi'], ['workbench', 'tasks', 'fenxi', 'selection']],
  [['oplog'], ['workbench', 'tasks', 'manage']],
])('the keys %j open %j', (keys, ids) => {
  expect(filterTdColumns(COLUMNS, keys).map(({ id }) => id)).toEqual(ids)
})

test('an odd answer holds nothing back', () => {
  expect(visibleMenuKeysOf({ items: [{ key: 'ai' }, { key: 3 }, null, 'plan'] })).toEqual(['ai'])
  expect([visibleMenuKeysOf([]), visibleMenuKeysOf({ items: {} })]).toEqual([null, null])
  expect([null, {}, { assign_flow_enabled: 0 }].map(assignFlowEnabledOf)).toEqual([
    true,
    true,
    true,
  ])
  expect(assignFlowEnabledOf({ assign_flow_enabled: false })).toBe(false)
})
