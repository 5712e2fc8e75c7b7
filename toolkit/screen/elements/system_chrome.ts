import { defineElement, type ScreenNode } from '../nodes.ts'

/** In the order in which they came. */
const all = new Set<ScreenNode>()

function apply(): void {
  const said = (name: string) => [...all].findLast(({ props }) => props[name] !== undefined)?.props[name]
  document.documentElement.style.colorScheme = said('barStyle') === 'light-content' ? 'dark' : 'light'
  const orientation = screen.orientation as { lock?(way: string): Promise<void> } | undefined
  // Only a page that fills the screen of a phone or tablet may do this.
  if (said('orientations')) orientation?.lock?.(said('orientations') as string).catch(() => {})
}

defineElement('system_chrome', {
  tag: 'div',
  create(node) {
    node.dom.hidden = true
    all.add(node)
  },
  update: apply,
  removed(node) {
    all.delete(node)
    apply()
  },
})
