import { mkdir, open, rm } from 'node:fs/promises'
import type { FileHandle } from 'node:fs/promises'
import { join, parse } from 'node:path'
import type { SavedFile } from '../../shared/records'
import { errText } from './error_text'

export interface SavingDeps {
  /** Where the person's own files go. */
  readonly folder: () => string
  readonly write?: (file: FileHandle, bytes: Uint8Array) => Promise<void>
}

/** Signs that some system takes for more than a part of a name. */
const FORBIDDEN = /[\u0000-\u001f\u007f-\u009f\u200e\u200f\u202a-\u202e\u2066-\u2069<>:"/\\|?*]/g
/** What stands for a device on Windows, whatever follows the first dot. */
const DEVICE = /^(con|prn|aux|nul|(?:com|lpt)[\d¹²³])(?= *(?:\.|$))/i
const EDGES = /^[. ]+|[. ]+$/g
/** With four bytes each, a count and an ending they still fit into 255. */
const LONGEST = 58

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

/** A name that every system takes, as a stem and its ending. */
export function fileNameOf(wanted: string) {
  const { name, ext } = parse(wanted.replace(FORBIDDEN, '_'))
  const stem = [...name.replace(EDGES, '')].slice(0, LONGEST).join('').replace(EDGES, '')
  return { stem: stem.replace(DEVICE, '$1_') || '文件', ext }
}

/** Saves what a page exports among the person's downloads, and never in place of another file. */
export function createFileSaver({
  folder,
  write = (file, bytes) => file.writeFile(bytes),
}: SavingDeps) {
  /** Opens the first name that is still free. */
  async function openFree(place: string, { stem, ext }: ReturnType<typeof fileNameOf>) {
    for (let count = 0; ; count += 1) {
      const name = `${stem}${count > 0 ? ` (${count})` : ''}${ext}`
      try {
        return { name, file: await open(join(place, name), 'wx') }
      } catch (error) {
        if (codeOf(error) !== 'EEXIST') throw error
      }
    }
  }

  return async function saveFile(wanted: string, bytes: Uint8Array | null): Promise<SavedFile> {
    try {
      if (bytes === null) throw new Error('文件没有内容')
      const place = folder()
      await mkdir(place, { recursive: true })
      const { name, file } = await openFree(place, fileNameOf(wanted))
      try {
        await write(file, bytes).finally(() => file.close())
      } catch (error) {
        // Half a file would pass for the whole one.
        await rm(join(place, name), { force: true }).catch(() => undefined)
        throw error
      }
      return { ok: true, name }
    } catch (error) {
      return { ok: false, reason: REASONS[codeOf(error)] ?? errText(error) }
    }
  }
}
