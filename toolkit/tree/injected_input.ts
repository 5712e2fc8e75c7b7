import { rootId } from '../protocol.ts'
import type { TextController } from '../views/text_input.tsx'
import type { ScreenTree } from './screen_tree.ts'
import type { TreeElement } from './tree_element.ts'

export interface InjectedTouch {
  kind: 'down' | 'move' | 'up' | 'cancel'
  /** Each finger has its own. */
  pointer: number
  /** In the window. */
  x: number
  y: number
  /** Milliseconds since any moment; by their differences the page knows how fast a finger was. */
  time: number
}

/** Touches the screen as a person's finger does. */
export function injectTouch(tree: ScreenTree, { kind, pointer, x, y, time }: InjectedTouch): void {
  tree.send({ type: 'command', id: rootId, name: 'touch', args: [kind, pointer, x, y, time] })
}

/** Puts this text in place of the field's own, as if it was typed; the caret goes behind it. `field` is of type "field". */
export function replaceText(field: TreeElement, text: string): void {
  const content = field.props.content as TextController
  const { edition } = content.toJSON()
  const onEdit = field.props.onEdit as (edit: object) => void
  onEdit({ text, start: text.length, end: text.length, edition })
  // Only now does the page learn of what it seems to have typed.
  content.text = text
}

/** Presses the keyboard's action key in a field. */
export function pressActionKey(field: TreeElement): void {
  field.command('submit')
}
