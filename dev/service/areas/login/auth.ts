import { str } from '../../../../src/core/tools/readers'
import type { Rec } from '../../../../src/core/tools/readers'
import type { Call, OpenCall, Session } from '../../calls'
import { COMPANIES, companyName } from '../../data/companies'
import { ROLE_NAMES } from '../../data/people'
import type { Role } from '../../data/people'
import { personOf } from '../../data/staff'
import type { Logins } from '../../logins'
import { Refusal, Reply } from '../../router'
import type { Routes } from '../../router'
import { DAY, HOUR, stamp } from '../../time'
import { loginPage, notePage } from './login_page'

const HTML = { 'Content-Type': 'text/html; charset=utf-8', 'Cache-Control': 'no-store' }
const LOOPBACK = /^http:\/\/127\.0\.0\.1:\d{1,5}\/cb$/
const CHALLENGE = /^[\w-]{43}$/

/** The client's login request, or null if it is invalid. */
function loginRequest(read: (name: string) => string | null) {
  const redirect = read('desktop_redirect')
  const state = read('desktop_state')
  const challenge = read('desktop_challenge')
  if (!redirect || !LOOPBACK.test(redirect) || !state) return null
  if (!challenge || !CHALLENGE.test(challenge)) return null
  return { redirect, state, challenge }
}

const fields = ({ redirect, state, challenge }: NonNullable<ReturnType<typeof loginRequest>>) => ({
  desktop_redirect: redirect,
  desktop_state: state,
  desktop_challenge: challenge,
})

const noRequest = () =>
  new Reply(
    400,
    notePage('登录没有开始', '这个地址要由 OA 客户端打开。请回到 OA，点一次「登录」。'),
    HTML,
  )

/** The login page, and the exchange of its code for a token. Neither needs a login. */
export const createLoginRoutes = (logins: Logins): Routes<OpenCall> => ({
  'GET /sso/login': ({ query }) => {
    const request = loginRequest((name) => query.get(name))
    return request ? new Reply(200, loginPage(fields(request)), HTML) : noRequest()
  },

  'POST /sso/login': ({ body }) => {
    const request = loginRequest((name) => str(body[name]))
    const person = personOf(body.person)
    if (!request || !person) return noRequest()
    const target = new URL(request.redirect)
    target.searchParams.set('state', request.state)
    target.searchParams.set('code', logins.issue(person, request.challenge))
    return new Reply(303, null, { Location: target.href })
  },

  'POST /api/auth/token': ({ body, client }) => {
    const session = logins.exchange(body.code, body.code_verifier, `Windows 电脑 · OA ${client}`)
    if (!session) throw new Refusal(400, '登录码无效或已经用过，请重新登录')
    return tokenOf(session)
  },
})

export const tokenOf = ({ token, expiresAt }: Session) => ({
  token_type: 'Bearer',
  access_token: token,
  expires_at: stamp(expiresAt),
})

const BRAND = '岚禾百货'
const WHOLE_GROUP: readonly (Role | null)[] = ['hq', 'platform_admin']

function meOf({ person, viewAs }: Session) {
  const { role, company } = viewAs ?? person
  return {
    person_no: person.personNo,
    name: person.name,
    company_id: company,
    company_name: WHOLE_GROUP.includes(role) ? BRAND : companyName(company),
    roles: person.role ? [{ role: person.role }] : [],
    read_only: viewAs !== null,
    can_view_as: person.role === 'platform_admin',
    viewing_as: viewAs !== null,
    view_role: viewAs?.role ?? null,
    view_company_id: viewAs?.company ?? null,
  }
}

const EVERYBODY = ['home', 'fenxi', 'ribao', 'inbox', 'tasks', 'plan', 'feedback', 'suggest']
const ACCOUNT = ['xuanpin', 'passport', 'settings']
const AI = ['ai', 'draw', 'order_upload']
const MANAGE = ['admin', 'people', 'hub_admin', 'oplog']

