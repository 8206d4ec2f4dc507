/** Files that were chosen together, from the first look at them to the service's answer. */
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

/** A file as the browser hands it over. */
export type ChosenFile = Pick<File, 'name' | 'size' | 'lastModified' | 'arrayBuffer'>

/** What the service expects at the moment. */
export interface OrderTerms {
  readonly maxMb: number
  /** The shops by seller. */
  readonly shops: Readonly<Record<string, string>>
  readonly seal: (file: Bytes) => Promise<Bytes>
}

export interface OrderBatchDeps {
  /** A text says why nothing can be sent. */
  readonly terms: () => Promise<OrderTerms | string>
  readonly digest: (file: Bytes) => Promise<string>
  /** What the service says of those digests that it knows already. */
  readonly known: (digests: readonly string[]) => Promise<ReadonlyMap<string, string>>
  readonly hint: (file: Bytes, shops: OrderTerms['shops']) => Promise<OrderHint | null>
  readonly send: (file: OrderSendInput) => Promise<ApiResult>
}

export interface OrderBatch {
  readonly files: readonly { readonly key: number; readonly file: ChosenFile }[]
  readonly mark: (key: number, change: Partial<OrderFile>) => void
  /** False once nobody is left for whom to send. */
  readonly isWanted: () => boolean
}

async function read(file: ChosenFile): Promise<Bytes | OrderFileEnd> {
  try {
    return new Uint8Array(await file.arrayBuffer())
  } catch (error) {
    // Saved since it was chosen; one that is only away tells another reason, and may come back.
    const isChanged = error instanceof Error && error.name === 'NotReadableError'
    return failed(isChanged ? CHANGED : READ_FAIL)
  }
}

/**
 * Digests all files first, so that one question tells which of them the service has, then sends the
 * others one by one. Each is read twice: only one is ever held in memory.
 */
export async function sendBatch(deps: OrderBatchDeps, { files, mark, isWanted }: OrderBatch) {
  const terms = await deps.terms().catch(() => UNEXPECTED)
  if (typeof terms === 'string') {
    for (const { key } of files) mark(key, failed(terms))
    return
  }
  const { maxMb, shops, seal } = terms
  const digests = new Map<number, string>()
  /** The files on their way or arrived, by digest. */
  const taken = new Set<string>()
  /** Whether the last file got no answer at all. */
  let isSilent = false

  async function look(key: number, file: ChosenFile): Promise<OrderFileEnd | null> {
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
    isSilent = response.status === 0
    return endOf(response)
  }

  /** Why the files that are left would only wait in vain, minutes for each of them. */
  async function lostTouch(): Promise<string | null> {
    if (!isSilent) return null
    isSilent = false
    const now = await deps.terms().catch(() => UNEXPECTED)
    return typeof now === 'string' ? now : null
  }

  async function send(key: number, file: ChosenFile, known: ReadonlyMap<string, string>) {
    const digest = digests.get(key)
    if (digest === undefined) return null
    const message = known.get(digest)
    if (message !== undefined) return dup(knownText(message))
    if (taken.has(digest)) return dup(SAME_AS_OTHER)
    const bytes = await read(file)
    if (!(bytes instanceof Uint8Array)) return bytes
    if ((await deps.digest(bytes)) !== digest) return failed(CHANGED)
    const end = await sealAndSend(key, file, bytes, digest)
    if (end?.state !== 'failed') taken.add(digest)
    return end
  }

  async function each(step: (key: number, file: ChosenFile) => Promise<OrderFileEnd | null>) {
    for (const { key, file } of files) {
      if (!isWanted()) return
      const end = await step(key, file).catch(() => failed(UNEXPECTED))
      if (end !== null) mark(key, end)
    }
  }

  await each(look)
  if (digests.size === 0 || !isWanted()) return
  const known = await deps.known([...new Set(digests.values())]).catch(() => new Map())
  let lost: string | null = null
  await each(async (key, file) => {
    lost ??= await lostTouch()
    return lost === null || !digests.has(key) ? send(key, file, known) : failed(lost)
  })
}
