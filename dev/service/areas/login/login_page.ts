import { companyName } from '../../data/companies'
import { PEOPLE, ROLE_NAMES } from '../../data/people'
import type { Person } from '../../data/people'

const STYLE = `
  :root { color-scheme: light; font: 15px/1.6 'Noto Sans CJK SC', 'PingFang SC', 'Microsoft YaHei', sans-serif }
  * { box-sizing: border-box }
  body { margin: 0; min-height: 100vh; display: grid; place-items: center; padding: 32px 20px;
    color: #1d2b2a; background: linear-gradient(160deg, #eaf3f0, #f7f5ef 60%) }
  main { width: min(760px, 100%) }
  h1 { margin: 0; font-size: 26px; letter-spacing: .02em }
  p { margin: 6px 0 24px; color: #55696a }
  form { display: grid; gap: 14px; grid-template-columns: repeat(auto-fit, minmax(300px, 1fr)) }
  button { display: grid; grid-template-columns: 48px 1fr; gap: 2px 14px; align-items: center;
    padding: 16px 18px; text-align: left; font: inherit; color: inherit; cursor: pointer;
    background: #fff; border: 1px solid #d8e3df; border-radius: 12px; transition: .15s }
  button:hover { border-color: #1f7a6d; box-shadow: 0 6px 18px #1f7a6d22 }
  button:focus-visible { outline: 3px solid #1f7a6d66; outline-offset: 2px }
  .mark { grid-row: span 2; width: 48px; height: 48px; display: grid; place-items: center;
    border-radius: 50%; background: #1f7a6d; color: #fff; font-size: 20px }
  .none .mark { background: #8a9896 }
  strong { font-size: 16px }
  strong span { margin-left: 8px; font-size: 13px; font-weight: 400; color: #1f7a6d }
  small { color: #66797a; font-size: 13px }
`

const escape = (text: string) =>
  text.replace(/[&<>"']/g, (sign) => `&#${String(sign.codePointAt(0))};`)

const place = ({ role, company }: Person) => {
  if (role === null) return `${companyName(company)} · 未分配角色`
  if (role === 'hq' || role === 'platform_admin') return ROLE_NAMES[role]
  return `${companyName(company)} · ${ROLE_NAMES[role]}`
}

const card = (person: Person) => `
  <button name="person" value="${person.key}" class="${person.role ?? 'none'}">
    <span class="mark" aria-hidden="true">${person.name.slice(0, 1)}</span>
    <strong>${person.name}<span>${place(person)}</span></strong>
    <small>${person.about}</small>
  </button>`

const page = (title: string, content: string) => `<!doctype html>
<html lang="zh-CN">
<head>
<meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${title}</title><style>${STYLE}</style>
</head>
<body><main>${content}</main></body>
</html>`

export const loginPage = (request: Readonly<Record<string, string>>) =>
  page(
    '岚禾百货 · 统一登录',
    `<h1>岚禾百货 · 统一登录</h1>
    <p>这是开发用的服务，数据都是样例。选一位同事登录 OA。</p>
    <form method="post" action="/sso/login">
      ${Object.entries(request)
        .map(([name, value]) => `<input type="hidden" name="${name}" value="${escape(value)}">`)
        .join('')}
      ${PEOPLE.map(card).join('')}
    </form>`,
  )

/** A page with only a title and a text. */
export const notePage = (title: string, text: string) =>
  page(escape(title), `<h1>${escape(title)}</h1><p>${escape(text)}</p>`)
