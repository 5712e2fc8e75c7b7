/** Whether two entries are the same one, by one mark of them. */
type Mark<Entry> = (one: Entry, other: Entry) => boolean

/**
 * What becomes of a list of which somebody has made `after` out of `before`, while others have made it what it is `now`:
 * both changes count. An addition that is there already isn't made again, as when an edit is told twice.
 * Entries are recognised by the first mark, where that fails by the next.
 */
export function mergeEntries<Entry>(
  { before, after, now }: Record<'before' | 'after' | 'now', readonly Entry[]>,
  marks: readonly Mark<Entry>[],
): Entry[] {
  /** Each entry that is in both lists, with itself in the second. */
  const pair = (ones: readonly Entry[], others: readonly Entry[]) => {
    const pairs = new Map<Entry, Entry>()
    const free = new Set(others)
    for (const mark of marks) {
      for (const one of ones) {
        const other = pairs.has(one) ? undefined : free.values().find(entry => mark(one, entry))
        if (other === undefined) continue
        pairs.set(one, other)
        free.delete(other)
      }
    }
    return { pairs, free: [...free] }
  }
  const unchanged = pair(after, before).pairs
  const { pairs: present, free: addedByOthers } = pair(before, now)
  const additions = after.filter(entry => !unchanged.has(entry))
  const { pairs: known, free: missing } = pair(additions, addedByOthers)

  const merged = after.flatMap(entry => {
    const old = unchanged.get(entry)
    if (!old) return [known.get(entry) ?? entry]
    return present.get(old) ?? []
  })
  // Each behind the one that it was put behind.
  for (const entry of missing) {
    const place = merged.indexOf(now[now.indexOf(entry) - 1]!) + 1
    merged.splice(place === 0 && entry !== now[0] ? merged.length : place, 0, entry)
  }
  return merged
}
