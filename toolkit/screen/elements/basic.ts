/*
 * Defines the plain containers and the text element. What a text is given becomes attributes and
 * the variable `--lines`, and the style sheet does the cutting by these.
 */
import { defineElement, type ScreenNode, setAttribute } from '../nodes.ts'
import { markWhenCut } from './cut_text.ts'
import { isReached, updatePress } from './pressable.ts'

defineElement('root', { tag: 'div' })
defineElement('view', { tag: 'div' })

defineElement('text', {
  tag: 'span',
  role: node => (isReached(node) ? 'link' : undefined),
  update(node, changed) {
    if ('numberOfLines' in changed || 'ellipsizeMode' in changed) cutLines(node)
    if ('numberOfLines' in changed || 'hasRuns' in changed) goOwnWay(node)
    if ('turnsWithWriting' in changed) setAttribute(node.dom, 'data-mirrors', changed.turnsWithWriting)
    updatePress(node, changed)
  },
})

/** A text is cut where it ends, and its runs follow each other, whichever way the screen is written. */
function goOwnWay({ dom, props }: ScreenNode): void {
  // With "auto" the browser takes the direction from the text's own letters; without the attribute
  // it is inherited.
  setAttribute(dom, 'dir', props.numberOfLines !== undefined || props.hasRuns ? 'auto' : undefined)
  setAttribute(dom, 'data-runs', props.hasRuns)
}

function cutLines({ dom, props }: ScreenNode): void {
  const lines = props.numberOfLines as number | undefined
  // One line is kept together by "one"; a limit of 3 gives "many", and the style sheet clamps at
  // `--lines`.
  setAttribute(dom, 'data-lines', lines === undefined ? undefined : lines === 1 ? 'one' : 'many')
  setAttribute(dom, 'data-cut', props.ellipsizeMode)
  dom.style.setProperty('--lines', lines === undefined ? '' : String(lines))
  if (lines !== undefined && lines > 1) markWhenCut(dom)
}
