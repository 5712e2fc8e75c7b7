/*
 * Lets a row be swiped aside, or sent off with the Delete key, and tells the phone when it has
 * gone. Both ways end in slideAway, which marks the row in data-gone, moves it out by its own
 * width and then emits onSlidAway. While that mark stands, the row takes neither a new swipe nor
 * the key. The return command clears it and slides the row back; close folds up the height and
 * emits onClosed.
 */
import { offerKeys } from '../accessibility.ts'
import { isField } from '../focus.ts'
import { claimGestures } from '../gestures.ts'
import { defineElement, type ScreenNode, setAttribute } from '../nodes.ts'

/** How much of its width a row must be swiped, or how fast, to go. */
const farEnough = 0.4
const fastEnough = 700
const slideTime = 200
const closeTime = 300

type Side = 'start' | 'end'

/** Its children are what shows behind it when it is swiped towards the end, what shows on the way to the start, and the row. */
defineElement('swipe_row', {
  tag: 'div',
  create(node) {
    let offset = 0
    let isFar = false
    const isRightToLeft = () => getComputedStyle(node.dom).direction === 'rtl'
    // A way to the right leads to the end, or to the start where text runs from right to left.
    const sideOf = (way: number): Side => (way > 0 !== isRightToLeft() ? 'end' : 'start')
    const allowed = (way: number) => node.props.towards === 'both' || node.props.towards === sideOf(way)
    claimGestures(node.dom, {
      pan: {
        axis: 'horizontal',
        accepts: way => !node.dom.dataset.gone && allowed(way.x),
        onStart() {
          offset = 0
          isFar = false
        },
        onMove(step) {
          offset += step.x
          // A pull to the forbidden side is not saved up, so turning round moves the row at once.
          if (!allowed(offset)) offset = 0
          move(node, offset, 0)
          setAttribute(node.dom, 'data-side', sideOf(offset))
          const wasFar = isFar
          isFar = Math.abs(offset) >= node.dom.offsetWidth * farEnough
          // Told each time the row crosses the mark outwards, so going back and out again tells it
          // twice in one swipe.
          if (isFar && !wasFar) node.emit('onReach')
        },
        onEnd({ x }) {
          const isFast = Math.abs(x) >= fastEnough
          // A fast release is judged by its direction alone. A row 300 wide that was pulled 150 is
          // past its mark of 120, yet a throw back at 800 returns it.
          const isGone = offset !== 0 && (isFast ? x > 0 === offset > 0 : isFar)
          if (isGone) void slideAway(node, offset > 0 ? 1 : -1, sideOf(offset))
          else void move(node, 0, slideTime)
        },
        onCancel: () => void move(node, 0, slideTime),
      },
    })
    node.dom.addEventListener('focusin', event => offerKeys(event, 'Delete'))
    node.dom.addEventListener('keydown', event => {
      if (event.key !== 'Delete' || isField(event.target) || node.dom.dataset.gone) return
      event.preventDefault()
      const way = allowed(-1) ? -1 : 1
      focusNeighbour(node.dom)
      void slideAway(node, way, sideOf(way))
    })
  },
  commands: {
    async return(node) {
      delete node.dom.dataset.gone
      await move(node, 0, slideTime)
    },
    async close(node) {
      const { dom } = node
      dom.style.overflow = 'hidden'
      await dom.animate({ height: [`${dom.offsetHeight}px`, '0px'] }, { duration: closeTime, easing: 'ease' })
        .finished
      // The animation lets go of the height when it ends; without this the row would spring open
      // again.
      dom.style.height = '0px'
      node.emit('onClosed')
    },
  },
})

/** Who removes several rows by keys goes on with the next one. */
function focusNeighbour(dom: HTMLElement): void {
  // Rows on their way out are passed over, but this one stays in the list whatever its mark, or
  // its index would be lost.
  const rows = [...document.querySelectorAll('.e-swipe_row')].filter(row => row === dom || !isGone(row))
  const index = rows.indexOf(dom)
  const neighbour = rows[index + 1] ?? rows[index - 1]
  neighbour?.querySelector<HTMLElement>('[tabindex="0"]')?.focus()
}

const isGone = (row: Element) => (row as HTMLElement).dataset.gone !== undefined

async function slideAway(node: ScreenNode, direction: 1 | -1, side: Side): Promise<void> {
  // Set before the wait, so that nothing can start a second slide during the first.
  node.dom.dataset.gone = side
  await move(node, direction * node.dom.offsetWidth, slideTime)
  node.emit('onSlidAway', side)
}

/** What is behind the row shows only beside it, since a row may well be transparent. */
async function move({ dom }: ScreenNode, offset: number, duration: number): Promise<void> {
  const row = dom.lastElementChild as HTMLElement
  // The computed value tells where the row is even in mid-motion, so a new move goes on from
  // there. At rest it is 'none', which parses to NaN and counts as 0.
  const from = Number.parseFloat(getComputedStyle(row).translate) || 0
  const motions = [...dom.children].map(child => {
    // On the way back to 0 the side is that of the old offset, on the way out that of the new one.
    const styles = [from, offset].map(place =>
      child === row ? { translate: `${place}px` } : { clipPath: besideRow(place, from || offset) },
    )
    Object.assign((child as HTMLElement).style, styles[1])
    return duration > 0 && child.animate(styles, { duration, easing: 'ease-out' }).finished
  })
  await Promise.all(motions)
  if (offset === 0) row.style.translate = ''
}

/**
 * An offset of -80 leaves a strip of 80 pixels open at the right, one of 80 the same at the left.
 */
const besideRow = (offset: number, way: number) =>
  way < 0 ? `inset(0 0 0 calc(100% - ${-offset}px))` : `inset(0 calc(100% - ${offset}px) 0 0)`
