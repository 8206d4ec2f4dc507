/*
 * Runs the owners model and the helpers of `shop_owners` against faked services. `open` builds a
 * model whose services log their calls in `sent` and answer with fixtures, unless a test has put
 * another response under the call's name. Tests of the model call `load` first, because rows,
 * counts and the edit form are built from the loaded state. They then act on the model or its form
 * and compare the state with the last entry in `sent`.
 */
import { expect, test } from 'vitest'
import type { ApiResult } from '../../../../shared/records'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import type { DubanApi } from '../shared/duban_api'
import { createOwners } from './owners_model'
import { ownerText, primaryAmong, primaryText, shopOwnerViewOf } from './shop_owners'
import type { ShopOwnersApi, ShopOwnersUpdate } from './shop_owners_api'

/**
 * Builds a shop as the service sends it. The person 'x' is deactivated, so `shop('a', 'p1', 'p1',
 * 'x')` has p1 as main owner and x as an owner who is no longer valid.
 */
const shop = (code: string, primary: string | null, ...owners: string[]) => ({
  shop_code: code,
  shop_name: `店 ${code}`,
  in_list: true,
  primary,
  owners: owners.map((person) => ({
    person_no: person,
    name: `人 ${person}`,
    valid: person !== 'x',
  })),
})
/**
 * The empty object has no shop code, so reading drops it and two rows remain. Shop b has neither
 * owners nor a main owner.
 */
const VIEW = {
  shops_ok: true,
  shops: [shop('a', 'p1', 'p1', 'x'), shop('b', null), {}],
  people: [],
}

const task = (id: number, shop_code: string, more: object = {}) => ({
  id,
  title: `任务 ${id}`,
  detail: '',
  actions: [],
  shop_code,
  status: 'open',
  owner: { id: 1, name: '许青' },
  ...more,
})
/**
 * The three tasks match `total`, which `worst` requires before it names a shop. Task 2 has no
 * owner, so shop b counts 0 open tasks despite having one.
 */
const PAGES = [
  {
    items: [task(1, 'a', { overdue: true }), task(2, 'b', { owner: null })],
    total: 3,
    next_cursor: 'n',
  },
  { items: [task(3, 'a')], total: 3 },
]

function open(role = 'branch_boss', responses: Partial<Record<string, ApiResult>> = {}) {
  const { deps, recorded, view } = createTestDeps(personOf(role))
  const sent: unknown[][] = []
  const ask =
    (name: string, otherwise: unknown) =>
    (...args: unknown[]) => {
      // Task list requests bypass `ask`, so `sent` holds just the calls to the owner and nudge
      // services.
      sent.push([name, ...args])
      // The response is looked up at call time, so a test can keep its `responses` object and
      // change an answer after loading.
      return Promise.resolve(responses[name] ?? okResponse(otherwise))
    }
  const model = createOwners({
    ...deps,
    owners: {
      companies: ask('companies', [
        { id: 'HQ', name: '岚禾' },
        { id: 'SH03', name: '素岩' },
      ]),
      view: ask('view', VIEW),
      save: ask('save', {}),
      saveAndDispatch: ask('dispatch', { dispatch: { assigned: 4 } }),
    } as ShopOwnersApi,
    todos: {
      list: (params = {}) => Promise.resolve(okResponse(params.cursor ? PAGES[1] : PAGES[0])),
    },
    duban: { nudge: ask('nudge', { nudged: 2 }) } as unknown as DubanApi,
    changed: () => undefined,
  })
  const load = () =>
    Promise.all([model.companies, model.shops, model.tasks].map((each) => each.load()))
  return { model, sent, recorded, view, load }
}

test("the shop owners screen counts each shop's open and overdue tasks over all pages", async () => {
  const { model, load, sent } = open()
  await load()
  expect(model.rows.map(({ shopCode, counts }) => [shopCode, counts])).toEqual([
    ['a', { doing: 2, overdue: 1 }],
    ['b', { doing: 0, overdue: 0 }],
  ])
  // One shop has a main owner. The company HQ is left out, and a boss sees just their own company.
  expect([model.owned, model.worst?.shopCode, model.visible.map(({ id }) => id)]).toEqual([
    1,
    'a',
    ['SH03'],
  ])
  const [first] = model.rows
  if (first) await model.nudgeShop(first)
  expect(sent.at(-1)).toEqual(['nudge', [1, 3]])
})

