import { isObj, own } from '../../core/tools/readers'
import type { Rec } from '../../core/tools/readers'
import type { WholeFile } from './whole_file'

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
  file: WholeFile,
  parse: (value: unknown) => Prefs | null,
  defaults: Prefs,
) {
  let remembered: { readonly person: string; readonly prefs: Prefs } | null = null

  function load(person: string): Prefs {
    const prefs = parse(own(entriesIn(file.read()), person)) ?? defaults
    remembered = { person, prefs }
    return prefs
  }

  /** Entries of others stay as they are, if they can still be read. */
  function store(person: string, prefs: Prefs) {
    const others = Object.entries(entriesIn(file.read())).filter(
      ([key, entry]) => key !== person && parse(entry) !== null,
    )
    file.write(JSON.stringify(Object.fromEntries([...others, [person, prefs]])))
    remembered = { person, prefs }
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
    /** False when nothing was stored; what was there before then still counts. */
    set(person: string | null, prefs: Prefs): boolean {
      if (person === null) return false
      try {
        store(person, prefs)
        return true
      } catch {
        return false
      }
    },
    /** Reads the file again before the next answer. */
    forget() {
      remembered = null
    },
  })
}

export type PersonFile<Prefs> = ReturnType<typeof createPersonFile<Prefs>>
