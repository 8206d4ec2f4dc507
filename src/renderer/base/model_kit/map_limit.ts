/**
 * Runs `work` for each item, at most `limit` at a time. The results are in the order of the items.
 */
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
