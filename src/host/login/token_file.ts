/*
 * Keeps the encrypted token in one file of the data folder, retrying reads and deletions while it
 * is locked.
 */
import { readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { writeAtomically } from '../base/atomic_write'
import { retryWhileLocked } from '../base/locked_file'
import { createTokenStore } from './token_store'
import type { DataProtection, TokenFile } from './token_store'

const TOKEN_FILE = 'molvan_token.bin'

const tokenFileAt = (path: string): TokenFile => ({
  // Any remaining read error becomes null, the same as a missing file.
  read: () => retryWhileLocked(() => readFile(path)).catch(() => null),
  write: (bytes) => writeAtomically(path, bytes),
  // `force` makes removing a missing file succeed.
  remove: () => retryWhileLocked(() => rm(path, { force: true })),
})

/** The token store with its file in the client's data folder. */
export const createSecureTokenStore = (userData: string, protection: DataProtection) =>
  createTokenStore(protection, tokenFileAt(join(userData, TOKEN_FILE)), { now: Date.now })
