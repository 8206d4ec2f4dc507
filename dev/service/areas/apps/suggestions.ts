/*
 * Serves feedback about the client from one in-memory list, filled with samples once when the
 * routes are created and extended by new posts. Reads narrow the list to what the viewer may see,
 * or to what they submitted or follow, and shape each suggestion as a row or a detail. Posting
 * first looks for similar titles among the visible ones, and plus_one changes the stored
 * suggestion in place. New ids are counted from the list's length, so entries must not be removed.
 */
import { list, obj, str } from '../../../../src/core/tools/readers'
import type { Call } from '../../calls'
import { seesAll } from '../../calls'
import { COMPANIES } from '../../data/companies'
import { staffOf } from '../../data/staff'
import type { Colleague } from '../../data/staff'
import { json, notFound, Refusal } from '../../router'
import type { Routes } from '../../router'
import { DAY, HOUR, stamp } from '../../time'
import { SAMPLE_SUGGESTIONS } from './sample_suggestions'

const CATEGORIES = [
  { key: 'task_quality', label: '任务质量' },
  { key: 'layout', label: '栏目与布局' },
  { key: 'data_question', label: '数据疑问' },
  { key: 'feature', label: '功能建议' },
]
const KINDS = [
  { key: 'bug', label: '问题' },
  { key: 'suggestion', label: '建议' },
]
const OWNER = '周予安'

/**
 * Only status steps carry `from` and `to`; submit and plus_one steps leave them out.
 */
interface Step {
  readonly action: string
  readonly actor: string
  readonly from?: string
  readonly to?: string
  readonly at: number
}

interface Suggestion {
  readonly id: number
  readonly company: string
  readonly by: Colleague
  readonly kind: string
  readonly category: string | null
  readonly page: string
  readonly title: string
  readonly text: string
  readonly status: string
  readonly reply: string | null
  readonly at: number
  /**
   * Ids of people, as a set so that nobody counts twice. The plus_one route adds to it although
   * the field itself is readonly.
   */
  readonly followers: Set<number>
  readonly steps: Step[]
}

/** Two titles are similar if they share four characters in a row. */
const isAlike = (one: string, other: string) =>
  [...one].some((_, at) => at + 4 <= one.length && other.includes(one.slice(at, at + 4)))

function samples(now: number): Suggestion[] {
  const all = COMPANIES.flatMap(({ id: company }, place) => {
    const staff = staffOf(company)
    // Each company takes the samples whose position plus its own place leaves a remainder of 0 or
    // 1. With five companies, the one at place 1 takes samples 0, 4, 5 and 9, so neighbouring
    // companies share some but not all.
    return SAMPLE_SUGGESTIONS.filter((_, nth) => (nth + place) % COMPANIES.length < 2).map(
      (sample, at) => {
        // The index wraps around the staff. For a company without staff it is NaN, which finds
        // nobody, so the fallback with id 0 applies.
        const by = staff[(at + place) % staff.length] ?? { id: 0, name: OWNER }
        // Later samples are older: `at` 2 in place 1 gives 10 days and 2 hours ago. The newest is
        // one day old, which keeps the status step half a day later and the reply a day later from
        // lying in the future.
        const time = now - (at * 4 + place + 1) * DAY - at * HOUR
        const steps: Step[] = [{ action: 'submit', actor: by.name, at: time }]
        if (sample.status !== 'pending')
          steps.push({
            action: 'status',
            actor: OWNER,
            from: 'pending',
            to: sample.status,
            at: time + DAY / 2,
          })
        return {
          ...sample,
          company,
          by: { id: by.id, name: by.name },
          kind: sample.category === 'feature' ? 'suggestion' : 'bug',
          reply: sample.reply ?? null,
          at: time,
          followers: new Set(staff.filter((_, nth) => nth % 2 === at % 2).map(({ id }) => id)),
          steps,
        }
      },
    )
  })
  // Sorting comes before numbering, so the oldest sample gets 101 and ids rise with time.
  return all.sort((one, other) => one.at - other.at).map((each, at) => ({ ...each, id: 101 + at }))
}

/** Helps to write a suggestion: asks one question back, then returns a draft for the form. */
function assist(messages: readonly unknown[]) {
  // A user turn without readable text still counts, as an empty one, and so moves the dialogue on.
  const userTexts = messages.flatMap((each) => {
    const turn = obj(each)
    return turn?.role === 'user' ? [str(turn.content) ?? ''] : []
  })
  // One user text or none leads to the question back. From the second on there is a draft, made of
  // the first two texts only.
  const [first = '', ...more] = userTexts
  if (more.length === 0)
    return { reply: '明白了。这件事多久碰到一次？你希望它变成什么样？', draft: null }
  return {
    reply: '已经整理好，填在表单里了。你看看要不要改，再点「提交建议」。',
    draft: {
      kind: 'suggestion',
      title: first.slice(0, 40),
      description: `现在：${first}\n希望：${more[0] ?? ''}`,
    },
  }
}

