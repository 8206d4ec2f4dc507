/** Creates pseudo-random numbers. The same seed always gives the same sequence. */
export function createRandom(seed: number) {
  let state = seed >>> 0

  function next() {
    state = (state + 0x9e3779b9) >>> 0
    let mixed = Math.imul(state ^ (state >>> 16), 0x21f0aaad)
    mixed = Math.imul(mixed ^ (mixed >>> 15), 0x735a2d97)
    return ((mixed ^ (mixed >>> 15)) >>> 0) / 2 ** 32
  }

  const integer = (from: number, to: number) => from + Math.floor(next() * (to - from + 1))

  return Object.freeze({
    next,
    /** A whole number; both ends are included. */
    integer,
    happens: (share: number) => next() < share,
    pick<T>(list: readonly T[]): T {
      const picked = list[integer(0, list.length - 1)]
      if (picked === undefined) throw new Error('nothing to pick from')
      return picked
    },
  })
}

export type Random = ReturnType<typeof createRandom>

/** Turns a text into a seed, so that each shop or person has its own random numbers. */
export function seedOf(text: string) {
  let seed = 7
  for (const sign of text) seed = (Math.imul(seed, 31) + (sign.codePointAt(0) ?? 0)) >>> 0
  return seed
}
