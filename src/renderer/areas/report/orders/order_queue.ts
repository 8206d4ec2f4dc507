import { shallowRef } from 'vue'
import { createTurn } from '../../../../core/tools/turn'
import { sendBatch } from './order_batch'
import type { ChosenFile, OrderBatchDeps } from './order_batch'
import { CHANGED, isUnderWay } from './order_file'
import type { OrderFile } from './order_file'

/** Whether a failed file was chosen again. A file that was changed is matched by name alone. */
const isChosenAgain = (old: OrderFile, before: ChosenFile | undefined, now: ChosenFile) =>
  old.name === now.name &&
  (old.text === CHANGED || (before?.size === now.size && before.lastModified === now.lastModified))

/**
 * The files of the current upload, newest first. Files that are added during an upload join it.
 * Otherwise they start a new upload, which keeps only the failed files of the last one.
 */
export function createOrderQueue(deps: OrderBatchDeps) {
  const files = shallowRef<readonly OrderFile[]>([])
  /** The chosen files by key. Failed files are kept, so that they can be retried. */
  const chosen = new Map<number, ChosenFile>()
  const turn = createTurn()
  let lastKey = 0
  let last: Promise<unknown> = Promise.resolve()

  const mark = (key: number, change: Partial<OrderFile>) => {
    files.value = files.value.map((file) => (file.key === key ? { ...file, ...change } : file))
    if (change.state === 'done' || change.state === 'dup' || change.state === 'invalid')
      chosen.delete(key)
  }

  /** Uploads these files after those already queued. Resolves to their results; null if reset. */
  async function enqueue(keys: readonly number[]): Promise<readonly OrderFile[] | null> {
    const mine = turn.now()
    const isWanted = () => turn.isCurrent(mine)
    const batch = async () => {
      const wanted = keys.flatMap((key) => {
        const file = chosen.get(key)
        return file ? [{ key, file }] : []
      })
      if (isWanted())
        await sendBatch(deps, {
          files: wanted,
          isWanted,
          mark: (key, change) => isWanted() && mark(key, change),
        })
    }
    last = last.then(batch)
    await last
    return isWanted() ? files.value.filter(({ key }) => keys.includes(key)) : null
  }

  function add(list: readonly ChosenFile[]) {
    const isNew = !files.value.some(isUnderWay)
    const staying = files.value.filter((old) => {
      if (old.state !== 'failed') return !isNew
      const isAgain = list.some((file) => isChosenAgain(old, chosen.get(old.key), file))
      if (isAgain) chosen.delete(old.key)
      return !isAgain
    })
    const added = list.map((file): OrderFile => {
      chosen.set((lastKey += 1), file)
      const { name, size } = file
      return { key: lastKey, name, size, state: 'waiting', text: '', hint: null, isOld: false }
    })
    files.value = [...added, ...staying.map((old) => (isNew ? { ...old, isOld: true } : old))]
    return enqueue(added.map(({ key }) => key))
  }

  return Object.freeze({
    files,
    underWay: () => files.value.filter(isUnderWay),
    add,
    /** Uploads the failed ones among these files again. */
    retry(keys: readonly number[]) {
      const again = files.value.filter(({ key, state }) => state === 'failed' && keys.includes(key))
      for (const { key } of again) mark(key, { state: 'waiting', text: '', isOld: false })
      return enqueue(again.map(({ key }) => key))
    },
    /** Clears the queue for the next person. A file that is being sent right now is still sent. */
    reset() {
      turn.next()
      chosen.clear()
      files.value = []
    },
  })
}
export type OrderQueue = ReturnType<typeof createOrderQueue>
