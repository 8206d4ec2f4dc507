/*
 * Reads the sources in `src` as text, builds a graph of their relative imports, and checks two
 * rules on it. `importsBy` makes the graph for single files or for groups of them, and `findCycle`
 * walks it depth first. The second test starts at imports that cross from one area to another and
 * follows the graph onwards, to find shared files that only their own area uses.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, normalize } from 'node:path'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'

const root = fileURLToPath(new URL('..', import.meta.url))
/**
 * Matches static, side-effect and dynamic imports, but only single-quoted paths that begin with a
 * dot, so packages never enter the graph.
 */
const IMPORT = /(?:from|import)\s*\(?\s*'(\.[^']+)'/g

/**
 * Maps each file in `src`, tests excluded, to the files that it imports. `nameOf` can group files,
 * such as by folder.
 */
function importsBy(nameOf: (file: string) => string) {
  const imports = new Map<string, Set<string>>()
  const files = readdirSync(join(root, 'src'), { recursive: true, encoding: 'utf8' })
  for (const file of files) {
    if (!/(?<!\.test)\.(ts|vue)$/.test(file)) continue
    // Imports are written without `.ts` but with `.vue`, so only `.ts` is cut: `core/a.ts` becomes
    // `core/a`, the name under which others import it.
    const own = nameOf(file.replace(/\.ts$/, ''))
    const others = imports.get(own) ?? new Set()
    for (const [, path = ''] of readFileSync(join(root, 'src', file), 'utf8').matchAll(IMPORT)) {
      const other = nameOf(normalize(join(dirname(file), path)))
      // Without this check, two files of one folder that import each other's neighbours would make
      // the folder a cycle of its own.
      if (other !== own) others.add(other)
    }
    imports.set(own, others)
  }
  return imports
}

/** The first import cycle as a list of names, or null. */
function findCycle(imports: ReadonlyMap<string, ReadonlySet<string>>): string[] | null {
  const cleared = new Set<string>()
  function walk(name: string, path: readonly string[]): string[] | null {
    const seen = path.indexOf(name)
    // With the path a, b, c and the name b, this returns b, c, b.
    if (seen >= 0) return [...path.slice(seen), name]
    if (cleared.has(name)) return null
    for (const other of imports.get(name) ?? []) {
      const cycle = walk(other, [...path, name])
      if (cycle) return cycle
    }
    // Nothing reachable from this name leads into a cycle, so later walks can skip it.
    cleared.add(name)
    return null
  }
  for (const name of imports.keys()) {
    const cycle = walk(name, [])
    if (cycle) return cycle
  }
  return null
}

const areaOf = (file: string) => /^renderer[\\/]areas[\\/][^\\/]+/.exec(file)?.[0] ?? file

test.each([
  ['file', (file: string) => file],
  ['folder', dirname],
  ['area', areaOf],
])('src: no %s is part of an import cycle', (_, nameOf) => {
  expect(findCycle(importsBy(nameOf))).toBeNull()
})

const isShared = (file: string) => /^renderer[\\/]areas[\\/][^\\/]+[\\/]shared[\\/]/.test(file)

test("every file in an area's `shared` folder is reached from outside that area", () => {
  const imports = importsBy((file) => file)
  const reached = new Set<string>()
  function reach(file: string) {
    if (reached.has(file)) return
    reached.add(file)
    imports.get(file)?.forEach(reach)
  }
  for (const [file, others] of imports)
    for (const other of others) if (areaOf(other) !== areaOf(file)) reach(other)
  expect([...imports.keys()].filter((file) => isShared(file) && !reached.has(file))).toEqual([])
})
