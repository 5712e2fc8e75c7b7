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

defineElement('image', {
  tag: 'img',
  create({ dom }) {
    dom.setAttribute('draggable', 'false')
    dom.setAttribute('alt', '')
  },
  update(node, changed) {
    const image = node.dom as HTMLImageElement
    if ('resizeMode' in changed) {
      const mode = (node.props.resizeMode as string | undefined) ?? 'cover'
      image.style.objectFit = { stretch: 'fill', center: 'none' }[mode] ?? mode
    }
    if ('accessibilityLabel' in changed)
      image.alt = (node.props.accessibilityLabel as string | undefined) ?? ''
    image.onload = () => node.emit('onLoad', { width: image.naturalWidth, height: image.naturalHeight })
    image.onerror = () => node.emit('onError')
    if ('source' in changed) image.src = node.props.source as string
  },
})
