/*
 * Checks how raw settings become readable text and who may load them. The first test calls the
 * parsers directly, and the second drives the model with a counted request and a user who changes
 * halfway.
 */
import { expect, test } from 'vitest'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import { dataResponse } from '../records/testing'
import { configOf, labelOf, summaryOf, valueOf } from './config_items'
import { createConfig } from './config_model'

test('settings and their values are shown with everyday names', () => {
  const values = [true, '开', '停用', 1234.5, null, ' ', ' 关闭', []]
  expect(values.map(valueOf)).toEqual([
    '已开启',
    '已开启',
    '已关闭',
    '1,234.5',
    '缺数',
    '缺数',
    ' 关闭',
    '缺数',
  ])
  // '写入口' is removed completely by the rewording, so it ends up with the same general name as an
  // empty or missing label.
  const labels = ['分析系统催办写入口', '订单写入口', '写入口', '', null]
  expect(labels.map(labelOf)).toEqual(['分析系统催办', '订单', '配置项', '配置项', '配置项'])
  expect(summaryOf('服务启动，以下配置与上次不同：提醒由开启改为关闭')).toBe(
    '配置有变化：提醒从已开启改为已关闭',
  )
  expect(summaryOf(' ')).toBe('配置有变化')
  expect(configOf({ items: [] })).toBeNull()
})

test('head office can load the settings, a boss cannot, and the export ignores the search', async () => {
  const { deps, world, saved } = createTestDeps(personOf('branch_boss'))
  let requestCount = 0
  const model = createConfig({
    ...deps,
    ask() {
      requestCount += 1
      return Promise.resolve(
        dataResponse({ items: [{ label: '提醒', value: true }, {}], history: [] }),
      )
    },
  })
  await model.config.load()
  expect(requestCount).toBe(0)
  // The person is still head office while viewing as a boss, and that is enough to load.
  world.me = personOf('hq', { viewing_as: true, view_role: 'branch_boss' })
  await model.config.load()
  // The search text spans the end of the label '提醒' and the start of the value '已开启', which are
  // matched as one joined string.
  model.state.keyword = '醒已'
  expect(model.shown).toHaveLength(1)
  model.exportItems()
  // Both items are exported, although the search matches just one.
  expect(saved[0]?.slice(2)).toEqual([
    ['提醒', '已开启', null, '—'],
    ['配置项', '缺数', null, '—'],
  ])
})
