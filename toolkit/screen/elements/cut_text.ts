import { observeSizes } from '../sizes.ts'

/**
 * The browser still draws the lines that follow those a text may have, and where lines are close, as in large headings,
 * the tops of their letters would be seen. So it is told which texts are really cut, and moves those lines away.
 */
export function markWhenCut(text: HTMLElement): void {
  sizes.observe(text)
  changes.observe(text, { characterData: true, childList: true, subtree: true })
}

const attribute = 'data-is-cut'

const sizes = observeSizes(entries => {
  const texts = entries.map(({ target }) => target as HTMLElement)
  for (const text of texts) text.removeAttribute(attribute)
  const marks = texts.map(text => hasFurtherLines(text) && (hasWideWord(text) ? 'word' : 'lines'))
  texts.forEach((text, index) => {
    const mark = marks[index]
    if (mark) text.setAttribute(attribute, mark)
  })
})

/** A text may change and stay as large as it was. */
const changes = new MutationObserver(records => {
  const texts = records.map(({ target }) => (target as ChildNode).parentElement?.closest('[data-lines=many]'))
  for (const text of new Set([...texts, ...records.map(({ target }) => target)])) {
    if (!(text instanceof HTMLElement) || text.dataset.lines !== 'many' || !text.isConnected) continue
    sizes.unobserve(text)
    sizes.observe(text)
  }
})

const hasWideWord = (text: HTMLElement): boolean => text.scrollWidth > text.clientWidth

/** Letters may reach beyond the last line, but not by half of one; and there may be fewer lines than allowed. */
function hasFurtherLines(text: HTMLElement): boolean {
  const lines = Number(text.style.getPropertyValue('--lines'))
  const { lineHeight, fontSize } = getComputedStyle(text)
  const line = Number.parseFloat(lineHeight) || 1.2 * Number.parseFloat(fontSize)
  return text.scrollHeight > (lines + 0.5) * line
}
