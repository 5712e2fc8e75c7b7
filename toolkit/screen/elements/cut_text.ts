/**
 * The browser still draws the lines that follow those a text may have, and where lines are close, as in large headings,
 * the tops of their letters would be seen. So it is told which texts are really cut, and moves those lines away.
 */
export function markWhenCut(text: HTMLElement): void {
  sizes.observe(text)
  changes.observe(text, { characterData: true, childList: true, subtree: true })
}

const attribute = 'data-is-cut'

const sizes = new ResizeObserver(entries => {
  const texts = entries.map(({ target }) => target as HTMLElement)
  for (const text of texts) text.removeAttribute(attribute)
  for (const text of texts.filter(hasFurtherLines)) text.setAttribute(attribute, '')
})

/** A text may change and stay as large as it was. */
const changes = new MutationObserver(records => {
  const texts = records.map(({ target }) => (target as ChildNode).parentElement?.closest('[data-lines=many]'))
  for (const text of new Set([...texts, ...records.map(({ target }) => target)])) {
    if (!(text instanceof HTMLElement) || text.dataset.lines !== 'many') continue
    sizes.unobserve(text)
    sizes.observe(text)
  }
})

/** Letters may reach beyond their line, but not by half of one. */
function hasFurtherLines({ style, scrollHeight, clientHeight }: HTMLElement): boolean {
  return scrollHeight - clientHeight > clientHeight / Number(style.getPropertyValue('--lines')) / 2
}
