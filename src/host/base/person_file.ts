import { isObj, lookup } from '../../core/tools/readers'
import type { Rec } from '../../core/tools/readers'
import { retryWhileLocked } from './locked_file'
import { createQueue } from './queue'
import type { TextFile } from './text_file'

/** Parses the file's entries. An empty, truncated or invalid file has none. */
function entriesIn(text: string | null): Rec {
  try {
    const stored: unknown = JSON.parse(text ?? '')
    return isObj(stored) ? stored : {}
  } catch {
    return {}
  }
}

/**
 * Stores one record per person in a JSON file. While the person is unknown (`null`), `get` returns
 * the defaults and `update` saves nothing.
 */
export function createPersonFile<Prefs>(
  file: TextFile,
  parse: (value: unknown) => Prefs | null,
  defaults: Prefs,
) {
  let cached: { readonly person: string; readonly prefs: Prefs } | null = null
  const inTurn = createQueue()

  const prefsIn = (entries: Rec, person: string) => parse(lookup(entries, person)) ?? defaults

  function load(person: string): Prefs {
    const prefs = prefsIn(entriesIn(file.read()), person)
    cached = { person, prefs }
    return prefs
  }

  /** Saves the changed record, and keeps the valid entries of other people. */
  async function store(person: string, change: (prefs: Prefs) => Prefs | null): Promise<boolean> {
    const entries = entriesIn(await retryWhileLocked(file.read))
    const prefs = change(prefsIn(entries, person))
    if (prefs === null) return false
    const others = Object.entries(entries).filter(
      ([key, entry]) => key !== person && parse(entry) !== null,
    )
    await file.write(JSON.stringify(Object.fromEntries([...others, [person, prefs]])))
    cached = { person, prefs }
    return true
  }

  return Object.freeze({
    get(person: string | null): Prefs {
      if (person === null) return defaults
      if (cached?.person === person) return cached.prefs
      try {
        return load(person)
      } catch {
        return defaults
      }
    },
    /**
     * Saves the record that `change` returns. False if `change` returns null or saving fails; the
     * old record is kept then.
     */
    async update(person: string | null, change: (prefs: Prefs) => Prefs | null): Promise<boolean> {
      if (person === null) return false
      return inTurn(() => store(person, change)).catch(() => false)
    },
  })
}