const MENUS: Readonly<Record<Role, readonly string[]>> = {
  hq: [...EVERYBODY, 'team', ...AI, ...MANAGE, ...ACCOUNT],
  branch_boss: [...EVERYBODY, 'team', ...AI, ...MANAGE, ...ACCOUNT],
  operator: [...EVERYBODY, ...AI, ...ACCOUNT],
  service: [...EVERYBODY, ...AI, ...ACCOUNT],
  platform_admin: [...EVERYBODY, 'team', ...MANAGE, ...ACCOUNT],
}

const menusOf = (role: Role | null) => (role ? MENUS[role] : [])

/**
 * Roles that an administrator can view the client as. The keys are the codes in the requests, which
 * can differ from the codes of people's own roles.
 */
const VIEWS: Readonly<Record<string, Role>> = {
  hq: 'hq',
  boss: 'branch_boss',
  operator: 'operator',
}

const viewChoices = COMPANIES.map(({ id, name }) => ({
  company_id: id,
  company_name: name,
  roles: Object.entries(VIEWS)
    .filter(([code]) => code !== 'hq' || id === 'HQ')
    .map(([code, role]) => ({ role: code, role_name: ROLE_NAMES[role] })),
}))

function viewOf(body: Rec) {
  const choice = viewChoices.find(({ company_id }) => company_id === body.company_id)
  const chosen = choice?.roles.find(({ role }) => role === body.role)
  const role = VIEWS[chosen?.role ?? '']
  if (!choice || !role) throw new Refusal(422, '没有这个视角')
  return { role, company: choice.company_id }
}

/** Made-up earlier logins, which everybody has in their list of devices. */
const formerLogins = (now: number) => [
  {
    id: 3907,
    kind_label: 'OA 客户端',
    device_label: '办公室台式机 · OA 1.0.0',
    created_at: stamp(now - 9 * DAY - 2 * HOUR),
    expires_at: stamp(now + 21 * DAY - 2 * HOUR),
    active: true,
    current: false,
  },
  {
    id: 3522,
    kind_label: '网页',
    device_label: '手机浏览器',
    created_at: stamp(now - 16 * DAY),
    expires_at: stamp(now + 14 * DAY),
    active: false,
    current: false,
  },
  {
    id: 2871,
    kind_label: 'OA 客户端',
    device_label: '仓库 "2 号" 电脑',
    created_at: stamp(now - 47 * DAY),
    expires_at: stamp(now - 17 * DAY),
    active: true,
    current: false,
  },
]

/** Routes for a person's role, menus and devices, and for viewing the client as somebody else. */
export const createAuthRoutes = (logins: Logins, now: () => number): Routes<Call> => ({
  'GET /api/auth/me': ({ session }) => meOf(session),

  'GET /api/auth/visibility': ({ viewer: { role } }) => ({
    menus: menusOf(role),
    can_draw: menusOf(role).includes('draw'),
    ai_context: menusOf(role).includes('ai'),
    ai_task_link: menusOf(role).includes('ai'),
  }),

  'GET /api/client/entries': ({ viewer }) => ({
    items: menusOf(viewer.role).map((key) => ({ key })),
  }),

  'POST /api/auth/logout': ({ session }) => {
    logins.end(session)
    return { ok: true }
  },

  'GET /api/auth/view-as/options': ({ session }) => ({
    items: session.person.role === 'platform_admin' ? viewChoices : [],
  }),

  'POST /api/auth/view-as': ({ session, body }) => {
    if (session.person.role !== 'platform_admin') throw new Refusal(403, '只有平台管理员能切换视角')
    session.viewAs = viewOf(body)
    return { ok: true }
  },

  'POST /api/auth/view-as/stop': ({ session }) => {
    session.viewAs = null
    return { ok: true }
  },

  'GET /api/auth/sessions': ({ session }) => ({
    items: [
      ...logins.of(session.person).map((each) => ({
        id: each.id,
        kind_label: 'OA 客户端',
        device_label: each.device,
        created_at: stamp(each.createdAt),
        expires_at: stamp(each.expiresAt),
        active: true,
        current: each === session,
      })),
      ...formerLogins(now()),
    ],
    note: '手机浏览器的登录 7 天没用会自动退出。',
  }),
})
