import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { createPersonFile } from './person_file'
import { createWholeFile } from './whole_file'
import type { WholeFile } from './whole_file'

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
  return createWholeFile(path)
}

test('a file that is empty, cut off or nonsense gives the defaults, and can be written again', () => {
  for (const text of ['', '{"A":"re', '[]', 'null', '7', '{"A":5}', '{"__proto__":"x"}']) {
    const prefs = createPersonFile(fileWith(text), parse, 'default')
    expect([prefs.get('A'), prefs.get('toString'), prefs.get(null)]).toEqual([
      'default',
      'default',
      'default',
    ])
    expect(prefs.set('A', 'mine')).toBe(true)
    expect(createPersonFile(createWholeFile(join(folder, 'prefs.json')), parse, '').get('A')).toBe(
      'mine',
    )
  }
})

test('a write keeps what others can still use', () => {
  const file = fileWith('{"C":"old","A":"theirs","B":5}')
  const prefs = createPersonFile(file, parse, 'default')
  expect(prefs.set(null, 'nobody')).toBe(false)
  expect(prefs.set('C', 'new')).toBe(true)
  expect(file.read()).toBe('{"A":"theirs","C":"new"}')
  expect(prefs.get('A')).toBe('theirs')
  expect(readdirSync(folder)).toEqual(['prefs.json'])
})

test('a write that dies half-way loses nothing', () => {
  const path = join(folder, 'prefs.json')
  const prefs = createPersonFile(fileWith('{"A":"theirs","B":"old"}'), parse, 'default')
  expect(prefs.get('B')).toBe('old')
  // What a crash left behind, then a disk on which no draft can be written.
  writeFileSync(`${path}.new`, '{"A":"the')
  expect(createPersonFile(createWholeFile(path), parse, '').get('A')).toBe('theirs')
  const full: WholeFile = {
    ...createWholeFile(path),
    write: () => {
      throw new Error('disk full')
    },
  }
  const onFullDisk = createPersonFile(full, parse, 'default')
  expect([onFullDisk.set('B', 'new'), onFullDisk.get('B')]).toEqual([false, 'old'])
  expect(readFileSync(path, 'utf8')).toBe('{"A":"theirs","B":"old"}')
  expect(prefs.set('B', 'new')).toBe(true)
  expect(readFileSync(path, 'utf8')).toBe('{"A":"theirs","B":"new"}')
})

test('a file that is locked for a moment is neither forgotten nor overwritten', () => {
  const real = fileWith('{"A":"theirs","B":"mine"}')
  let locked = true
  const file: WholeFile = {
    ...real,
    read: () => {
      if (locked) throw new Error('EBUSY')
      return real.read()
    },
  }
  const prefs = createPersonFile(file, parse, 'default')
  expect([prefs.get('B'), prefs.set('B', 'new')]).toEqual(['default', false])
  locked = false
  expect(prefs.get('B')).toBe('mine')
})
