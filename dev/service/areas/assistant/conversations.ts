/*
 * Keeps each person's conversations in memory and serves chat, lists, deletion, ratings and usage
 * from them. A question becomes a turn whose answer is made once, on demand; the chat route
 * streams its events, and later reads take the stored message from the same answer, so the two
 * agree. Whether a message is pending, failed or done isn't saved but worked out from the time of
 * asking, the stream's length and the clock.
 */
import { mondayOf } from '../../../../src/core/tools/days'
import { nonBlank, idOf, list, obj } from '../../../../src/core/tools/readers'
import type { Rec } from '../../../../src/core/tools/readers'
import { createPerViewer, personKey } from '../../calls'
import type { Call, Viewer } from '../../calls'
import { createRandom, seedOf } from '../../data/random'
import { notFound, Refusal, Reply } from '../../router'
import type { Routes } from '../../router'
import { dataDay, scopeOf, seesProfit } from '../../scope'
import { dayOf, momentOf, stamp } from '../../time'
import { demoAnswerFor } from './demo_answers'
import type { DemoAnswer } from './demo_answers'
import { timedEvent, streamOf, durationOf } from './event_timing'
import type { Scope } from './facts'
import { SAMPLE_QUESTIONS, titleOf } from './samples'
import { answerTo } from './topics'

interface Turn {
  readonly messageId: number
  readonly question: string
  readonly tier: 'eco' | 'pro'
  /** The answer, written when it is first needed. */
  readonly demo: () => DemoAnswer
  readonly askedAt: number
}

interface Conversation {
  readonly id: number
  readonly title: string
  readonly turns: Turn[]
}

interface Question {
  readonly text: string
  readonly expert: string | null
  readonly tier: Turn['tier']
  /**
   * Lacks `random`, which `turnOf` adds when it makes the answer.
   */
  readonly scope: Omit<Scope, 'random'>
}

const PAGE = 50

/**
 * The time of the last question, so continuing an old conversation moves it to the top.
 */
const updatedAt = ({ turns }: Conversation) => turns.at(-1)?.askedAt ?? 0

/** Fields that the stream's last event and the stored message have in common. */
const factsOf = ({ demo, tier }: Turn) => ({
  model: tier === 'pro' ? '样例大模型' : '样例小模型',
  cost_yuan: tier === 'pro' ? 0.36 : 0.02,
  unverified: demo().answer.unverified,
})

