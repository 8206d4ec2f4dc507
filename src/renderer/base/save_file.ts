import { csvText } from '../../core/tools/csv'
import type { CsvOptions } from '../../core/tools/csv'
import type { SavedFile } from '../../shared/records'
import { toast } from './toasts'
import type { ShowToast } from './toasts'

/** A double click saves one file. */
const SAME_CLICK_MS = 1000

export interface SaveTexts {
  /** Said when the file is there; where it lies is added. */
  readonly done?: string
  /** Is told why the file could not be saved, in place of a toast. */
  readonly complain?: (text: string) => void
}

export interface SavingDeps {
  readonly save: (name: string, bytes: Uint8Array) => Promise<SavedFile>
  readonly toast: ShowToast
  /** Milliseconds on a clock that nobody sets. */
  readonly now: () => number
}

/** Words with a remark of their own keep it apart from where the file lies. */
const savedText = (done: string, name: string) =>
  `${done}${done.includes('；') ? '；' : '，'}见「下载」里的 ${name}`

export function createSaving({ save, toast, now }: SavingDeps) {
  let last = { name: '', at: 0, saved: Promise.resolve(false) }

  async function write(name: string, content: string | Uint8Array, texts: SaveTexts) {
    const { done = '已导出', complain = toast.error } = texts
    const bytes = typeof content === 'string' ? new TextEncoder().encode(content) : content
    const saved = await save(name, bytes).catch((error: Error): SavedFile => ({
      ok: false,
      reason: error.message,
    }))
    if (saved.ok) toast.success(savedText(done, saved.name))
    else {
      // Whoever tries again at once means it.
      if (last.name === name) last = { ...last, name: '' }
      complain(`没有保存到「下载」：${saved.reason}`)
    }
    return saved.ok
  }

  /** Saves a file among the person's downloads and says so. Answers whether it is there. */
  function saveFile(name: string, content: string | Uint8Array, texts: SaveTexts = {}) {
    if (name !== last.name || now() - last.at > SAME_CLICK_MS)
      last = { name, at: now(), saved: write(name, content, texts) }
    return last.saved
  }

  return Object.freeze({
    saveFile,
    /** Saves a table; the first row is the header. */
    saveCsv: (
      name: string,
      rows: Parameters<typeof csvText>[0],
      { done, complain, ...csv }: CsvOptions & SaveTexts = {},
    ) => saveFile(name, csvText(rows, csv), { done, complain }),
  })
}
export type Saving = ReturnType<typeof createSaving>

export const { saveFile, saveCsv } = createSaving({
  save: (name, bytes) => mv.saveFile(name, bytes),
  toast,
  now: () => performance.now(),
})
