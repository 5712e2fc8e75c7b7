/**
 * Scrollers, and what follows them. The page moves them and everything that depends on their offset by itself; the
 * phone only hears of it.
 */

/** Where a scroller stands, in pixels. */
export interface ScrollState {
  readonly offset: number
  /** How much of the content is seen at once, along the way of scrolling. */
  readonly window: number
  /** The largest offset. */
  readonly extent: number
  /** Pagers only: the page at the front, between two pages a fraction. */
  readonly page?: number
}

export type ScrollFollower = (state: ScrollState | undefined) => void

const followers = new Map<number, Set<ScrollFollower>>()
const states = new Map<number, ScrollState>()

/**
 * Tells where the scroller of this handle stands (the `id` of a `ScrollHandle` in the phone): at once, and then within
 * every frame that changes it, before that is painted. None while the handle has no scroller, or several. Answers a
 * function that ends it.
 */
export function followScroll(handle: number, follower: ScrollFollower): () => void {
  const own = followers.get(handle) ?? new Set()
  followers.set(handle, own.add(follower))
  follower(states.get(handle))
  return () => {
    own.delete(follower)
    if (own.size === 0) followers.delete(handle)
  }
}
