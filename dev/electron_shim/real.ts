import type { EventEmitter } from 'node:events'

/** Any part of an Electron object, with Electron's own types. */
export type PartOf<Real> = Partial<Omit<Real, keyof EventEmitter>>

/** Fails to compile if `Mine` has a member that Electron's object lacks. */
export type Known<Mine, Real extends Record<Exclude<keyof Mine, keyof EventEmitter>, unknown>> = [
  Mine,
  Real,
]
