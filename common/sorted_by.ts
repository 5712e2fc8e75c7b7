/** A new array in the order of the keys, each built once; texts compare by code unit. What has the same key keeps its order. */
export function sortedBy<T>(
  items: readonly T[],
  keyOf: (item: T) => string | number,
  isAscending = true,
): T[] {
  const direction = isAscending ? 1 : -1
  return items
    .map(item => ({ item, key: keyOf(item) }))
    .sort((a, b) => (a.key < b.key ? -direction : a.key > b.key ? direction : 0))
    .map(({ item }) => item)
}

/** Stands for a time that isn't there, which comes last in both directions. */
export const missingTime = (isAscending: boolean): string => (isAscending ? 'Z' : '0')
