import { expect, test } from 'vitest'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { createColleagues } from './colleagues'

test.each([
  [
    okResponse({
      items: [
        { id: 1, name: '程小溪', company_name: '橙溪' },
        { id: 2, name: '周明' },
        { id: '3' },
      ],
    }),
    ['程小溪 · 橙溪', '周明'],
  ],
  [okResponse({ items: [] }), '没有可指派的人员；没有负责人账号的公司由总部分配'],
  [errorResponse(403, '不行'), '没有权限查看'],
])(
  'the colleague select lists the people, or shows why there are none: $1',
  async (response, expected) => {
    const { load, state } = createColleagues({ assignees: async () => response })
    await load()
    expect(state.data?.map(({ label }) => label) ?? state.text).toEqual(expected)
  },
)
