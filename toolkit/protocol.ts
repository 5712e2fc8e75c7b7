/**
 * What the phone and its screen say to each other. The phone keeps the tree of elements; the page makes DOM nodes of
 * it and sends events back. Everything here is plain JSON.
 */

export type Json = string | number | boolean | null | undefined | Json[] | { [key: string]: Json }
export type WireProps = Record<string, Json>

/** An element with all below it, or with the text that is all it has. A piece of text among others is [id, text]. */
export type WireNode =
  [id: number, type: string, props: WireProps, content: WireNode[] | string] | [id: number, text: string]

/** One change of a commit. `before` is the id of the sibling that follows, 0 for the end. */
export type Change =
  | ['insert', parent: number, before: number, node: WireNode]
  | ['move', parent: number, before: number, id: number]
  | ['remove', id: number]
  | ['update', id: number, props: WireProps, removed: string[], revision: number]
  /** Of a piece of text, or of an element that has nothing else. */
  | ['text', id: number, text: string]
  /** The owner's word on a value that the page changed; see `ownedProps`. */
  | ['answer', id: number, revision: number, value: Json]
  /** The event with this number has been handled, and what it changed stands before this. */
  | ['handled', number: number]

export const rootId = 0

/**
 * Values that belong to the page while a person works on them. Each change by the page carries a revision; an update
 * that was made before the phone knew of that revision is stale, and the page drops it.
 */
export const ownedProps: Readonly<Record<string, string>> = {
  slider: 'value',
  movable: 'place',
}

export interface Rect {
  x: number
  y: number
  width: number
  height: number
}

/** What the page knows of its window; lengths are CSS pixels. */
export interface WindowFacts {
  width: number
  height: number
  pixelRatio: number
  displayWidth: number
  displayHeight: number
  insets: { top: number; right: number; bottom: number; left: number }
  keyboardInset: number
  /** How large this person wants texts to be: 1 as usual. */
  textScale: number
  dark: boolean
  locales: string[]
  visible: boolean
}

/** Properties that hold a style; on the way to the page, a number stands for a shared one. */
export const isStyle = (name: string) => name === 'style' || name.endsWith('Style')

export type ToPage =
  /** Shared styles, the first of which has the number `first`. They come before what uses them. */
  | { type: 'styles'; first: number; styles: Json[] }
  /** `tree` is the same for as long as numbers mean the same elements: until the phone starts anew. */
  | { type: 'state'; tree: string; children: WireNode[] }
  | { type: 'commit'; changes: Change[] }
  | { type: 'command'; id: number; name: string; args: Json[] }
  /** Wants an answer with the same number. Without an element (`rootId`) it is for the page as a whole. */
  | { type: 'ask'; number: number; id: number; name: string; args: Json[] }
  /** Wants to hear when all that came before is laid out. */
  | { type: 'layOut' }
  /** Another page is the screen now. */
  | { type: 'replaced' }

export interface PageEvent {
  id: number
  /** The property that holds the handler, such as "onPress". */
  name: string
  payload?: Json
  /** Set when the page changed the value that it owns. */
  revision?: number
  /** Set when the page wants to hear that this was handled. */
  number?: number
}

export type ToPhone =
  | { type: 'window'; window: WindowFacts }
  | { type: 'events'; events: PageEvent[] }
  | { type: 'answer'; number: number; value?: Json; error?: string }
  | { type: 'laidOut' }