/** Suggestions and bug reports about the client itself. */
export function createSuggestionRoutes(now: () => number): Routes<Call> {
  // Shared by all viewers, so one person's post or plus_one shows up for others who may see it.
  // The samples' times are fixed here and don't move with the clock.
  const all = samples(now())

  const inPool = ({ viewer }: Call) =>
    all.filter(({ company }) => seesAll(viewer) || company === viewer.company)
  // Both tests are needed, because a sample's submitter isn't necessarily among its followers.
  const isMine = ({ viewer }: Call, { by, followers }: Suggestion) =>
    by.id === viewer.self.id || followers.has(viewer.self.id)

  function rowOf({ viewer }: Call, each: Suggestion) {
    const { id, kind, title, status, page, category, by, followers, reply, at } = each
    return {
      id,
      kind,
      title,
      status,
      page,
      category,
      category_label: CATEGORIES.find(({ key }) => key === category)?.label ?? null,
      created_at: stamp(at),
      submitter_name: by.name,
      watcher_count: followers.size,
      relation: by.id === viewer.self.id ? 'submitter' : 'watcher',
      last_reply: reply && { content: reply, person: { name: OWNER }, created_at: stamp(at + DAY) },
    }
  }

  // The limit cuts only `items`; the totals and counts cover all rows passed in.
  function listed(call: Call, rows: readonly Suggestion[]) {
    const limit = Number(call.query.get('limit') ?? 30)
    const latest = [...rows].sort((one, other) => other.at - one.at)
    const count = (test: (each: Suggestion) => boolean) => rows.filter(test).length
    const own = ({ by }: Suggestion) => by.id === call.viewer.self.id
    // The status keys come from all rows, but only the viewer's own are counted. One own pending
    // row and someone else's done row give pending 1 and done 0.
    return {
      items: latest.slice(0, limit).map((each) => rowOf(call, each)),
      total: rows.length,
      submitted_count: count(own),
      followed_count: count((each) => !own(each)),
      status_counts: Object.fromEntries(
        rows.map(({ status }) => [status, count((each) => own(each) && each.status === status)]),
      ),
      unknown_status_count: null,
    }
  }

  function detailOf(call: Call, each: Suggestion) {
    // These two fields are taken out of the row because the detail gives them in another shape, as
    // `submitter` and `replies`.
    const { submitter_name, last_reply, ...row } = rowOf(call, each)
    return {
      ...row,
      description: each.text,
      submitter: { name: submitter_name },
      assignee: each.status === 'pending' ? null : { name: OWNER },
      replies: last_reply ? [last_reply] : [],
      logs: each.steps.map(({ action, actor, from, to, at }) => ({
        action,
        actor_name: actor,
        from,
        to,
        created_at: stamp(at),
      })),
      can: { plus_one: !isMine(call, each) },
    }
  }

  // Looks only in the viewer's pool, so another company's suggestion gets the same answer as an id
  // that doesn't exist. Ids from the path are text, hence the comparison as strings.
  function find(call: Call, id = '') {
    const found = inPool(call).find((each) => String(each.id) === id)
    if (!found) throw notFound()
    return found
  }

  return {
    'GET /api/feedback/options': ({ viewer }) => ({
      category_enabled: true,
      reply_enabled: true,
      categories: CATEGORIES,
      kinds: KINDS,
      board_scope: seesAll(viewer) ? 'all' : 'company',
      is_admin: viewer.role === 'platform_admin',
    }),
    'GET /api/feedback/mine': (call) =>
      listed(
        call,
        all.filter((each) => isMine(call, each)),
      ),
    'GET /api/feedback/company': (call) => listed(call, inPool(call)),
    'GET /api/feedback/:id': (call, id) => detailOf(call, find(call, id)),

    'POST /api/feedback': (call) => {
      const { viewer, body } = call
      const title = str(body.title) ?? ''
      const text = str(body.description) ?? ''
      if (!title || !text) throw new Refusal(422, '标题和意见都要填')
      const similar = inPool(call).filter((each) => isAlike(title, each.title))
      // Nothing is stored in this case. Sending the same post with `ignore_similar` set to true
      // gets past it. Titles under four characters never match.
      if (body.ignore_similar !== true && similar.length > 0)
        return json(409, {
          similar: similar
            .slice(0, 5)
            .map((each) => ({ ...rowOf(call, each), mine: each.by.id === viewer.self.id })),
        })
      // Continues the samples' numbering and must be taken before the push: with 20 entries, 101
      // to 120 are in use and this gives 121.
      const id = 101 + all.length
      all.push({
        id,
        company: viewer.company,
        by: viewer.self,
        kind: str(body.kind) ?? 'suggestion',
        category: str(body.category),
        page: str(body.page) ?? '',
        title,
        text,
        status: 'pending',
        reply: null,
        at: now(),
        followers: new Set([viewer.self.id]),
        steps: [{ action: 'submit', actor: viewer.self.name, at: now() }],
      })
      return { id }
    },

    'POST /api/feedback/:id/plus_one': (call, id) => {
      const found = find(call, id)
      // Decided before the follower is added, so a repeated call adds no second step and returns
      // false.
      const added = !isMine(call, found)
      if (added) {
        found.followers.add(call.viewer.self.id)
        found.steps.push({ action: 'plus_one', actor: call.viewer.self.name, at: now() })
      }
      // Built after the change, so the item already has the new watcher count and no longer offers
      // plus_one.
      return { added, item: detailOf(call, found) }
    },

    'POST /api/feedback/assist': ({ body }) => assist(list(body.messages)),
  }
}
