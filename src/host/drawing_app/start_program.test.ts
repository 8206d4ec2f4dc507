/*
 * Starts real files from a temporary folder and checks how `spawnExe` turns the system's error
 * codes into results and log lines.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { spawnExe } from './start_program'

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'program-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

// Columns: title, file mode (null creates no file), result, log lines. Without execute permission
// the file still exists, which makes the result `blocked` and not `missing`.
test.for([
  ['exists', 0o755, 'ok', []],
  ['is not executable', 0o644, 'blocked', ['Pixora 澜图工坊启动程序报错：错误码 EACCES']],
  ['does not exist', null, 'missing', ['Pixora 澜图工坊启动程序报错：错误码 ENOENT']],
] as const)(
  'starting a program that %s returns $2, and any error code is logged',
  async ([, mode, result, lines], { skip }) => {
    skip(mode !== null && process.platform === 'win32', "Windows can't run the shell script")
    const path = join(folder, 'program.exe')
    if (mode !== null) writeFileSync(path, '#!/bin/sh\n', { mode })
    const logged: string[] = []
    expect(await spawnExe(path, ['--flag'], (text) => logged.push(text))).toBe(result)
    expect(logged).toEqual(lines)
  },
)
