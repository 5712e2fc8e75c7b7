/** Where to begin in a list of tracks. One that is there more than once is meant where it is nearest to the index. */
export interface ListStart {
  readonly id?: string | undefined
  readonly index?: number | undefined
}

/** The items from the start on; all of them when the start is not among them. */
export function itemsFrom<Item>(
  items: readonly Item[],
  { id, index }: ListStart,
  idOf: (item: Item) => string,
): readonly Item[] {
  let start = index
  if (id !== undefined) {
    const found = [...items.keys()].filter(position => idOf(items[position]!) === id)
    const distance = (position: number) => Math.abs(position - (index ?? 0))
    start = found.sort((a, b) => distance(a) - distance(b))[0] ?? index
  }
  return start !== undefined && start > 0 && start < items.length ? items.slice(start) : items
}
