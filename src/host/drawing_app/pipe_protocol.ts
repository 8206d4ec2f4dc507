/** The protocol between the client and the drawing application: one JSON object per line. */
import { isObj } from '../../core/tools/readers'

/** Maximum bytes of a line, including the line break. */
export const PIPE_MSG_MAX = 4096
/** Longer error messages are replaced by `MSG_FALLBACK`. */
const MESSAGE_MAX_CHARS = 120

export const MSG_INCOMPATIBLE = 'Pixora 澜图工坊客户端版本不兼容，请升级后重试'
export const MSG_SESSION_CHANGED = 'OA 登录状态已变化，请回到 OA 重新点一次 Pixora 澜图工坊'
export const MSG_FALLBACK = '暂时无法免登录，请在 Pixora 澜图工坊客户端用邮箱验证码登录'

/** The format of challenges and tickets. */
const TOKEN = /^[\w-]{43}$/

/** The first message, and the only one that the application sends. */
export type Hello =
  | { readonly state: 'already_logged_in' }
  | { readonly state: 'need_login'; readonly challenge: string }

/** 'bad_challenge' for a malformed challenge; null for any other invalid message. */
export function parseHello(line: Uint8Array): Hello | 'bad_challenge' | null {
  let message: unknown
  try {
    message = JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(line))
  } catch {
    return null
  }
  if (!isObj(message) || message.v !== 1 || message.type !== 'hello') return null
  const { state, challenge } = message
  if (state === 'already_logged_in') return { state }
  if (state !== 'need_login') return null
  return typeof challenge === 'string' && TOKEN.test(challenge)
    ? { state, challenge }
    : 'bad_challenge'
}

export type Reply =
  | { readonly type: 'ticket'; readonly ticket: string; readonly expires_in: number }
  | { readonly type: 'error'; readonly message: string }
  | { readonly type: 'bye' }

export const encodeMsg = (reply: Reply) => `${JSON.stringify({ v: 1, ...reply })}\n`

/** The result of requesting a ticket from the service. */
export type TicketResult =
  | { readonly ok: true; readonly ticket: string; readonly expiresIn: number }
  | { readonly ok: false; readonly message: string }

/** Matches technical text: control characters, URLs, API and network paths, host and file names. */
const UNFIT = /\p{Cc}|[a-z][a-z\d+.-]*:\/\/|\/api\/|\\\\|[a-z\d-]+\.[a-z]{2}/iu

/** The given message, or the fallback if that message is empty, too long or technical. */
function safeMessage(value: unknown): string {
  const text = typeof value === 'string' ? value.trim() : ''
  const isFit = text !== '' && !UNFIT.test(text) && [...text].length <= MESSAGE_MAX_CHARS
  return isFit ? text : MSG_FALLBACK
}

const isTicketOk = ({ ticket, expiresIn }: TicketResult & { ok: true }) =>
  TOKEN.test(ticket) && Number.isInteger(expiresIn) && expiresIn >= 1 && expiresIn <= 60

export function replyOf(result: TicketResult): Reply {
  if (!result.ok) return { type: 'error', message: safeMessage(result.message) }
  return isTicketOk(result)
    ? { type: 'ticket', ticket: result.ticket, expires_in: result.expiresIn }
    : { type: 'error', message: MSG_FALLBACK }
}
