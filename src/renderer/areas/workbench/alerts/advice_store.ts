/**
 * Stores advice on each kind of reminder, which the user has pasted from an AI assistant. It is kept
 * on this computer only. Unsaved drafts have a separate store.
 */
import { shallowRef } from 'vue'
import { isObj, lookup } from '../../../../core/tools/readers'
import { text, trimmed } from '../../../../core/tools/shapes'
import { readStorageJson, writeStorage } from '../../../base/local_storage'

export interface Advice {
  readonly text: string
  /** When it was saved. */
  readonly at: string
}
type Entries = Readonly<Record<string, Advice>>

/** Each kind of reminder has separate advice for each company, and for all companies together. */
export const adviceKeyOf = (company: string, kind: string) => `${company || 'all'}|${kind}`

const entriesOf = (stored: unknown): Entries =>
  Object.fromEntries(
    Object.entries(isObj(stored) ? stored : {}).flatMap(([key, entry]) => {
      const content = isObj(entry) ? trimmed(entry.text) : ''
      return content && isObj(entry) ? [[key, { text: content, at: text(entry.at) }]] : []
    }),
  )

export function createAdviceStore(name: string, now: () => number) {
  const entries = shallowRef(entriesOf(readStorageJson(name)))
  return Object.freeze({
    find: (key: string): Advice | null => lookup(entries.value, key) ?? null,
    /**
     * Saves a text; a blank one deletes the entry. Returns false if saving fails: the text is then
     * kept only until the screen is closed.
     */
    write(key: string, text: string): boolean {
      const changed = new Map(Object.entries(entries.value))
      if (text.trim()) changed.set(key, { text, at: new Date(now()).toISOString() })
      else changed.delete(key)
      entries.value = Object.fromEntries(changed)
      return writeStorage(name, JSON.stringify(entries.value))
    },
  })
}
export type AdviceStore = ReturnType<typeof createAdviceStore>
