import {
  aiDeepLinkParamsPresent,
  hasControlCharacters,
  parseAiDeepLinkParams,
  queryOf,
} from '../../core/links'
import type { LinkAction, PageKey } from '../../shared/records'

type ClassifiedLink =
  | { readonly kind: 'internal' | 'external'; readonly href: string }
  | { readonly kind: 'blocked' | 'none'; readonly href: null }

/** Paths of the service that the client shows itself; the first match wins. */
const PATH_PAGES: readonly (readonly [path: string, page: PageKey])[] = [
  ['/inbox', 'inbox'],
  ['/m/inbox', 'inbox'],
  ['/plan/todo', 'tasks'],
  ['/plan/data-verification', 'tasks'],
  ['/plan', 'plan'],
  ['/settings', 'settings'],
  ['/ai', 'ai'],
]

const BLOCKED: ClassifiedLink = { kind: 'blocked', href: null }

/** Whether a link stays inside the service, leaves it for a site that we know, or may not be used. */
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

const leadsTo = (link: string, path: string) =>
  link.startsWith(path) && ['', '/', '?'].includes(link.charAt(path.length))

function conversationIdOf(link: string): number | null {
  const id = queryOf(link)?.get('conversation_id') ?? ''
  return /^[0-9]{1,12}$/.test(id) && Number(id) > 0 ? Number(id) : null
}

function openAssistant(link: string): LinkAction {
  const aiLink = parseAiDeepLinkParams(link)
  return {
    kind: 'page',
    page: 'ai',
    conversationId: conversationIdOf(link),
    ...(aiLink !== null && aiDeepLinkParamsPresent(aiLink) ? { aiLink } : {}),
  }
}

/** What following a link means, without doing it. */
export function resolveLinkAction(
  raw: unknown,
  allowedHosts: readonly string[],
  baseUrl: string,
): LinkAction {
  const { kind, href } = classifyLink(raw, allowedHosts)
  if (href === null) return kind === 'none' ? { kind } : { kind: 'blocked', text: String(raw) }
  if (kind === 'external') return { kind: 'browser', url: href }
  const page = PATH_PAGES.find(([path]) => leadsTo(href, path))?.[1]
  if (page === undefined) return { kind: 'browser', url: baseUrl + href }
  return page === 'ai' ? openAssistant(href) : { kind: 'page', page }
}
