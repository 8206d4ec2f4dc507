import {
  aiDeepLinkParamsPresent,
  classifyLink,
  parseAiDeepLinkParams,
  queryOf,
} from '../../core/links'
import { idOf } from '../../core/tools/readers'
import type { LinkAction, PageKey } from '../../shared/records'

/** Paths of the service that open in the client instead of the browser. First match wins. */
const PATH_PAGES: readonly (readonly [path: string, page: PageKey])[] = [
  ['/inbox', 'inbox'],
  ['/m/inbox', 'inbox'],
  ['/plan/todo', 'tasks'],
  ['/plan/data-verification', 'tasks'],
  ['/plan', 'plan'],
  ['/settings', 'settings'],
  ['/ai', 'ai'],
]

const leadsTo = (link: string, path: string) =>
  link.startsWith(path) && ['', '/', '?'].includes(link.charAt(path.length))

function conversationIdOf(link: string): number | null {
  const id = queryOf(link)?.get('conversation_id') ?? ''
  return /^[0-9]{1,12}$/.test(id) && Number(id) > 0 ? Number(id) : null
}

function assistantAction(link: string): LinkAction {
  const aiLink = parseAiDeepLinkParams(link)
  return {
    kind: 'page',
    page: 'ai',
    conversationId: conversationIdOf(link),
    ...(aiLink !== null && aiDeepLinkParamsPresent(aiLink) ? { aiLink } : {}),
  }
}

/** The ID of the task in a link such as /plan/todo/12. */
const taskIdOf = (link: string) =>
  idOf(Number(/^\/plan\/todo\/(\d{1,12})(?=[/?]|$)/.exec(link)?.[1]))

/** Decides what a link opens: a page of the client, the browser or nothing. */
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
  if (page === 'ai') return assistantAction(href)
  const focusId = taskIdOf(href)
  return { kind: 'page', page, ...(focusId !== null && { focusId }) }
}
