/*
 * Checks what saving writes, which toasts it shows and when a repeated save counts as a double
 * click. `open` builds a separate saver for each test, with a recorded toast, a list of written
 * files and a clock that moves only when the test sets it.
 */
import { expect, test } from 'vitest'
import type { SavedFile } from '../../shared/records'
import { recordToasts } from './model_kit/testing'
import { createSaving } from './save_file'

/**
 * Each write takes the next of `results`; once they run out, it succeeds under the requested name.
 */
function open(...results: SavedFile[]) {
  const { recorded, toast } = recordToasts()
  const savedFiles: string[] = []
  const clock = { now: 0 }
  const saving = createSaving({
    save(name, bytes) {
      savedFiles.push(`${name} ${new TextDecoder().decode(bytes)}`)
      return Promise.resolve(results.shift() ?? { ok: true, name })
    },
    toast,
    now: () => clock.now,
  })
  return { ...saving, recorded, savedFiles, clock }
}

test('the toast for a saved file shows its folder and its actual name', async () => {
  const { saveFile, saveCsv, recorded, savedFiles } = open({ ok: true, name: '清单 (1).csv' })
  expect(await saveFile('清单.csv', new Uint8Array([65]), { done: '已导出 12 件' })).toBe(true)
  await saveCsv('表.csv', [['甲']], { done: '已导出 200 行；共 300 行', lastLineEnd: true })
  expect(savedFiles).toEqual(['清单.csv A', '表.csv "甲"\r\n'])
  expect(recorded).toEqual([
    'success: 已导出 12 件，见「下载」里的 清单 (1).csv',
    'success: 已导出 200 行；共 300 行；见「下载」里的 表.csv',
  ])
})

test('a double click saves one file, and a failed save can be repeated at once', async () => {
  const { saveFile, recorded, savedFiles, clock } = open({ ok: false, reason: '磁盘已满' })
  // The second call comes before the first write settles and gets the same promise: two results,
  // but one file and one toast.
  const both = [saveFile('清单.csv', '1'), saveFile('清单.csv', '1')]
  expect(await Promise.all(both)).toEqual([false, false])
  expect([savedFiles.length, recorded]).toEqual([1, ['error: 没有保存到「下载」：磁盘已满']])

  expect(await saveFile('清单.csv', '1')).toBe(true)
  // The retry was saved at 0, so 900 is still within the 1000 ms limit and writes nothing, while
  // 1001 is just past it.
  clock.now = 900
  await saveFile('清单.csv', '1')
  expect(savedFiles).toHaveLength(2)
  clock.now = 1001
  await saveFile('清单.csv', '1')
  expect(savedFiles).toHaveLength(3)
})

test('two files with the same name are both saved if their content differs', async () => {
  const { saveFile, savedFiles } = open()
  await Promise.all([saveFile('清单.csv', '1'), saveFile('清单.csv', '2')])
  expect(savedFiles).toEqual(['清单.csv 1', '清单.csv 2'])
})
