const VERSION = /^(0|[1-9]\d*)\.(0|[1-9]\d*)\.(0|[1-9]\d*)$/

const partsOf = (text: string): readonly number[] | null =>
  VERSION.exec(text)?.slice(1).map(Number) ?? null

/** Whether the value is a version such as "1.10.0": three numbers without leading zeros. */
export const isVersion = (value: unknown): value is string =>
  typeof value === 'string' && VERSION.test(value)

/** Returns 1 if `a` is newer than `b`, −1 if it is older, else 0. Throws for an invalid version. */
export function compareVersions(a: string, b: string): number {
  const [left, right] = [partsOf(a), partsOf(b)]
  if (left === null || right === null) throw new Error(`版本号必须是 x.y.z：${a} / ${b}`)
  const differing = left.findIndex((part, at) => part !== right[at])
  return differing < 0 ? 0 : Math.sign((left[differing] ?? 0) - (right[differing] ?? 0))
}

/** Returns the client's version unchanged; throws if it is invalid. */
export function clientVersionOf(version: string): string {
  if (!isVersion(version)) throw new Error(`客户端版本号必须是 x.y.z：${version}`)
  return version
}
