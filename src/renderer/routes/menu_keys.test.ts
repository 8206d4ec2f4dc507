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
])('the menu keys %j allow the menu columns %j', (keys, ids) => {
  expect(filterTdColumns(COLUMNS, keys).map(({ id }) => id)).toEqual(ids)
})

test('malformed menu keys are skipped, and tasks can be assigned unless the response says false', () => {
  expect(visibleMenuKeysOf({ items: [{ key: 'ai' }, { key: 3 }, null, 'plan'] })).toEqual(['ai'])
  expect([[], { items: {} }, { items: ['plan'] }].map(visibleMenuKeysOf)).toEqual([
    null,
    null,
    null,
  ])
  const flows = [null, {}, { assign_flow_enabled: 0 }, { assign_flow_enabled: false }]
  expect(flows.map(assignFlowEnabledOf)).toEqual([null, true, true, false])
})
