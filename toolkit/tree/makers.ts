/** What React keeps for each component and element: as much of it as tells where an element comes from. */
export interface Maker {
  key: string | null
  /** A text for elements; for components their function or class, perhaps within a wrapper such as `memo`. */
  type: unknown
  return: Maker | null
}

/** The element's own place and those of the components around it, up to the next element. */
function* makersOf(maker: Maker | undefined): Generator<Maker> {
  if (!maker) return
  yield maker
  for (let place = maker.return; place?.return && typeof place.type !== 'string'; place = place.return)
    yield place
}

export function keyOf(maker: Maker | undefined): string | undefined {
  for (const { key } of makersOf(maker)) if (key !== null) return key
  return undefined
}

/** They only stand around what others make. */
const wrappers = new Set(['Inherited', 'NotificationListener', 'Contained', 'Seen'])

export function nameOf(maker: Maker | undefined): string | undefined {
  for (const { type } of makersOf(maker)) {
    const component = typeof type === 'object' ? (type as { type?: unknown } | null)?.type : type
    if (typeof component === 'function' && !wrappers.has(component.name)) return component.name || undefined
  }
  return undefined
}
