import { shallowReactive } from 'vue'
import { idOf, isObj, validEntries, list, obj } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'
import { readStorageJson, writeStorage } from '../../../base/local_storage'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { createRequestRunner } from '../../../base/requests/request_runner'

interface Entry {
  /** The typed figures by field key. */
  readonly texts: Readonly<Record<string, string>>
  /** Why the figures couldn't be submitted; cleared when one of them changes. */
  readonly problem: string
}

const NOTHING: Entry = Object.freeze({ texts: {}, problem: '' })

const STORAGE_KEY = 'oa_verification_written'

function readEntry(value: unknown): [number, Entry] | null {
  const [key, entry] = list(value)
  const id = idOf(key)
  if (id === null || !isObj(entry)) return null
  const texts = Object.entries(obj(entry.texts) ?? {}).map(([field, typed]) => [field, text(typed)])
  return [id, { texts: Object.fromEntries(texts), problem: text(entry.problem) }]
}

function storedEntriesOf(person: string) {
  const stored = obj(readStorageJson(STORAGE_KEY))
  return stored?.person === person ? validEntries(stored.entries, readEntry) : []
}

function createFigureDrafts(person: string, who: () => unknown) {
  const entries = shallowReactive(new Map(storedEntriesOf(person)))
  const entryOf = (id: number) => entries.get(id) ?? NOTHING
  const save = () =>
    void writeStorage(STORAGE_KEY, JSON.stringify({ person, entries: [...entries] }))

  return Object.freeze({
    person,
    /** Sends the answers. Outlives the screen, so that no answer can be submitted twice. */
    runner: createRequestRunner(who),
    entryOf,
    write(id: number, key: string, typed: string) {
      const { texts } = entryOf(id)
      if ((texts[key] ?? '') === typed) return
      entries.set(id, { texts: { ...texts, [key]: typed }, problem: '' })
      save()
    },
    refuse(id: number, problem: string) {
      entries.set(id, { ...entryOf(id), problem })
      save()
    },
    /** Deletes the drafts of questions that have been answered. */
    forget(ids: readonly number[]) {
      if (ids.filter((id) => entries.delete(id)).length > 0) save()
    },
  })
}
export type FigureDrafts = ReturnType<typeof createFigureDrafts>

let latest: FigureDrafts | null = null

/**
 * The drafts of a person's answers, by question. Drafts are stored on this computer until they are
 * submitted, or until another person types figures.
 */
export function figureDraftsOf({ person, who }: Pick<ScreenDeps, 'person' | 'who'>): FigureDrafts {
  const name = person()?.person_no ?? ''
  if (latest?.person !== name) latest = createFigureDrafts(name, who)
  return latest
}
