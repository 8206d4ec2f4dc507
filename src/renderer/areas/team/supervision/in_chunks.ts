import { num, obj } from '../../../../core/tools/readers'
import type { ApiResult } from '../../../../shared/records'

export interface Sent {
  /** Those whose piece the service has taken, with its answers. */
  readonly reached: readonly number[]
  readonly answers: readonly unknown[]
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
  const answers: unknown[] = []
  for (let at = 0; at < ids.length; at += most) {
    const answer = await send(ids.slice(at, at + most))
    if (!isSame()) return null
    if (!answer.ok) return { reached: ids.slice(0, at), answers, refusal: answer }
    answers.push(answer.data)
  }
  return { reached: ids, answers, refusal: null }
}

/** Adds up what the answers count under this name; a missing figure counts as none. */
export const sumOf = (answers: readonly unknown[], name: string): number =>
  answers.reduce<number>((sum, answer) => sum + (num(obj(answer)?.[name]) ?? 0), 0)
