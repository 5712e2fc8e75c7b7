/*
 * Writes into `--lines` how many whole lines fit the height of the box, after each commit that
 * updates the element and when the box is resized. The inner span holds the text and is marked
 * when it is cut.
 */
import { afterCommit, defineElement, nodeAt, type ScreenNode, setAttribute } from '../nodes.ts'
import { markWhenCut } from './cut_text.ts'

/** A text with as many whole lines as its box is high. */
defineElement('fitted_text', {
  tag: 'div',
  host({ dom }) {
    const text = document.createElement('span')
    text.className = 'e-text'
    dom.appendChild(text)
    return text
  },
  create({ host }) {
    setAttribute(host, 'data-lines', 'many')
    markWhenCut(host)
  },
  update: node => afterCommit(() => chooseLines(node)),
  attached: ({ dom }) => sizes.observe(dom),
  removed: ({ dom }) => sizes.unobserve(dom),
})

const sizes = new ResizeObserver(entries => {
  for (const { target } of entries) chooseLines(nodeAt(target)!)
})

function chooseLines({ dom, host, props }: ScreenNode): void {
  const { height } = dom.getBoundingClientRect()
  // Held to one line, the text shows how high a line is: 100 pixels with lines of 24 give 4.
  host.style.setProperty('--lines', '1')
  const lineHeight = host.getBoundingClientRect().height || height
  const lines = Math.max((props.leastLines as number | undefined) ?? 1, Math.floor(height / lineHeight))
  host.style.setProperty('--lines', String(lines))
}
