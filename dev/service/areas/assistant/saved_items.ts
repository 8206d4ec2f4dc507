/*
 * Keeps two lists for each person in memory, memories and scheduled questions, and offers the same
 * list, add and delete routes for both. `routesOf` builds the routes, and its `read` argument
 * turns a request body into an entry or refuses it. Adding and deleting change the stored array in
 * place, so `storeOf` has to return the same array for a person on every call.
 */
import { isClock } from '../../../../src/core/tools/clocks'
import { nonBlank, idOf } from '../../../../src/core/tools/readers'
import type { Rec } from '../../../../src/core/tools/readers'
import { createPerViewer, personKey } from '../../calls'
import type { Call, Viewer } from '../../calls'
import { notFound, Refusal } from '../../router'
import type { Routes } from '../../router'
import { DAY, stamp } from '../../time'

type SavedItem = Rec & { readonly id: number }

const MEMORY_CHARS = 100
const QUESTION_CHARS = 2000

/**
 * The length is checked after trimming, so spaces around the text don't count. With a limit of
 * 100, 100 characters pass and 101 are refused.
 */
const textOf = (value: unknown, most: number) => {
  const text = nonBlank(value)?.trim()
  if (!text || text.length > most) throw new Refusal(422, `请写 1 到 ${String(most)} 个字`)
  return text
}

function weekdayOf(value: unknown) {
  const weekday = idOf(value)
  if (weekday === null || weekday > 7) throw new Refusal(422, '请选周几')
  return weekday
}

/** A person's saved items: the assistant's memories, and questions to ask on a schedule. */
export function createSavedItems(now: () => number): Routes<Call> {
  // Shared by both lists and all people, so no two entries get the same id.
  let lastId = 0

  /** Routes that list, add and delete a person's entries. `read` validates a new entry. */
  function routesOf(path: string, first: readonly Rec[], read: (body: Rec) => Rec): Routes<Call> {
    // Each person starts with copies of the sample entries, which get fresh ids.
    const storeOf = createPerViewer(
      (): SavedItem[] => first.map((each) => ({ id: (lastId += 1), ...each })),
      personKey,
    )
    // Throwing matters for deletion: `splice(-1, 1)` would remove the last entry when the id is
    // unknown.
    const indexOf = (viewer: Viewer, id: unknown) => {
      const at = storeOf(viewer).findIndex((each) => each.id === Number(id))
      if (at < 0) throw notFound()
      return at
    }
    return {
      [`GET ${path}`]: ({ viewer }) => ({ items: storeOf(viewer) }),
      [`POST ${path}`]({ viewer, body }) {
        // The id is taken before `read` runs, so a refused entry leaves a gap in the numbers.
        const added = { id: (lastId += 1), ...read(body) }
        storeOf(viewer).unshift(added)
        return added
      },
      [`DELETE ${path}/:id`]: ({ viewer }, id) =>
        void storeOf(viewer).splice(indexOf(viewer, id), 1),
    }
  }

  return {
    ...routesOf(
      '/api/ai/v2/memory',
      [
        { text: '说利润时用扣推广后的发货口径', created_at: stamp(now() - 12 * DAY) },
        { text: '金额写到元，不要小数', created_at: stamp(now() - 30 * DAY) },
      ],
      (body) => ({ text: textOf(body.text, MEMORY_CHARS), created_at: stamp(now()) }),
    ),
    ...routesOf(
      '/api/ai/v2/schedule',
      [{ question: '查看昨天的经营情况，并说明还缺哪些数据', freq: 'daily', time: '09:00' }],
      (body) => {
        if (!isClock(body.time)) throw new Refusal(422, '时间写成 09:00 这样')
        const { time } = body
        const question = textOf(body.question, QUESTION_CHARS)
        // Any `freq` other than `weekly` is stored as `daily`, and a weekday sent with it is
        // dropped.
        return body.freq === 'weekly'
          ? { question, freq: 'weekly', weekday: weekdayOf(body.weekday), time }
          : { question, freq: 'daily', time }
      },
    ),
  }
}
