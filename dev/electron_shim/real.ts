import type { EventEmitter } from 'node:events'

/** What may stand for a thing of the real shell: any part of it, with its own types. */
export type PartOf<Real> = Partial<Omit<Real, keyof EventEmitter>>

/** Fails to compile when `Mine` offers a call that the real thing lacks. */
export type Known<Mine, Real extends Record<Exclude<keyof Mine, keyof EventEmitter>, unknown>> = [
  Mine,
  Real,
]
