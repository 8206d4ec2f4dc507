import { expect, test } from 'vitest'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { createColleagues } from './colleagues'

test.each([
  [
    'a response with two people',
    okResponse({
      items: [
        { id: 1, name: '程小溪', company_name: '橙溪' },
        { id: 2, name: '周明' },
        { id: '3' },
      ],
    }),
    ['程小溪 · 橙溪', '周明'],
  ],
  [
    'an empty response',
    okResponse({ items: [] }),
    '没有可指派的人员；没有负责人账号的公司由总部分配',
  ],
  ['a refused request', errorResponse(403, '不行'), '没有权限查看'],
])('after %s, the colleague select shows $2', async (_, response, expected) => {
  const { load, state } = createColleagues({ assignees: async () => response })
  await load()
  expect(state.data?.map(({ label }) => label) ?? state.text).toEqual(expected)
})
