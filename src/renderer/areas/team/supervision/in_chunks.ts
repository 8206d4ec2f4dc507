import { num, obj } from '../../../../core/tools/readers'
import type { ApiResult } from '../../../../shared/records'

export interface Sent {
  /** Those whose piece the service has taken, with its responses. */
  readonly reached: readonly number[]
  readonly responses: readonly unknown[]
  readonly refusal: ApiResult | null
}

/**
 * Sends a long list of tasks in pieces that the service takes, up to the first one that it refuses.
 * Null when somebody else has signed in meanwhile.
 */
export async function sendInChunks(
  ids: readonly number[],
  most: number,
  send: (piece: readonly number[]) => Promise<ApiResult>,
  isSame: () => boolean,
): Promise<Sent | null> {
  const responses: unknown[] = []
  for (let at = 0; at < ids.length; at += most) {
    const response = await send(ids.slice(at, at + most))
    if (!isSame()) return null
    if (!response.ok) return { reached: ids.slice(0, at), responses, refusal: response }
    responses.push(response.data)
  }
  return { reached: ids, responses, refusal: null }
}

/** Adds up what the responses count under this name; a missing figure counts as none. */
export const sumOf = (responses: readonly unknown[], name: string): number =>
  responses.reduce<number>((sum, response) => sum + (num(obj(response)?.[name]) ?? 0), 0)
