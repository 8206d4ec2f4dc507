/**
 * All API paths of the service that the client may request after the login. In a pattern, `{a,b}`
 * matches `a` or `b`, and `<id>` stands for an expression from `PLACEHOLDERS`. Query parameters are
 * passed separately, so a path that includes a query matches nothing.
 */

type Row = readonly [methods: string, ...patterns: string[]]

/** Requests that both pages and the main process may send. */
const ALLOWED: readonly Row[] = [
  ['GET', '/api/rules', '/api/rules/<rule>/versions'],
  ['GET', '/api/auth/{me,visibility,sessions}', '/api/auth/view-as/options'],
  ['POST', '/api/auth/view-as', '/api/auth/view-as/stop', '/api/auth/logout'],
  ['GET', '/api/client/entries', '/api/quote/daily'],

  ['GET', '/api/home/{today,companies,today-todo,v4}'],
  ['GET', '/api/home/v4/{dashboard,local-alerts,pending-shipment,stale-goods,rows}'],
  ['POST', '/api/home/v4/feedback'],
  ['GET', '/api/customer/{daily-counts,new-dropship}'],

  ['GET', '/api/hub/inbox', '/api/hub/inbox/{counts,folded,classes}'],
  ['POST', '/api/hub/inbox/{read-group,delivered}', '/api/hub/messages/<id>/{read,done}'],
  ['GET', '/api/hub/receipts', '/api/hub/messages/<id>/{receipts,same}'],
  ['GET', '/api/hub/preferences/{groups,channels}'],
  ['PUT', '/api/hub/preferences/{groups,channels}/<group>', '/api/hub/preferences/urgent'],

  ['GET', '/api/voice/messages/<id>/audio', '/api/voice/voices', '/api/voice/samples/<voice>'],
  ['PUT', '/api/voice/preference'],
  ['POST', '/api/voice/preference/reset'],

  ['POST', '/api/qq/bind-code'],
  ['GET DELETE', '/api/qq/binding'],
  ['GET PUT DELETE', '/api/qq/my-bot'],

  ['GET POST PUT PATCH DELETE', '/api/plan/<planning>'],
  ['GET', '/api/plan/admin/members', '/api/plan/admin/members/<id>/{tasks,daily}'],
  ['POST', '/api/plan/admin/members/<id>/tasks'],
  // Already matched by `<planning>`, but must stay allowed if that pattern becomes stricter.
  ['GET', '/api/plan/todo/summary'],
  ['POST', '/api/plan/todo/<id>/{done,claim,reopen}'],

  ['GET', '/api/team/{scopes,overview,members,companies,trend,export.csv}'],
  ['GET', '/api/team/members/<id>/{tasks,goals}'],

  ['GET', '/api/orderupload/{status,overview,grants}'],
  ['POST', '/api/orderupload/check'],
  ['POST DELETE', '/api/orderupload/grants/<id>'],

  ['GET', '/api/admin/{companies,persons,config,oplog}', '/api/admin/oplog/{options,export}'],
  ['GET PUT', '/api/admin/{shop-owners,quotes}'],
  ['PUT', '/api/admin/shop-owners/with-dispatch'],
  ['GET', '/api/admin/analytics/summary', '/api/admin/monitor/status', '/api/admin/ai/usage'],
  ['GET', '/api/admin/privacy/requests', '/api/admin/privacy/requests/<id>/erase-preview'],
  ['POST', '/api/admin/privacy/requests/<id>/{export,erase,reject}'],
  ['GET', '/api/admin/hub/{quarantine,sources,category-map,routes,escalation-rules}'],
  ['POST', '/api/admin/hub/quarantine/<id>/release'],

  ['GET', '/api/ai/{conversations,templates,shops,usage,models,memory}'],
  ['GET DELETE', '/api/ai/conversations/<id>'],
  ['POST', '/api/ai/{conversations,memory}/clear', '/api/ai/messages/<id>/todo'],
  ['GET', '/api/ai/v2/{tip,conversations,quick,schedule,memory}'],
  ['GET', '/api/ai/v2/conversations/<id>', '/api/ai/v2/tasks/options'],
  ['POST', '/api/ai/v2/{feedback,schedule,memory,tasks}'],
  ['DELETE', '/api/ai/v2/{schedule,memory}/<id>'],
  ['GET PUT', '/api/ai/profile', '/api/ai/reports/morning'],
  ['GET', '/api/ai/reports/evening', '/api/ai/messages/<id>/drafts', '/api/ai/drafts/due'],
  ['POST', '/api/ai/messages/<id>/drafts/<id>/confirm'],
  ['POST', '/api/ai/drafts/<id>/{reschedule,answer,cancel}'],

  ['GET', '/api/apps/selection/products', '/api/apps/selection/{products,intents}/<id>'],
  ['GET POST', '/api/apps/selection/intents'],
  ['GET POST', '/api/pixora/draw'],
  ['GET', '/api/pixora/draw/<seg>'],

  ['POST', '/api/feedback', '/api/feedback/assist', '/api/feedback/<id>/{plus_one,screenshots}'],
  ['GET', '/api/feedback/{options,similar,mine,company,<id>}', '/api/feedback/screenshots/<id>'],
  ['POST', '/api/analytics/events'],
]

/** Requests that only the main process may send. */
const MAIN_ONLY_ALLOWED: readonly Row[] = [
  ['POST', '/api/pixora/launch-ticket'],
  ['POST', '/api/orderupload/upload'],
  ['POST', '/api/ai/chat/stream', '/api/ai/v2/chat'],
]

const PLACEHOLDERS: Readonly<Record<string, string>> = {
  id: '[0-9]+',
  seg: '[A-Za-z0-9_-]+',
  rule: '[a-z0-9_]{1,100}',
  voice: '[A-Za-z0-9_-]{1,80}',
  group: '[a-z]{1,16}',
  // All of work planning except `admin`, whose allowed paths are listed above, and `todo-source`,
  // which is for other systems.
  planning: '(?!(?:admin|todo-source)(?:/|$))[A-Za-z0-9_-]+(?:/[A-Za-z0-9_-]+)*',
}

const expressionOf = (pattern: string): string =>
  pattern
    .replaceAll('.', '\\.')
    .replace(/\{([^}]*)\}/g, (_, text: string) => `(?:${text.replaceAll(',', '|')})`)
    .replace(/<(\w+)>/g, (_, name: string) => PLACEHOLDERS[name] ?? '')

/** Makes a function that checks a request, with one regular expression per HTTP method. */
function matcherOf(rows: readonly Row[]) {
  const patterns = new Map<string, string[]>()
  for (const [methods, ...paths] of rows)
    for (const method of methods.split(' '))
      patterns.set(method, [...(patterns.get(method) ?? []), ...paths.map(expressionOf)])
  const expressions = new Map(
    [...patterns].map(([method, paths]) => [method, new RegExp(`^(?:${paths.join('|')})$`)]),
  )
  return (method: string, path: unknown): boolean =>
    typeof path === 'string' && (expressions.get(method)?.test(path) ?? false)
}

export const isAllowedRequest = matcherOf(ALLOWED)
export const isMainOnlyRequest = matcherOf(MAIN_ONLY_ALLOWED)
