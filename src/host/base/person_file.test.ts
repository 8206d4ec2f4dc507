import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { retryWhileLocked } from './locked_file'
import { createPersonFile } from './person_file'
import { createTextFile } from './text_file'
import type { TextFile } from './text_file'

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'preferences-'))
})
afterEach(() => {
  rmSync(folder, { recursive: true })
})

const parse = (value: unknown) => (typeof value === 'string' ? value : null)
const fileWith = (text: string) => {
  const path = join(folder, 'prefs.json')
  writeFileSync(path, text)
  return createTextFile(path)
}
const to = (prefs: string) => () => prefs

test('with an empty, truncated or invalid settings file, defaults apply and new settings can be saved', async () => {
  for (const text of ['', '{"A":"re', '[]', 'null', '7', '{"A":5}', '{"__proto__":"x"}']) {
    const prefs = createPersonFile(fileWith(text), parse, 'default')
    expect([prefs.get('A'), prefs.get('toString'), prefs.get(null)]).toEqual([
      'default',
      'default',
      'default',
    ])
    expect(await prefs.update('A', to('mine'))).toBe(true)
    expect(createPersonFile(createTextFile(join(folder, 'prefs.json')), parse, '').get('A')).toBe(
      'mine',
    )
  }
})

test("saving one person's settings keeps the valid entries of other people", async () => {
  const file = fileWith('{"C":"old","A":"theirs","B":5}')
  const prefs = createPersonFile(file, parse, 'default')
  expect(await prefs.update(null, to('nobody'))).toBe(false)
  expect(await prefs.update('C', () => null)).toBe(false)
  expect(await prefs.update('C', to('new'))).toBe(true)
  expect(file.read()).toBe('{"A":"theirs","C":"new"}')
  expect(prefs.get('A')).toBe('theirs')
  expect(readdirSync(folder)).toEqual(['prefs.json'])
})

test('an interrupted or failed save leaves the stored settings unchanged', async () => {
  const path = join(folder, 'prefs.json')
  const prefs = createPersonFile(fileWith('{"A":"theirs","B":"old"}'), parse, 'default')
  expect(prefs.get('B')).toBe('old')
  // A temporary file left by a crash, then a full disk.
  writeFileSync(`${path}.new`, '{"A":"the')
  expect(createPersonFile(createTextFile(path), parse, '').get('A')).toBe('theirs')
  const full: TextFile = {
    ...createTextFile(path),
    write: () => {
      throw new Error('disk full')
    },
  }
  const onFullDisk = createPersonFile(full, parse, 'default')
  expect([await onFullDisk.update('B', to('new')), onFullDisk.get('B')]).toEqual([false, 'old'])
  expect(readFileSync(path, 'utf8')).toBe('{"A":"theirs","B":"old"}')
  expect(await prefs.update('B', to('new'))).toBe(true)
  expect(readFileSync(path, 'utf8')).toBe('{"A":"theirs","B":"new"}')
})

test('while the settings file is locked, defaults apply and saving fails', async () => {
  const real = fileWith('{"A":"theirs","B":"mine"}')
  let locked = true
  const file: TextFile = {
    ...real,
    read: () => {
      if (locked) throw new Error('EBUSY')
      return real.read()
    },
  }
  const prefs = createPersonFile(file, parse, 'default')
  expect([prefs.get('B'), await prefs.update('B', to('new'))]).toEqual(['default', false])
  locked = false
  expect(prefs.get('B')).toBe('mine')
})

const failing = (code: string) => Object.assign(new Error(code), { code })

test('a file operation is retried while the file is locked, not after other errors', async () => {
  const step = vi
    .fn(() => 'done')
    .mockImplementationOnce(() => {
      throw failing('EBUSY')
    })
    .mockRejectedValueOnce(failing('EPERM') as never)
  expect(await retryWhileLocked(step)).toBe('done')
  expect(step).toHaveBeenCalledTimes(3)

  step.mockRejectedValueOnce(failing('ENOSPC') as never)
  await expect(retryWhileLocked(step)).rejects.toThrow('ENOSPC')
  expect(step).toHaveBeenCalledTimes(4)
})

test('changes made during a slow save are all saved, in their order', async () => {
  const real = fileWith('{"A":"0"}')
  const writes: (() => void)[] = []
  const slow: TextFile = {
    ...real,
    write: (text) =>
      new Promise((resolve) => writes.push(() => resolve(Promise.resolve(real.write(text))))),
  }
  const prefs = createPersonFile(slow, parse, '')
  const changes = ['1', '2'].map((more) => prefs.update('A', (own) => own + more))
  expect(prefs.get('A')).toBe('0')
  for (const count of [1, 2]) {
    await expect.poll(() => writes.length).toBe(count)
    writes.at(-1)?.()
  }
  expect(await Promise.all(changes)).toEqual([true, true])
  expect([prefs.get('A'), real.read()]).toEqual(['012', '{"A":"012"}'])
})
