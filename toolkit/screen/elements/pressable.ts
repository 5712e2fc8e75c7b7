import { defineElement } from '../nodes.ts'

defineElement('pressable', {
  tag: 'div',
  update(node, changed) {
    if ('disabled' in changed) node.dom.tabIndex = node.props.disabled ? -1 : 0
  },
  create(node) {
    node.dom.tabIndex = 0
    if (!node.props.accessibilityRole) node.dom.setAttribute('role', 'button')
    node.dom.onclick = event => {
      event.stopPropagation()
      if (!node.props.disabled) node.emit('onPress')
    }
    node.dom.onkeydown = event => {
      if (event.target === node.dom && (event.key === 'Enter' || event.key === ' ')) {
        event.preventDefault()
        node.dom.click()
      }
    }
  },
})
