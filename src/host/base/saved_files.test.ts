import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { createFileSaver } from './saved_files'

const BYTES = new TextEncoder().encode('一,二')

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'saved-'))
})
afterEach(() => {
  rmSync(folder, { recursive: true })
})

test.each([
  ['执行情况.csv', '执行情况.csv'],
  ['补货 12/28 09:30 "急"?_明细.csv', '补货 12_28 09_30 _急___明细.csv'],
  ['../../.bashrc', '_.._.bashrc'],
  ['报表\u202Evsc.exe', '报表_vsc.exe'],
  ['CON.csv', 'CON_.csv'],
  ['CON .x.csv', 'CON_ .x.csv'],
  ['.CON', 'CON_'],
  ['COM¹', 'COM¹_'],
  [' . .csv', '文件.csv'],
  ['', '文件'],
  [`${'🧣'.repeat(300)}.csv`, `${'🧣'.repeat(58)}.csv`],
])('%j is saved as %j, and a second file of that name gets a number', async (wanted, name) => {
  const saveFile = createFileSaver({ folder: () => folder })
  expect(await saveFile(wanted, BYTES)).toEqual({ ok: true, name })
  const second = await saveFile(wanted, BYTES.subarray(0, 3))
  expect(second).toEqual({ ok: true, name: name.replace(/(\.\w+)?$/, ' (1)$1') })
  expect(readFileSync(join(folder, name), 'utf8')).toBe('一,二')
  expect(readdirSync(folder)).toHaveLength(2)
})

test('a file that fails to save leaves no partial copy, and the reason is reported', async () => {
  writeFileSync(join(folder, '清单.csv'), 'theirs')
  const full = createFileSaver({
    folder: () => folder,
    async write(file, bytes) {
      await file.write(bytes, 0, 2)
      throw Object.assign(new Error('ENOSPC: no space left'), { code: 'ENOSPC' })
    },
  })
  expect(await full('清单.csv', BYTES)).toEqual({ ok: false, reason: '磁盘已满' })
  expect(readdirSync(folder)).toEqual(['清单.csv'])
  expect(readFileSync(join(folder, '清单.csv'), 'utf8')).toBe('theirs')
})
