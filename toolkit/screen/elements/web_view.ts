import { defineElement } from '../nodes.ts'

// Its origin is its own, or it could take the sandbox away; so it may keep that, which pages need for their storage.
const rights = 'allow-forms allow-scripts allow-same-origin'

defineElement('web_view', {
  tag: 'iframe',
  create(node) {
    node.dom.setAttribute('sandbox', rights)
    node.dom.onload = () => node.emit('onLoad')
  },
  update({ dom, props }, changed) {
    const frame = dom as HTMLIFrameElement
    const source = new URL(props.source as string, location.href)
    if ('source' in changed && source.origin !== location.origin) frame.src = source.href
    if ('accessibilityLabel' in changed) frame.title = props.accessibilityLabel as string
  },
})
