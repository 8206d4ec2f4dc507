/*
 * Makes up a person's drawing jobs and serves them as a list, as details with picture links, and
 * as the preparation of a new job from a task. `write` creates the jobs from a random sequence and
 * the person's open tasks, and the routes read them through `jobsOf`.
 */
import { int } from '../../../../src/core/tools/readers'
import { createPerViewer, personKey } from '../../calls'
import type { Call, Viewer } from '../../calls'
import { GOODS } from '../../data/filler'
import { createRandom, seedOf } from '../../data/random'
import { notFound } from '../../router'
import type { Routes } from '../../router'
import { HOUR, MINUTE, stamp } from '../../time'
import type { TodoStore } from '../tasks/todo_store'

const JOBS = 60
const SIZES = ['1024 × 1024', '1536 × 1536', '2048 × 2048']
const USES = ['主图', '详情图', '场景图']
/** Titles of tasks that need a picture. */
const NEEDS_PICTURE = /首图|推广|活动/
/** States of the newest jobs, which aren't finished yet. */
const LATEST = ['queued', 'running', 'submitted']

/** A person's drawing jobs, some of them for the person's tasks. */
export function createDrawJobRoutes(now: () => number, todos: TodoStore): Routes<Call> {
  function write(viewer: Viewer) {
    // Seeded with the person's name, so the sequence repeats for that person. Adding or moving a
    // draw changes the values after it.
    const random = createRandom(seedOf(`${viewer.self.name}draw`))
    const tasks = todos
      .open(viewer)
      .filter((todo) => todos.isMine(viewer, todo) && NEEDS_PICTURE.test(todo.title))
      .flatMap(({ id, title }) => {
        // Tasks whose title names no known goods are dropped.
        const goods = GOODS.find((name) => title.includes(name))
        return goods ? [{ id, goods }] : []
      })
    let at = now() - 4 * MINUTE
    return Array.from({ length: JOBS }, (_, nth) => {
      // Jobs 1, 4, 7 and so on have no task. The others use up the queue, then get null as well.
      const task = nth % 3 === 1 ? null : (tasks.shift() ?? null)
      const status = LATEST[nth] ?? (random.happens(0.08) ? 'failed' : 'done')
      const job = {
        job_id: `d${String(9000 - nth)}`,
        product_name: `${task?.goods ?? random.pick(GOODS)} ${random.pick(USES)}`,
        size: random.pick(SIZES),
        task_id: task?.id ?? null,
        status,
        submitted_at: stamp(at),
        error_code: status === 'failed' ? 'image_too_small' : null,
      }
      // Goes back in time, so the jobs are newest first; after every sixth one comes an extra gap
      // of 14 hours.
      at -= random.integer(20, 300) * MINUTE + (nth % 6 === 5 ? 14 * HOUR : 0)
      // The number of pictures stays beside the job, so the list doesn't send it.
      return { job, pictures: status === 'done' ? random.integer(1, 4) : 0 }
    })
  }
  const jobsOf = createPerViewer(write, personKey)

  return {
    'GET /api/pixora/draw': ({ viewer, query }) => ({
      state: 'ok',
      items: jobsOf(viewer)
        .slice(0, int(Number(query.get('limit'))) || JOBS)
        .map(({ job }) => job),
    }),

    'GET /api/pixora/draw/prepare': ({ viewer, query }) => {
      const { id, title } = todos.find(viewer, query.get('task_id') ?? '')
      return { task: { id, title }, missing: [], reason: null }
    },

    'GET /api/pixora/draw/:id': ({ viewer }, id) => {
      const found = jobsOf(viewer).find(({ job }) => job.job_id === id)
      if (!found) throw notFound()
      const works = Array.from({ length: found.pictures }, (_, at) => ({
        url: `https://tu.lanhe.example/works/${String(id)}-${String(at + 1)}.png`,
      }))
      return { job: found.job, works, missing: [] }
    },
  }
}
