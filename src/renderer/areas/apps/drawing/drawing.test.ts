import { expect, test } from 'vitest'
import type { ApiResult } from '../../../../shared/records'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { createTestDeps } from '../../../base/model_kit/testing'
import { parseDrawList, resultText, submittedText } from './draw_jobs'
import { createDrawing, createDrawJob } from './drawing_model'

const JOB = { job_id: 'd1', product_name: '保温杯 主图', status: 'done', task_id: 7 }

test('a picture job needs an id and a product name, and may lack all other fields', () => {
  const items = [
    { ...JOB, submitted_at: '2025-03-01T00:30:00Z', created_at: '2025-02-01T00:30:00Z' },
    { ...JOB, status: 'cancelled', created_at: '2025-03-01T00:30:00Z' },
    { job_id: 'd3', product_name: '保温杯' },
    { ...JOB, job_id: 4 },
    { ...JOB, product_name: '' },
  ]
  const jobs = parseDrawList({ state: 'ok', items, reason: '不用管' })
  expect(jobs?.reason).toBeNull()
  expect(jobs?.items?.map((job) => [submittedText(job), resultText(job)])).toEqual([
    ['2025-03-01 08:30', '已出图'],
    ['2025-03-01 08:30', '处理中'],
    ['暂时没有', '状态缺数'],
  ])
})

test.each<[string, ApiResult, object]>([
  ['refused', errorResponse(403), { kind: 'failed', text: '没有权限查看' }],
  [
    'malformed',
    okResponse({ state: 'ok' }),
    { kind: 'failed', text: '出图记录暂时取不到，请刷新重试' },
  ],
  [
    'not available',
    okResponse({ state: 'missing', items: [JOB] }),
    { kind: 'ready', data: { items: null, reason: '出图任务暂时取不到，请稍后再试' } },
  ],
])('a list of picture jobs that is %s shows the reason', async (_, response, state) => {
  const requests = { jobs: () => Promise.resolve(response) }
  const { jobs } = createDrawing({ ...createTestDeps().deps, requests })
  await jobs.load()
  expect(jobs.state).toMatchObject(state)
})

test('a picture job is shown at once, and the title or error of its task is added later', async () => {
  let prepare: (response: ApiResult) => void = () => undefined
  const create = () =>
    createDrawJob('d1', {
      job: () =>
        Promise.resolve(okResponse({ job: JOB, works: [{ url: 'a' }, {}], missing: ['尺寸'] })),
      prepare: () => new Promise((resolve) => (prepare = resolve)),
    })
  const opened = create()
  const loading = opened.load()
  await expect.poll(() => opened.state.data).not.toBeNull()
  expect(opened.state.data).toMatchObject({ works: ['a'], missing: '尺寸', task: null })
  prepare(okResponse({ task: { title: '换主图' }, missing: ['商品图'], reason: '稍后再看' }))
  await loading
  expect(opened.state.data).toMatchObject({ missing: '尺寸、商品图；稍后再看', task: '换主图' })

  const other = create()
  const again = other.load()
  await expect.poll(() => other.state.data).not.toBeNull()
  prepare(errorResponse(404))
  await again
  expect(other.state.data?.missing).toBe('尺寸；任务准备信息：这项功能还没开通')
})
