/*
 * Tests the people model, which merges people, companies and upload grants into rows. `openPeople`
 * answers the three lists with the given data or error status and waits for the first refresh. The
 * tests then check the merged rows, the export, the drawer and the reports of lists that failed.
 */
import { expect, test } from 'vitest'
import { createTestDeps } from '../../../base/model_kit/testing'
import { grantWire, manageResponses, personWire } from '../records/testing'
import { createPeople } from './people_model'
import { grantLabel } from './people_rows'

/**
 * Covers the three sources of a company name: given with the person, looked up by id, and missing.
 * The third person is also locked and incomplete.
 */
const PEOPLE = [
  personWire({ id: 1, name: '程小溪', company_name: '橙溪', roles: [{ role: 'operator' }] }),
  personWire({
    id: 2,
    name: '顾明岩',
    company_id: 'SH03',
    company_name: null,
    roles: [{ role: 'boss' }],
  }),
  personWire({
    id: 3,
    name: '范一帆',
    status: 'locked',
    pending: true,
    company_id: null,
    email: null,
  }),
]

async function openPeople(responses: Parameters<typeof manageResponses>[0], company = '') {
  const { deps, view, saved } = createTestDeps()
  view.company = company
  const model = createPeople({ ...deps, manage: manageResponses(responses) })
  await model.refresh()
  return { model, saved, view }
}

test('people are listed with company and upload grant, and the export has only the filtered people', async () => {
  const { model, saved } = await openPeople({
    people: PEOPLE,
    companies: [{ id: 'SH03', name: '素岩 · 素岩' }],
    grants: [grantWire({ person_id: 1, granted: true, granted_at: '2026-01-02T20:00:00Z' })],
  })
  expect(
    model.rows.map(({ company, roles, state, lacks, grant }) => [
      company,
      roles,
      state,
      lacks,
      grant,
    ]),
  ).toEqual([
    ['橙溪', '运营', '启用', null, '已授权 · 授权人暂未提供 · 2026-01-02'],
    ['素岩', '分公司老板', '启用', null, '未授权'],
    [null, '未分配角色', '停用', '公司、邮箱', '未授权'],
  ])
  // The two words are found in different fields, the name and the number, and the spaces around
  // them don't matter.
  model.state.filters = { role: '', status: '', keyword: ' 范一帆 N3 ' }
  model.exportRows(model.shown)
  // Skips the first two items recorded for a file, which leaves its rows.
  expect(saved.map((file) => file.slice(2))).toEqual([
    [['N3', '范一帆', null, '未分配角色', '停用', '暂未提供', '待补全：公司、邮箱', '未授权']],
  ])
})

test("a person's drawer stays closed after switching to another company and back", async () => {
  const { model, view } = await openPeople({ people: PEOPLE })
  model.state.openId = 1
  // This change alone has to clear the open id. Person 1 is listed again after switching back, so
  // a kept id would open the drawer.
  view.company = 'SH03'
  await model.refresh()
  view.company = ''
  await model.refresh()
  expect(model.opened).toBeNull()
})

test('companies and grants that fail to load are reported, and people are still shown', async () => {
  // A number stands for a failed request with that status. One malformed grant makes the whole
  // list of grants fail.
  const { model } = await openPeople({
    people: PEOPLE,
    companies: 503,
    grants: [{ granted: 'yes' }],
  })
  expect(model.problems).toBe(
    '公司名单：数据服务报错，请稍后刷新；订单上传授权：数据服务暂时不可用，收到的数据不完整，请稍后刷新',
  )
  // Rows show the failure in place of a grant, because '未授权' would be a false statement.
  // `grantLabel` leaves such a text unshortened.
  expect(model.rows.map(({ grant }) => grantLabel(grant))).toContain(
    '数据服务暂时不可用，收到的数据不完整，请稍后刷新',
  )
  expect((await openPeople({ people: PEOPLE }, 'SH03')).model.rows).toHaveLength(1)
})
