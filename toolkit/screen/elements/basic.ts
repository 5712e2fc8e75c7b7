import { defineElement, type ScreenNode, setAttribute } from '../nodes.ts'
import { updateLink } from './pressable.ts'

defineElement('root', { tag: 'div' })
defineElement('view', { tag: 'div' })

defineElement('text', {
  tag: 'span',
  update(node, changed) {
    if ('numberOfLines' in changed || 'ellipsizeMode' in changed) cutLines(node)
    if ('onPress' in changed) updateLink(node)
  },
})

function cutLines({ dom, props }: ScreenNode): void {
  const lines = props.numberOfLines as number | undefined
  setAttribute(dom, 'data-lines', lines === undefined ? undefined : lines === 1 ? 'one' : 'many')
  setAttribute(dom, 'data-cut', props.ellipsizeMode)
  dom.style.setProperty('--lines', lines === undefined ? '' : String(lines))
}
