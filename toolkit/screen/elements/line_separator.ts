import { defineElement } from '../nodes.ts'
import { observeSizes } from '../sizes.ts'

/** Is seen only while those beside it stand in one line. */
defineElement('line_separator', {
  tag: 'div',
  attached({ dom }) {
    const items = dom.parentElement!
    changes.observe(items, { childList: true })
    follow(items)
  },
})

const changes = new MutationObserver(records => {
  for (const items of new Set(records.map(({ target }) => target))) follow(items as Element)
})

/** Lines may break elsewhere when any of them gets another size. */
function follow(items: Element): void {
  if (!items.isConnected) return
  for (const dom of [items, ...items.children]) sizes.observe(dom)
}

const sizes = observeSizes(entries => {
  const isSeparated = (dom: Element) => [...dom.children].some(isSeparator)
  const found = entries.map(({ target }) => (isSeparated(target) ? target : target.parentElement))
  for (const items of new Set(found)) if (items) showWithinLines([...items.children])
})

const isSeparator = (dom: Element | undefined) => dom?.screenNode?.type === 'line_separator'

function showWithinLines(items: readonly Element[]): void {
  const separators = items.filter(
    (item): item is HTMLElement => item instanceof HTMLElement && isSeparator(item),
  )
  for (const { style } of separators) style.position = style.visibility = ''
  // One after the other: where one gives way, what follows it may move.
  for (const separator of separators) {
    const index = items.indexOf(separator)
    const before = items[index - 1]
    const after = items.slice(index).find(item => !isSeparator(item))
    if (before && after && !isSeparator(before) && areInLine(before, after)) continue
    separator.style.visibility = 'hidden'
    // At the end of a line it keeps its room, or else the next item might come up there.
    if (after && areInLine(separator, after)) separator.style.position = 'absolute'
  }
}

function areInLine(one: Element, other: Element): boolean {
  const [a, b] = [one.getBoundingClientRect(), other.getBoundingClientRect()]
  return a.top < b.bottom && b.top < a.bottom
}
