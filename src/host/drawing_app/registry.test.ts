/*
 * Points `SystemRoot` at a temporary folder, so that `regQuery` finds a shell script, or nothing
 * it can run, in place of the real tool.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { PIXORA_KEY, regQuery } from './registry'

let root: string
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'registry-'))
  // Takes effect because `regQuery` reads the variable on each call, not on import.
  vi.stubEnv('SystemRoot', root)
})
afterEach(() => {
  vi.unstubAllEnvs()
  rmSync(root, { recursive: true })
})

test('regQuery returns the output of reg.exe, or null for a missing key', async ({ skip }) => {
  skip(process.platform === 'win32', "Windows can't run the shell script")
  mkdirSync(join(root, 'System32'))
  // `$1` is `query` and `$2` the key. For `b` the comparison fails, so the script exits with an
  // error and `regQuery` returns null.
  const script = '#!/bin/sh\n[ "$2" = a ] && echo found\n'
  writeFileSync(join(root, 'System32', 'reg.exe'), script, { mode: 0o755 })
  expect([await regQuery('a').then(String), await regQuery('b')]).toEqual(['found\n', null])
})

test("regQuery returns null if reg.exe can't be run", async () => {
  // With a file in place of the folder, starting the tool throws instead of emitting an error.
  writeFileSync(join(root, 'System32'), '')
  expect(await regQuery(PIXORA_KEY)).toBeNull()
})