test('a shop with several owners needs a main owner, and is saved even if the service can’t assign tasks', async () => {
  const { model, load, sent } = open('branch_boss', { dispatch: errorResponse(404) })
  await load()
  const [first] = model.rows
  if (first) model.edit(first, 'dispatch')
  const form = model.state.edit?.form
  if (!form) throw new Error('no form')
  // The form starts without the deactivated owner x, although the loaded shop still lists them.
  expect(form.fields.owners).toEqual(['p1'])
  Object.assign(form.fields, { owners: ['p1', 'p2'], primary: '' })
  await form.save()
  expect(form.state.problem).toContain('要指定一个主负责人')
  form.fields.primary = 'p2'
  await form.save()
  // The request with dispatch was answered with 404, so the last call is the plain save with the
  // same owners.
  expect(sent.at(-1)).toEqual([
    'save',
    'SH03',
    { items: [{ shop_code: 'a', person_nos: ['p1', 'p2'], primary: 'p2' }] },
  ])
  expect(model.state.notice).toBe('已保存负责人；自动派单暂时没开，已有的行没有自动改派。')
})

// `now` is the shop after the colleague's change, `choice` the user's owners, and `then` the
// merged owners and main owner. In the first case the user starts from p1 and adds p3 while the
// colleague adds p2 as main owner: the result is p1, p2 and p3, and p2 stays main because the user
// left p1 unchanged as main.
test.each([
  {
    change: 'added an owner',
    now: shop('a', 'p2', 'p1', 'p2'),
    choice: ['p1', 'p3'],
    then: ['p1,p2,p3', 'p2'],
  },
  {
    change: 'replaced the owner',
    now: shop('a', 'p2', 'p2'),
    choice: ['p1', 'p3'],
    then: ['p2,p3', 'p2'],
  },
  {
    change: 'added an owner, the user removed one',
    now: shop('a', 'p1', 'p1', 'p2'),
    choice: [],
    then: ['p2', 'p2'],
  },
  { change: 'removed all owners', now: null, choice: ['p1'], then: ['', null] },
])(
  "saving shop owners after a colleague's change shows a warning first, then merges both changes: $change",
  async (each) => {
    const responses: Partial<Record<string, ApiResult>> = {}
    const { model, load, sent } = open('branch_boss', responses)
    await load()
    const [first] = model.rows
    if (first) model.edit(first, 'save')
    const form = model.state.edit?.form ?? expect.fail()
    Object.assign(form.fields, { owners: each.choice, primary: each.choice[0] ?? '' })
    // This has to come after `edit`, so that the form still compares with the owners it was opened
    // with.
    responses.view = okResponse({ ...VIEW, shops: [each.now] })
    await form.save()
    // The first save reads the shops again, finds the difference and stops before writing.
    expect([form.state.open, sent.at(-1)?.[0]]).toEqual([true, 'view'])
    expect(form.state.problem).toContain('负责人刚有人改过')
    await form.save()
    const [name, , update] = sent.at(-1) ?? []
    const [item] = (update as ShopOwnersUpdate).items
    expect([name, item.person_nos.join(), item.primary]).toEqual(['save', ...each.then])
  },
)

test('the shop owners screen requests nothing for administrators, and no shops until head office chooses a company', async () => {
  const admin = open('platform_admin')
  await admin.load()
  // Roles other than head office and boss are refused inside the model, before a service is
  // called.
  expect([admin.model.isForbidden, admin.sent]).toEqual([true, []])
  const hq = open('hq')
  await hq.load()
  expect([hq.model.scope.company, hq.model.rows, hq.model.isForbidden]).toEqual(['', [], false])
  hq.model.state.picked = 'SH03'
  await hq.load()
  expect(hq.model.rows).toHaveLength(2)
  expect(hq.model.scope.identity).toContain('全集团 · 当前 素岩')

  const [first] = hq.model.rows
  if (first) hq.model.edit(first, 'save')
  hq.view.company = 'SH01'
  // The watcher that closes the form runs after the current tick, so the test has to poll.
  await expect.poll(() => hq.model.state.edit?.form.state.open).toBe(false)
  hq.view.company = ''
  // The earlier choice of SH03 doesn't come back, because the change to SH01 cleared it.
  expect(hq.model.scope.company).toBe('')
})

test('a shop’s owners are listed by name, deactivated people are marked, and a single owner is the main owner', () => {
  const [first, second] = shopOwnerViewOf(VIEW)?.shops ?? []
  if (!first || !second) throw new Error('no shops')
  expect([first, second].map((each) => [ownerText(each), primaryText(each)])).toEqual([
    ['人 p1、人 x（已停用）', '人 p1'],
    ['未分配', '未分配'],
  ])
  // 'c' isn't an owner and two owners leave the choice open, so the result is empty; a single
  // owner is taken even without a choice.
  expect([
    primaryAmong(['a', 'b'], 'c'),
    primaryAmong(['a'], ''),
    primaryAmong(['a', 'b'], 'b'),
  ]).toEqual(['', 'a', 'b'])
})
