import { access, mkdir, open, rm } from 'node:fs/promises'
import type { FileHandle } from 'node:fs/promises'
import { join, parse } from 'node:path'
import type { SavedFile } from '../../shared/records'
import { errText } from './error_text'

export interface SavingDeps {
  /** The path of the person's downloads folder. */
  readonly folder: () => string
  readonly write?: (file: FileHandle, bytes: Uint8Array) => Promise<void>
}

/** Characters that Windows forbids in file names, and invisible ones that can disguise a name. */
const FORBIDDEN = /[\u0000-\u001f\u007f-\u009f\u200e\u200f\u202a-\u202e\u2066-\u2069<>:"/\\|?*]/g
/** Names that Windows reserves for devices, also with an extension, such as CON.csv. */
const DEVICE = /^(con|prn|aux|nul|(?:com|lpt)[\d¹²³])(?= *(?:\.|$))/i
const EDGES = /^[. ]+|[. ]+$/g
/** Maximum length before the extension: at 4 bytes per character, a name fits into 255 bytes. */
const MAX_STEM_LENGTH = 58

const REASONS: Readonly<Record<string, string>> = {
  ENOSPC: '磁盘已满',
  EDQUOT: '磁盘已满',
  EACCES: '没有写入这个文件夹的权限',
  EPERM: '没有写入这个文件夹的权限',
  EROFS: '这个磁盘只能读取',
  ENOENT: '找不到这个文件夹',
  EEXIST: '它不是文件夹',
  ENOTDIR: '它不是文件夹',
}

const codeOf = (error: unknown) =>
  error instanceof Error && 'code' in error ? String(error.code) : ''

/** Makes a file name that is valid on every system, split into stem and extension. */
export function fileNameOf(wanted: string) {
  const { name, ext } = parse(wanted.replace(FORBIDDEN, '_'))
  const stem = [...name.replace(EDGES, '')].slice(0, MAX_STEM_LENGTH).join('').replace(EDGES, '')
  return { stem: stem.replace(DEVICE, '$1_') || '文件', ext }
}

/** Saves exported files in the downloads folder, and never overwrites a file. */
export function createFileSaver({
  folder,
  write = (file, bytes) => file.writeFile(bytes),
}: SavingDeps) {
  /** Creates the file under the first free name: `a.csv`, `a (1).csv` and so on. */
  async function openFree(directory: string, { stem, ext }: ReturnType<typeof fileNameOf>) {
    for (let count = 0; ; count += 1) {
      const name = `${stem}${count > 0 ? ` (${count})` : ''}${ext}`
      try {
        return { name, file: await open(join(directory, name), 'wx') }
      } catch (error) {
        if (codeOf(error) !== 'EEXIST') throw error
      }
    }
  }

  return async function saveFile(wanted: string, bytes: Uint8Array | null): Promise<SavedFile> {
    try {
      if (bytes === null) throw new Error('文件没有内容')
      const downloads = folder()
      // On Windows, mkdir fails for the root of a drive, although it exists.
      await access(downloads).catch(() => mkdir(downloads, { recursive: true }))
      const { name, file } = await openFree(downloads, fileNameOf(wanted))
      try {
        await write(file, bytes).finally(() => file.close())
      } catch (error) {
        // A partial file could be mistaken for a complete one.
        await rm(join(downloads, name), { force: true }).catch(() => undefined)
        throw error
      }
      return { ok: true, name }
    } catch (error) {
      return { ok: false, reason: REASONS[codeOf(error)] ?? errText(error) }
    }
  }
}
