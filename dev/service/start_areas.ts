/*
 * Builds each area found under `areas/` once. An area that needs another calls `use` while it
 * starts, which builds that one first and hands the same object to later callers, so the order of
 * files doesn't matter.
 */
import type { Area, AreaContext, Started } from './area'
import type { Viewer } from './calls'
import { createRouter } from './router'

const AREAS = Object.values(
  import.meta.glob<Area>('./areas/*/area.ts', { eager: true, import: 'area' }),
)

/** Starts all areas with fresh sample data. All their routes need a login. */
export function startAreas(deps: Omit<AreaContext, 'use'>) {
  const started = new Map<Area, Started | null>()

  function use<Offered extends Started>(area: Area<Offered>): Offered {
    const known = started.get(area)
    if (known === null) throw new Error('two areas of the service use each other')
    if (known !== undefined) return known as Offered
    // Null marks an area that is still starting: if A uses B and B uses A, the second request for
    // A finds null and throws instead of recursing.
    started.set(area, null)
    const offered = area({ ...deps, use })
    started.set(area, offered)
    return offered
  }

  const all = AREAS.map(use)
  return Object.freeze({
    use,
    find: createRouter(...all.map(({ routes }) => routes)),
    settle: (viewer: Viewer) => all.forEach(({ settle }) => settle?.(viewer)),
  })
}
