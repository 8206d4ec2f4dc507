/** Does the same for many items, a few at a time; what comes of it stands in the items' order. */
export async function mapLimit<Item, Result>(
  items: readonly Item[],
  limit: number,
  work: (item: Item, at: number) => Promise<Result>,
): Promise<Result[]> {
  const results: Result[] = []
  const rest = items.entries()
  const workers = Array.from({ length: Math.min(Math.max(1, limit), items.length) }, async () => {
    for (const [at, item] of rest) results[at] = await work(item, at)
  })
  await Promise.all(workers)
  return results
}
