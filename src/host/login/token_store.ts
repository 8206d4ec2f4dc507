import { nonBlank, obj, str } from '../../core/tools/readers'
import { createQueue } from '../base/queue'

export interface Token {
  readonly access_token: string
  /** An ISO time. */
  readonly expires_at: string
}

/** Encryption by the operating system, tied to the person's system account. */
export interface DataProtection {
  readonly available: () => Promise<boolean>
  /** Electron's name for the keystore on Linux; the platform's name on other systems. */
  readonly keystore: () => string
  readonly encrypt: (text: string) => Promise<Uint8Array>
  readonly decrypt: (bytes: Uint8Array) => Promise<string>
}

/** One small file; `write` replaces it as a whole. */
export interface TokenFile {
  /** Null if the file is missing or can't be read. */
  readonly read: () => Promise<Uint8Array | null>
  readonly write: (bytes: Uint8Array) => Promise<void>
  readonly remove: () => Promise<void>
}

const UNPROTECTED = '系统加密不可用，登录信息不保存（不存明文）'
const NOT_STORED = '登录信息没能存到这台电脑上，请再点一次登录；还不行请找管理员'

/** Electron's names for keystores that may encrypt with a hard-coded key. */
const INSECURE_KEYSTORES = ['basic_text', 'unknown']

/** Reads a token. Null if it is malformed or has expired. */
export function readToken(raw: unknown, now: number): Token | null {
  const record = obj(raw)
  const access_token = nonBlank(record?.access_token)
  const expires_at = str(record?.expires_at)
  if (access_token === null || expires_at === null) return null
  return Date.parse(expires_at) > now ? Object.freeze({ access_token, expires_at }) : null
}

/** Stores the login between runs, always encrypted. */
export function createTokenStore(
  protection: DataProtection,
  file: TokenFile,
  { now }: { readonly now: () => number },
) {
  const inTurn = createQueue()
  const isProtected = async () =>
    (await protection.available()) && !INSECURE_KEYSTORES.includes(protection.keystore())

  async function decrypted(bytes: Uint8Array): Promise<Token | null> {
    try {
      return readToken(JSON.parse(await protection.decrypt(bytes)), now())
    } catch {
      return null
    }
  }

  async function store({ access_token, expires_at }: Token) {
    if (!(await isProtected())) throw new Error(UNPROTECTED)
    try {
      await file.write(await protection.encrypt(JSON.stringify({ access_token, expires_at })))
    } catch (cause) {
      throw new Error(NOT_STORED, { cause })
    }
  }

  return Object.freeze({
    /** Rejects with a message for the person if the token can't be stored. */
    save: (token: Token) => inTurn(() => store(token)),

    /** Loads the stored token. Deletes its file if the token is invalid or has expired. */
    async load(): Promise<Token | null> {
      const bytes = await file.read()
      if (bytes === null || !(await isProtected())) return null
      const token = await decrypted(bytes)
      // If the file is locked, the next start deletes it.
      if (token === null) await file.remove().catch(() => undefined)
      return token
    },

    clear: () => inTurn(file.remove),
  })
}

export type TokenStore = ReturnType<typeof createTokenStore>
