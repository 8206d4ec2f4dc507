import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { AppInfo, Me } from '../../../shared/records'
import { okResponse, errorResponse } from '../../../shared/testing'
import { store } from '../../base/store'
import type { ScreenName } from '../catalog'
import { orderStatus } from '../order_status'
import { goTo, tdRoute } from '../routing'
import { drawingLaunch } from './drawing_launch'
import { isJumpColumn, jumpKeyOfColumn, tdJump } from './jumps'

let opened: string[] = []
beforeEach(() => {
  opened = []
  vi.stubGlobal('mv', {
    openLink(url: string) {
      opened.push(url)
      return Promise.resolve({ kind: 'browser', url })
    },
  })
})
afterEach(() => {
  vi.unstubAllGlobals()
})

const signIn = (role: string, more: Partial<Me> = {}) => {
  const me = { person_no: 'A1', company_id: 'SH01', roles: [{ role }], ...more }
  store.auth = { loggedIn: true, me, loginBusy: false }
}
const setHosts = (...linkHosts: string[]) => {
  store.info = { linkHosts, orderUpload: { keys: [], problem: null } } as unknown as AppInfo
}

const SITES = ['fenxi.example', 'dingdan.example', 'ai.example']
const VIEWING = { viewing_as: true, view_role: 'branch_boss', view_company_id: 'SH03' }

test.each<[string, string, Partial<Me>, string]>([
  ['report', 'operator', {}, 'https://dingdan.example?company=SH01'],
  ['report', 'hq', VIEWING, 'https://dingdan.example?company=SH03'],
  ['ribao', 'boss', {}, 'https://fenxi.example/ribao/'],
  [
    'ribao',
    'hq',
    VIEWING,
    'https://fenxi.example/sso/start?next=%2Fribao%2F&view_role=branch_boss&view_company=SH03',
  ],
  ['selection', 'operator', {}, 'https://ai.example/api/sso/start'],
])('menu entry %s, role %s, view %j: opens %s', async (column, role, more, url) => {
  signIn(role, more)
  setHosts(...SITES)
  expect(await tdJump(jumpKeyOfColumn(column))).toBe(true)
  expect(opened).toEqual([url])
})

test("administrators get the client's own product selection screen, and a site without a known host isn't opened", async () => {
  signIn('platform_admin')
  setHosts()
  expect(isJumpColumn('selection')).toBe(false)
  expect(await tdJump('selection')).toBe(false)
  expect(await tdJump('constructor')).toBe(false)
  expect(await tdJump('ribao')).toBe(true)
  expect(opened).toEqual([])
  expect(['tasks', 'report', 'ribao'].map(isJumpColumn)).toEqual([false, true, true])
})

test.each<[string, ScreenName | null, string, boolean]>([
  ['opens its screen and the installation dialog', null, 'draw', true],
  ['opens nothing if the user has left the screen', 'plans/schedule', 'plans', false],
])('智能绘图 without the drawing application installed %s', async (_, elsewhere, end, isOpen) => {
  let resolveLaunch: (launch: object) => void = () => undefined
  const pixoraLaunch = () => new Promise((resolve) => (resolveLaunch = resolve))
  vi.stubGlobal('mv', { pixoraLaunch })
  vi.stubGlobal('location', { hash: '' })
  goTo('tasks/my_lists')
  const jumping = tdJump('draw')
  if (elsewhere) goTo(elsewhere)
  resolveLaunch({ status: 'not_installed' })
  expect(await jumping).toBe(true)
  expect(tdRoute.column).toBe(end)
  expect(drawingLaunch.isOpen()).toBe(isOpen)
  drawingLaunch.reset()
})

test('order upload opens in the client for people who may use it, and on the order site for everybody else', async () => {
  signIn('operator')
  setHosts(...SITES)
  const opensInClient = async (
    menus: string[] | null,
    response = okResponse({ allowed: true, reason: null }),
  ) => {
    store.visibility = menus && { menus, canDraw: false }
    vi.stubGlobal('mv', { api: async () => response })
    await orderStatus.load()
    return !isJumpColumn('report')
  }
  expect(await opensInClient(['order_upload'])).toBe(true)
  expect(await opensInClient(['order_upload'], errorResponse(0))).toBe(true)
  expect(await opensInClient(['order_upload'], okResponse({ allowed: false }))).toBe(false)
  expect(await opensInClient(['tasks'])).toBe(false)
  expect(await opensInClient(null)).toBe(false)
  expect(await opensInClient(['order_upload'], okResponse({ allowed: 'true' }))).toBe(false)
})
