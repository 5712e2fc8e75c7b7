/*
 * Thins, merges and checks a page's fragments without changing the arrays it is given; fragments
 * belong together by key, except in the filter, which goes by neighbouring verdicts.
 */
import type { PageFragment } from './page_fragments.ts'

/** `allowFirstMatch`: only the first of those that follow each other. */
export type FragmentFilterResult = 'allow' | 'allowFirstMatch' | 'deny'

export function filterFragments<Facts>(
  fragments: readonly PageFragment<Facts>[],
  filter: (fragment: PageFragment<Facts>) => FragmentFilterResult = () => 'allow',
): PageFragment<Facts>[] {
  const results = fragments.map(filter)
  return fragments.filter((_, index) => {
    const result = results[index]
    // Verdicts allowFirstMatch, allowFirstMatch, allow, allowFirstMatch keep the first, third and
    // fourth fragment: anything in between starts a new run.
    return result === 'allow' || (result === 'allowFirstMatch' && results[index - 1] !== 'allowFirstMatch')
  })
}

/** What has arrived, in the places that were kept for it, then the rest. */
export function mergeFragmentsWithProvisionalSet<Facts>(
  arrived: readonly PageFragment<Facts>[],
  provisional: readonly PageFragment<Facts>[],
): PageFragment<Facts>[] {
  const byKey = new Map(provisional.map(fragment => [fragment.key, fragment]))
  const placed = new Set<string>()
  for (const fragment of arrived) {
    // Replacing a value leaves its key's position in the Map, so an arrived fragment takes the
    // kept place. Of several with one key, the first wins.
    if (!placed.has(fragment.key)) byKey.set(fragment.key, fragment)
    placed.add(fragment.key)
  }
  return [...byKey.values()]
}

export function containsFragmentsWithKeys(
  fragments: readonly PageFragment<never>[],
  keys: Iterable<string>,
): boolean {
  const present = new Set(fragments.map(({ key }) => key))
  return [...keys].every(key => present.has(key))
}