/** A person's conversations with the assistant. */
export function createConversations(now: () => number) {
  // One counter for conversations and messages of all people, so no id occurs twice among them.
  let lastId = 0

  function turnOf({ text, expert, tier, scope }: Question, askedAt: number): Turn {
    let made: DemoAnswer | null = null
    function make() {
      // The seed is built from question, scope name and day, so asking the same again on that day
      // starts from the same random numbers.
      const about = { ...scope, random: createRandom(seedOf(text + scope.name + scope.day)) }
      return demoAnswerFor(text, answerTo(text, expert, about), about)
    }
    // Keeps the first result, so the stream and all later reads share one answer. Sample turns
    // cost nothing until someone needs theirs.
    const demo = () => (made ??= make())
    return { messageId: (lastId += 1), question: text, tier, askedAt, demo }
  }

  /** The time from which the stored answer can be loaded, even if the stream wasn't read. */
  function readyAt({ askedAt, demo }: Turn) {
    // An answer asked at 12:00:00 with 8 seconds of events and 60 seconds of `later` is ready at
    // 12:01:08.
    const { events, later = 0 } = demo()
    return askedAt + durationOf(events) + later
  }

  const begin = (title: string, turns: Turn[]): Conversation => ({
    id: (lastId += 1),
    title,
    turns,
  })

  // Refuses a forbidden company. A shop code that isn't found among the permitted shops leaves the
  // scope at all of them.
  function scopeFor(viewer: Viewer, company = '', shopCode = ''): Question['scope'] {
    const found = scopeOf({ viewer, query: new URLSearchParams({ company }) })
    if (found.forbidden) throw new Refusal(403, '只能问自己公司的数')
    const shops = found.companies.flatMap((each) => each.shops)
    const shop = shops.find(({ code }) => code === shopCode)
    return {
      name: shop?.name ?? found.company?.name ?? '五家公司',
      shops: shop ? [shop] : shops,
      day: dataDay(now()),
      seesProfit: seesProfit(viewer),
    }
  }

  // The routes push to and splice this array directly, so a person must get the same one on each
  // call. The samples' ages count from the moment it is made.
  const storeOf = createPerViewer((viewer) => {
    const scope = scopeFor(viewer)
    return SAMPLE_QUESTIONS.map(({ question: text, expert, ago }) => {
      const turn = turnOf({ text, expert, tier: 'eco', scope }, now() - ago)
      return begin(titleOf(text, expert), [turn])
    })
  }, personKey)

  // Sorts the stored array in place, which is fine because entries are found by id and not by
  // position. The higher id comes first for equal times, and the list's cursor relies on that.
  const newestFirst = (viewer: Viewer) =>
    storeOf(viewer).sort((one, other) => updatedAt(other) - updatedAt(one) || other.id - one.id)

  // Searches only the viewer's own conversations, so another person's id is simply not found.
  function find(viewer: Viewer, id: unknown) {
    const found = storeOf(viewer).find((each) => each.id === Number(id))
    if (!found) throw notFound()
    return found
  }

  /** A question and its answer, which is empty while pending or if it failed. */
  function messagesOf(turn: Turn): Rec[] {
    const { answer, failure } = turn.demo()
    const isReady = readyAt(turn) <= now()
    // Pending comes first, so a failure stays hidden until the stream would have ended.
    const state = !isReady ? 'pending' : failure ? 'failed' : 'done'
    const written = state === 'done'
    return [
      { role: 'user', content: turn.question, created_at: stamp(turn.askedAt) },
      {
        role: 'assistant',
        id: turn.messageId,
        content: written ? answer.text : '',
        blocks: written ? answer.blocks : [],
        ...factsOf(turn),
        model_tier: turn.tier,
        state,
        error_text: state === 'failed' ? failure : null,
        created_at: stamp(turn.askedAt),
      },
    ]
  }

  function questionOf({ body, viewer }: Call): Question {
    const text = nonBlank(body.text)
    if (!text) throw new Refusal(422, '请先写下想问的内容')
    const context = obj(body.context)
    // The company comes from the scope's first entry, then from the context, and is otherwise
    // empty. The context's object key counts as a shop code only if its type is shop.
    const company =
      nonBlank(list(obj(body.scope)?.companies)[0]) ?? nonBlank(context?.company) ?? ''
    const shop = context?.object_type === 'shop' ? nonBlank(context.object_key) : null
    return {
      text,
      expert: nonBlank(body.expert),
      tier: body.tier === 'pro' ? 'pro' : 'eco',
      scope: scopeFor(viewer, company, shop ?? ''),
    }
  }

  const routes: Routes<Call> = {
    'POST /api/ai/v2/chat'(call) {
      const { viewer, body } = call
      const store = storeOf(viewer)
      const known = idOf(body.conversation_id)
      // An unknown conversation is refused here instead of starting a new one; only a missing id
      // does that.
      const old = known === null ? null : find(viewer, known)
      const question = questionOf(call)
      const turn = turnOf(question, now())
      // The answer is made before anything is stored, so if this throws, the conversation stays as
      // it was.
      const { events, ends } = turn.demo()
      const conversation = old ?? begin(titleOf(question.text, question.expert), [])
      // Stored before the stream is read, so the whole answer can be loaded later even if the
      // reader breaks off.
      conversation.turns.push(turn)
      if (!old) store.push(conversation)

      const end = timedEvent(60, 'done', {
        conversation_id: conversation.id,
        message_id: turn.messageId,
        tier: turn.tier,
        ...factsOf(turn),
      })
      // Without `ends`, the closing event is left out, and the reader sees a stream that just
      // stops.
      return new Reply(200, streamOf(ends ? [...events, end] : events), {
        'Content-Type': 'text/event-stream',
        'Cache-Control': 'no-store',
      })
    },

    'GET /api/ai/v2/conversations'({ viewer, query }) {
      const limit = Number(query.get('limit') ?? PAGE)
      const before = query.get('before_updated_at')
      const beforeId = Number(query.get('before_id'))
      // Times are compared as text, which needs stamps that sort in time order. With equal stamps
      // the id decides: after a row with id 9, id 7 follows on the next page.
      const rows = newestFirst(viewer)
        .map((each) => ({ id: each.id, title: each.title, updated_at: stamp(updatedAt(each)) }))
        .filter(
          ({ id, updated_at }) =>
            !before || updated_at < before || (updated_at === before && id < beforeId),
        )
      // With 60 matching rows and a limit of 50, the first page says there is more; the remaining
      // 10 then don't.
      return { items: rows.slice(0, limit), has_more: rows.length > limit }
    },

    'GET /api/ai/v2/conversations/:id'({ viewer }, id) {
      const { title, turns, ...conversation } = find(viewer, id)
      return { id: conversation.id, title, messages: turns.flatMap(messagesOf) }
    },

    'DELETE /api/ai/conversations/:id'({ viewer }, id) {
      const store = storeOf(viewer)
      // `find` throws for an unknown id. Without that, an index of -1 would make splice remove the
      // last conversation.
      store.splice(store.indexOf(find(viewer, id)), 1)
    },

    'POST /api/ai/conversations/clear': ({ viewer }) => void storeOf(viewer).splice(0),

    'POST /api/ai/v2/feedback'({ viewer, body }) {
      const turns = storeOf(viewer).flatMap((each) => each.turns)
      // The comparison is strict, so an id sent as text matches no message.
      if (!turns.some(({ messageId }) => messageId === body.message_id)) throw notFound()
      if (body.rating !== 'up' && body.rating !== 'down') throw new Refusal(422, '请选有没有帮助')
    },

    'GET /api/ai/usage'({ viewer }) {
      const monday = momentOf(mondayOf(dayOf(now())))
      const thisWeek = storeOf(viewer)
        .flatMap(({ turns }) => turns)
        .filter(({ askedAt }) => askedAt >= monday)
      // Counts the answers' characters, which makes any answer of this week that hasn't been
      // needed so far.
      return {
        asks: thisWeek.length,
        prompt_tokens: thisWeek.length * 8026,
        completion_tokens: thisWeek.reduce((sum, { demo }) => sum + demo().answer.text.length, 0),
      }
    },
  }

  return Object.freeze({ routes })
}
