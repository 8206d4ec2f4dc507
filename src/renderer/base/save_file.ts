import { csvText } from '../../core/tools/csv'
import type { CsvOptions } from '../../core/tools/csv'
import type { SavedFile } from '../../shared/records'
import { toast } from './toasts'
import type { ShowToast } from './toasts'

/** Saving the same file again within this time counts as a double click. */
const SAME_CLICK_MS = 1000

export interface SaveTexts {
  /** Shown when the file has been saved, followed by its folder and name. */
  readonly done?: string
  /** Gets the reason if the file could not be saved. The default shows it as a toast. */
  readonly showError?: (text: string) => void
}

export interface SavingDeps {
  readonly save: (name: string, bytes: Uint8Array) => Promise<SavedFile>
  readonly toast: ShowToast
  /** Milliseconds of a clock that is never set back. */
  readonly now: () => number
}

/** Appends folder and file name to `done`, with the separator that `done` itself uses. */
const savedText = (done: string, name: string) =>
  `${done}${done.includes('；') ? '；' : '，'}见「下载」里的 ${name}`

const isSameContent = (one: Uint8Array, other: Uint8Array) =>
  one.length === other.length && one.every((byte, at) => byte === other[at])

export function createSaving({ save, toast, now }: SavingDeps) {
  let last = {
    name: '',
    bytes: new Uint8Array() as Uint8Array,
    at: 0,
    saved: Promise.resolve(false),
  }

  async function write(name: string, bytes: Uint8Array, texts: SaveTexts) {
    const { done = '已导出', showError = toast.error } = texts
    const saved = await save(name, bytes).catch((error: Error): SavedFile => ({
      ok: false,
      reason: error.message,
    }))
    if (saved.ok) toast.success(savedText(done, saved.name))
    else {
      // After a failure the next click is a retry, not a double click.
      if (last.bytes === bytes) last = { ...last, name: '' }
      showError(`没有保存到「下载」：${saved.reason}`)
    }
    return saved.ok
  }

  /** Saves a file to the downloads folder and shows the result. Resolves to true on success. */
  function saveFile(name: string, content: string | Uint8Array, texts: SaveTexts = {}) {
    const bytes = typeof content === 'string' ? new TextEncoder().encode(content) : content
    const isSameClick = name === last.name && now() - last.at <= SAME_CLICK_MS
    if (!isSameClick || !isSameContent(bytes, last.bytes))
      last = { name, bytes, at: now(), saved: write(name, bytes, texts) }
    return last.saved
  }

  return Object.freeze({
    saveFile,
    /** Saves a table as a CSV file. The first row is the header. */
    saveCsv: (
      name: string,
      rows: Parameters<typeof csvText>[0],
      { done, showError, ...csv }: CsvOptions & SaveTexts = {},
    ) => saveFile(name, csvText(rows, csv), { done, showError }),
  })
}
export type Saving = ReturnType<typeof createSaving>

export const { saveFile, saveCsv } = createSaving({
  save: (name, bytes) => mv.saveFile(name, bytes),
  toast,
  now: () => performance.now(),
})
