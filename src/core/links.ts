/**
 * Links in reminders, tasks and screens: the allow-list, and the parameters of links to the
 * assistant. Also builds the URL of the analysis site.
 */
import { isoDate } from './tools/days'
import { isObj, isOneOf } from './tools/readers'
import { wireName } from './tools/shapes'
import type { ViewAs } from './view_as'

const CONTROL_CHARACTERS = /[\u0000-\u001f\u007f]/g

const hasControlCharacters = (text: string): boolean => text.search(CONTROL_CHARACTERS) >= 0

/**
 * Removes control characters, trims the text and cuts it to `max` characters; null if nothing is
 * left.
 */
export function cleanText(text: string | null, max: number): string | null {
  return text?.replace(CONTROL_CHARACTERS, '').trim().slice(0, max) || null
}

type ClassifiedLink =
  | { readonly kind: 'internal' | 'external'; readonly href: string }
  | { readonly kind: 'blocked' | 'none'; readonly href: null }

const BLOCKED: ClassifiedLink = { kind: 'blocked', href: null }

/**
 * Sorts a link into `internal` (a path of the service), `external` (HTTPS to an allowed host),
 * `blocked` or `none`.
 */
export function classifyLink(raw: unknown, allowedHosts: readonly string[]): ClassifiedLink {
  if (typeof raw !== 'string' || raw === '') return { kind: 'none', href: null }
  if (hasControlCharacters(raw)) return BLOCKED
  if (/^\/(?!\/)[^\\]*$/.test(raw)) return { kind: 'internal', href: raw }
  if (!raw.startsWith('https://') || !URL.canParse(raw)) return BLOCKED
  const url = new URL(raw)
  const isPlain = url.username === '' && url.password === '' && url.port === ''
  return isPlain && allowedHosts.includes(url.hostname)
    ? { kind: 'external', href: url.href }
    : BLOCKED
}

export const OBJECT_TYPES = Object.freeze([
  'shop',
  'item',
  'offer',
  'task',
  'todo',
  'customer',
  'company',
] as const)
/** The type of object that a question to the assistant is about. */
export type ObjectType = (typeof OBJECT_TYPES)[number]

const isObjectType = isOneOf(OBJECT_TYPES)

function validObjectType(text: string | null): ObjectType | null {
  const type = cleanText(text, 24)
  return isObjectType(type) ? type : null
}

/**
 * One query parameter of a link. `read` parses it, and `accepts` checks the parsed value when a
 * page receives it from the main process.
 */
interface LinkParam<T> {
  readonly read: (raw: string | null) => T
  readonly accepts: (value: unknown) => boolean
}

const textParam = (read: LinkParam<string | null>['read']): LinkParam<string | null> => ({
  read,
  accepts: (value) => value === null || typeof value === 'string',
})
const textUpTo = (max: number) => textParam((raw) => cleanText(raw, max))
const flag: LinkParam<boolean> = {
  read: (raw) => raw === '1',
  accepts: (value) => typeof value === 'boolean',
}
const objectType: LinkParam<ObjectType | null> = {
  read: validObjectType,
  accepts: (value) => value === null || isObjectType(value),
}

const AI_LINK_PARAMS = {
  company: textUpTo(32),
  object: textUpTo(200),
  date: textParam((raw) => isoDate(cleanText(raw, 10))),
  objectType,
  objectKey: textUpTo(200),
  evidenceId: textUpTo(80),
  demo: flag,
  history: flag,
  draft: flag,
}
const AI_LINK_ENTRIES = Object.entries(AI_LINK_PARAMS)

/** The parameters of a link that opens the assistant. */
export type AiDeepLinkParams = {
  readonly [Name in keyof typeof AI_LINK_PARAMS]: ReturnType<(typeof AI_LINK_PARAMS)[Name]['read']>
}

/** The query parameters after the first "?"; null if the link has none. */
export function queryOf(link: string): URLSearchParams | null {
  const at = link.indexOf('?')
  return at < 0 ? null : new URLSearchParams(link.slice(at + 1))
}

export function parseAiDeepLinkParams(link: string): AiDeepLinkParams | null {
  const query = queryOf(link)
  if (query === null) return null
  const params = AI_LINK_ENTRIES.map(([name, { read }]) => [name, read(query.get(wireName(name)))])
  return Object.freeze(Object.fromEntries(params)) as AiDeepLinkParams
}

/** Whether any parameter is set. */
export const aiDeepLinkParamsPresent = (params: AiDeepLinkParams): boolean =>
  Object.values(params).some((value) => value !== null && value !== false)

export const isAiDeepLinkParams = (value: unknown): value is AiDeepLinkParams =>
  isObj(value) && AI_LINK_ENTRIES.every(([name, { accepts }]) => accepts(value[name]))

interface Viewer extends ViewAs {
  readonly can_view_as?: boolean
}

const SSO_START = '/sso/start'

/**
 * The URL that opens a page of the analysis site for this person. People who can view the client as
 * somebody else are sent through the site's sign-on page, which gets the role and company to show.
 * Passing in the result again returns the same URL.
 */
export function fenxiViewUrl(address: string, person: Viewer | null): string {
  if (person?.can_view_as !== true && person?.viewing_as !== true) return address
  const given = new URL(address)
  const start = new URL(SSO_START, given.origin)
  const next =
    given.pathname === SSO_START
      ? given.searchParams.get('next')
      : given.pathname + given.search + given.hash
  if (next !== null) start.searchParams.set('next', next)

  const { viewing_as, view_role: role, view_company_id: company } = person
  const viewed = viewing_as === true && typeof role === 'string' && typeof company === 'string'
  start.searchParams.set('view_role', viewed ? role : 'self')
  start.searchParams.set('view_company', viewed && role !== 'hq' ? company : '')
  return start.href
}
