import { rootId } from '../protocol.ts'
import type { ScreenTree } from './screen_tree.ts'
import type { TreeElement } from './tree_element.ts'

export interface InjectedTouch {
  kind: 'down' | 'move' | 'up' | 'cancel'
  /** Each finger has its own. */
  pointer: number
  /** In the window. */
  x: number
  y: number
  /** Milliseconds since it went down; by them the page knows how fast it is. */
  time: number
}

/** Touches the screen as a person's finger does. Settles when the phone has heard of all that comes of it at once. */
export async function touch(tree: ScreenTree, { kind, pointer, x, y, time }: InjectedTouch): Promise<void> {
  await tree.ask(rootId, 'touch', kind, pointer, x, y, time)
}

/** Pulls a scroller this many pixels on its way and lets go. `scroller` is of type "scroll". */
export async function pullBy(scroller: TreeElement, pixels: number): Promise<void> {
  await scroller.ask('pullBy', pixels)
}

/**
 * Focuses a field and types this text in place of its own; the caret goes behind it. Says whether the field takes such a
 * text. `field` is of type "field".
 */
export async function typeText(field: TreeElement, text: string): Promise<boolean> {
  return (await field.ask('type', text)) === true
}

/** Presses the keyboard's action key in a field. */
export function pressActionKey(field: TreeElement): void {
  field.command('submit')
}
