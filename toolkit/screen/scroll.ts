import type { Scroller } from './scroller.ts'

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
const scrollers = new Map<number, Set<Scroller>>()

/** None while the handle has no scroller, or several. */
export function scrollerBy(handle: number): Scroller | undefined {
  const [first, ...others] = scrollers.get(handle) ?? []
  return others.length === 0 ? first : undefined
}

/**
 * Tells where the scroller of this handle stands (the `id` of a `ScrollHandle` in the phone): at once, and then within
 * every frame that changes it, before that is painted. None while the handle has no scroller, or several. Answers a
 * function that ends it.
 */
export function followScroll(handle: number, follower: ScrollFollower): () => void {
  const own = followers.get(handle) ?? new Set()
  followers.set(handle, own.add(follower))
  follower(scrollerBy(handle)?.state)
  return () => {
    own.delete(follower)
    if (own.size === 0) followers.delete(handle)
  }
}

/** Called by a scroller after every change, its coming and its going among them. */
export function tellFollowers(handle: number): void {
  const own = followers.get(handle)
  if (!own) return
  const state = scrollerBy(handle)?.state
  for (const follower of own) follower(state)
}

/** Answers how to take it away again. */
export function addScroller(handle: number, scroller: Scroller): () => void {
  const own = scrollers.get(handle) ?? new Set()
  scrollers.set(handle, own.add(scroller))
  tellFollowers(handle)
  return () => {
    own.delete(scroller)
    if (own.size === 0) scrollers.delete(handle)
    tellFollowers(handle)
  }
}
