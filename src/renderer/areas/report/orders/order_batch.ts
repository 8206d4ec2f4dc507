/** Uploads files that were chosen together: checks, encrypts and sends them. */
import type { OrderSendInput } from '../../../../shared/order_upload'
import type { ApiResult } from '../../../../shared/records'
import {
  CHANGED,
  dup,
  ENCRYPT_FAIL,
  endOf,
  failed,
  fileProblem,
  invalid,
  knownText,
  READ_FAIL,
  SAME_AS_OTHER,
  UNEXPECTED,
} from './order_file'
import type { OrderFile, OrderFileEnd } from './order_file'
import type { OrderHint } from './workbook/orders'

type Bytes = Uint8Array<ArrayBuffer>

/** The part of the browser's `File` that an upload needs. */
export type ChosenFile = Pick<File, 'name' | 'size' | 'lastModified' | 'arrayBuffer'>

/** The service's current upload settings. */
export interface OrderTerms {
  readonly maxMb: number
  /** Shop codes by seller name. */
  readonly shops: Readonly<Record<string, string>>
  readonly seal: (file: Bytes) => Promise<Bytes>
}

export interface OrderBatchDeps {
  /** Loads the upload settings. Resolves to the reason, as a text, if uploading is impossible. */
  readonly terms: () => Promise<OrderTerms | string>
  readonly digest: (file: Bytes) => Promise<string>
  /** Asks the service which of these files it already has. Resolves to its messages by digest. */
  readonly known: (digests: readonly string[]) => Promise<ReadonlyMap<string, string>>
  readonly hint: (file: Bytes, shops: OrderTerms['shops']) => Promise<OrderHint | null>
  readonly send: (file: OrderSendInput) => Promise<ApiResult>
}

export interface OrderBatch {
  readonly files: readonly { readonly key: number; readonly file: ChosenFile }[]
  readonly mark: (key: number, change: Partial<OrderFile>) => void
  /** False once the queue has been reset, for example for another person. */
  readonly isWanted: () => boolean
}

async function read(file: ChosenFile): Promise<Bytes | OrderFileEnd> {
  try {
    return new Uint8Array(await file.arrayBuffer())
  } catch (error) {
    // A file that was changed after it was chosen throws a NotReadableError. Other errors may be
    // temporary.
    const isChanged = error instanceof Error && error.name === 'NotReadableError'
    return failed(isChanged ? CHANGED : READ_FAIL)
  }
}

/**
 * Computes the digests of all valid files, asks the service which of them it already has, and
 * uploads the rest one by one. Each file is read again for its upload, so that only one at a time
 * is in memory.
 */
export async function sendBatch(deps: OrderBatchDeps, { files, mark, isWanted }: OrderBatch) {
  const terms = await deps.terms().catch(() => UNEXPECTED)
  if (typeof terms === 'string') {
    for (const { key } of files) mark(key, failed(terms))
    return
  }
  const { maxMb, shops, seal } = terms
  const digests = new Map<number, string>()
  /** Digests of the files that were uploaded in this batch, to skip duplicates. */
  const arrived = new Set<string>()
  /** Set by an upload that got no response or was refused by the main process (status 0). */
  let hadNoResponse = false

  async function check(key: number, file: ChosenFile): Promise<OrderFileEnd | null> {
    const problem = fileProblem(file.name, file.size, maxMb)
    if (problem !== null) return invalid(problem)
    mark(key, { state: 'checking', text: '' })
    const bytes = await read(file)
    if (!(bytes instanceof Uint8Array)) return bytes
    const found = fileProblem(file.name, bytes.length, maxMb)
    if (found !== null) return invalid(found)
    digests.set(key, await deps.digest(bytes))
    return null
  }

  async function sealAndSend(key: number, { name }: ChosenFile, bytes: Bytes, sha256: string) {
    const hint = await deps.hint(bytes, shops)
    mark(key, { state: 'encrypting', text: '', hint })
    const cipher = await seal(bytes).catch(() => null)
    if (cipher === null) return failed(ENCRYPT_FAIL)
    if (!isWanted()) return null
    mark(key, { state: 'uploading' })
    const { shop = '', start = '', end = '' } = hint ?? {}
    const about = { name, size: bytes.length, sha256 }
    const hints = { hint_shop: shop, hint_start: start, hint_end: end }
    const response = await deps.send({ ...about, ...hints, cipher })
    hadNoResponse = response.status === 0
    return endOf(response)
  }

  /**
   * After an upload without a response, checks whether uploading is still possible. If not, returns
   * the reason, so that the remaining files fail at once instead of timing out one by one.
   */
  async function outageReason(): Promise<string | null> {
    if (!hadNoResponse) return null
    hadNoResponse = false
    const now = await deps.terms().catch(() => UNEXPECTED)
    return typeof now === 'string' ? now : null
  }

  async function send(key: number, file: ChosenFile, known: ReadonlyMap<string, string>) {
    const digest = digests.get(key)
    if (digest === undefined) return null
    const message = known.get(digest)
    if (message !== undefined) return dup(knownText(message))
    if (arrived.has(digest)) return dup(SAME_AS_OTHER)
    const bytes = await read(file)
    if (!(bytes instanceof Uint8Array)) return bytes
    if ((await deps.digest(bytes)) !== digest) return failed(CHANGED)
    const end = await sealAndSend(key, file, bytes, digest)
    if (end?.state !== 'failed') arrived.add(digest)
    return end
  }

  async function each(step: (key: number, file: ChosenFile) => Promise<OrderFileEnd | null>) {
    for (const { key, file } of files) {
      if (!isWanted()) return
      const end = await step(key, file).catch(() => failed(UNEXPECTED))
      if (end !== null) mark(key, end)
    }
  }

  await each(check)
  if (digests.size === 0 || !isWanted()) return
  const known = await deps.known([...new Set(digests.values())]).catch(() => new Map())
  let outage: string | null = null
  await each(async (key, file) => {
    outage ??= await outageReason()
    return outage === null || !digests.has(key) ? send(key, file, known) : failed(outage)
  })
}
