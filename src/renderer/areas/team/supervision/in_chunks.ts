import { num, obj } from '../../../../core/tools/readers'
import type { ApiResult } from '../../../../shared/records'

export interface Sent {
  /** The ids in all chunks that the service accepted. */
  readonly reached: readonly number[]
  readonly responses: readonly unknown[]
  readonly refusal: ApiResult | null
}

/**
 * Sends task ids in chunks of `chunkSize`, and stops at the first chunk that fails. Returns null if
 * `isSame` returns false after a chunk: the user, or whom they view the client as, has changed.
 */
export async function sendInChunks(
  ids: readonly number[],
  chunkSize: number,
  send: (chunk: readonly number[]) => Promise<ApiResult>,
  isSame: () => boolean,
): Promise<Sent | null> {
  const responses: unknown[] = []
  for (let at = 0; at < ids.length; at += chunkSize) {
    const response = await send(ids.slice(at, at + chunkSize))
    if (!isSame()) return null
    if (!response.ok) return { reached: ids.slice(0, at), responses, refusal: response }
    responses.push(response.data)
  }
  return { reached: ids, responses, refusal: null }
}

/** Adds up the field `name` of all responses; a missing value counts as 0. */
export const sumOf = (responses: readonly unknown[], name: string): number =>
  responses.reduce<number>((sum, response) => sum + (num(obj(response)?.[name]) ?? 0), 0)
