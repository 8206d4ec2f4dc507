import { isObj, lookup } from '../../core/tools/readers'
import type { Rec } from '../../core/tools/readers'
import { retryWhileLocked } from './locked_file'
import { createQueue } from './queue'
import type { TextFile } from './text_file'

/** An empty, torn or foreign file counts as one in which nobody has written yet. */
function entriesIn(text: string | null): Rec {
  try {
    const stored: unknown = JSON.parse(text ?? '')
    return isObj(stored) ? stored : {}
  } catch {
    return {}
  }
}

/**
 * One record for each person who uses this computer, in one file. Nobody signed in is
 * `null`: they get the defaults, and nothing is stored for them.
 */
export function createPersonFile<Prefs>(
  file: TextFile,
  parse: (value: unknown) => Prefs | null,
  defaults: Prefs,
) {
  let remembered: { readonly person: string; readonly prefs: Prefs } | null = null
  const inTurn = createQueue()

  const prefsIn = (entries: Rec, person: string) => parse(lookup(entries, person)) ?? defaults

  function load(person: string): Prefs {
    const prefs = prefsIn(entriesIn(file.read()), person)
    remembered = { person, prefs }
    return prefs
  }

  /** Entries of others stay as they are, if they can still be read. */
  async function store(person: string, change: (prefs: Prefs) => Prefs | null): Promise<boolean> {
    const entries = entriesIn(await retryWhileLocked(file.read))
    const prefs = change(prefsIn(entries, person))
    if (prefs === null) return false
    const others = Object.entries(entries).filter(
      ([key, entry]) => key !== person && parse(entry) !== null,
    )
    await file.write(JSON.stringify(Object.fromEntries([...others, [person, prefs]])))
    remembered = { person, prefs }
    return true
  }

  return Object.freeze({
    get(person: string | null): Prefs {
      if (person === null) return defaults
      if (remembered?.person === person) return remembered.prefs
      try {
        return load(person)
      } catch {
        return defaults
      }
    },
    /**
     * Stores what `change` makes of the person's record. False when it makes nothing of it, or
     * when nothing was stored; what was there before then still counts.
     */
    async update(person: string | null, change: (prefs: Prefs) => Prefs | null): Promise<boolean> {
      if (person === null) return false
      return inTurn(() => store(person, change)).catch(() => false)
    },
  })
}
