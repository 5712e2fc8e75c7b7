import { TextFilter } from '#common/text_filter.ts'

/** Those that a search finds by any of their texts, in their order. */
export function searched<T>(
  objects: readonly T[],
  searchText: string,
  textsOf: (object: T) => readonly string[],
): readonly T[] {
  const filter = new TextFilter(searchText)
  if (!filter.pattern) return objects
  return objects.filter(object => textsOf(object).some(text => filter.matches(text)))
}
