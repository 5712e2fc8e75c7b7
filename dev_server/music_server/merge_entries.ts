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

  const own = after.flatMap(entry => {
    const old = unchanged.get(entry)
    if (!old) return [known.get(entry) ?? entry]
    return present.get(old) ?? []
  })
  /** Each of these entries of the other list goes behind the one that it was put behind there. */
  const insert = (entries: readonly Entry[], from: readonly Entry[], into: Entry[], [first] = from) => {
    for (const entry of entries) {
      const place = into.indexOf(from[from.indexOf(entry) - 1]!) + 1
      into.splice(place === 0 && entry !== first ? into.length : place, 0, entry)
    }
    return into
  }
  const kept = after.flatMap(entry => unchanged.get(entry) ?? [])
  const isSorted = kept.some(
    (entry, index) => index > 0 && before.indexOf(entry) < before.indexOf(kept[index - 1]!),
  )
  if (isSorted) return insert(missing, now, own)
  // Nothing was moved, so the order is that of the others.
  const stays = new Set([...own, ...missing])
  const isThere = new Set(now)
  return insert(
    own.filter(entry => !isThere.has(entry)),
    own,
    now.filter(entry => stays.has(entry)),
    // What was added behind others that are gone by now goes to the end.
    after,
  )
}
