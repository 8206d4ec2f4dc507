import { readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { replaceFile } from '../base/replace_file'
import { createTokenStore } from './token_store'
import type { DataProtection, TokenFile } from './token_store'

const TOKEN_FILE = 'molvan_token.bin'

function tokenFileAt(path: string): TokenFile {
  return {
    read() {
      try {
        return readFileSync(path)
      } catch {
        return null
      }
    },
    write: (bytes) => replaceFile(path, bytes),
    remove: () => rmSync(path, { force: true }),
  }
}

/** The token store in the person's own data folder. */
export const createSecureTokenStore = (userData: string, protection: DataProtection) =>
  createTokenStore(protection, tokenFileAt(join(userData, TOKEN_FILE)), { now: Date.now })
