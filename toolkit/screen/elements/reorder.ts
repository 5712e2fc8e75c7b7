import type { RowMove } from '../../views/reorder.tsx'
import { offerKeys } from '../accessibility.ts'
import { claimGestures, type Touch } from '../gestures.ts'
import { defineElement, nodeAt, type ScreenNode } from '../nodes.ts'
import { classOf } from '../style_sheet.ts'

const settleTime = 250
/** While the lifted row sticks out of the scroller by so many pixels at most, it scrolls 50 times as many a second. */
const mostOver = 20
const scrollFactor = 50

function around(node: ScreenNode, type: string): ScreenNode | undefined {
  let place: ScreenNode | undefined = node
  while (place && place.type !== type) place = nodeAt(place.dom.parentNode)
  return place
}

const lifts = new WeakMap<ScreenNode, Lift>()

defineElement('reorder_area', {
  tag: 'div',
  create(area) {
    area.dom.addEventListener('keydown', event => moveByKey(area, event))
    area.dom.addEventListener('focusin', event => {
      const item = around(nodeAt(event.target)!, 'reorder_item')
      if (item && hasHandle(item)) offerKeys(event, 'Alt+ArrowUp', 'Alt+ArrowDown')
    })
  },
  removed: area => lifts.get(area)?.end(),
  commands: { cancel: area => lifts.get(area)?.end() },
})

/** With the alternate key, the arrows take the row that has the focus along, past the next one that has a handle. */
function moveByKey(area: ScreenNode, event: KeyboardEvent): void {
  const way = event.altKey && { ArrowUp: -1, ArrowDown: 1 }[event.key]
  const item = around(nodeAt(event.target)!, 'reorder_item')
  if (!way || !item || lifts.has(area) || !hasHandle(item)) return
  event.preventDefault()
  const from = indexOf(item)
  const next = [...area.dom.querySelectorAll<HTMLElement>('.e-reorder_item')]
    .map(dom => nodeAt(dom)!)
    .filter(other => (indexOf(other) - from) * way > 0 && hasHandle(other))
    .sort((a, b) => (indexOf(a) - indexOf(b)) * way)[0]
  if (!next) return
  void area.tell('onReorder', moveOf(nameOf(item), nameOf(next), way > 0))
}

const moveOf = (moved: string, neighbour: string, isBehind: boolean): RowMove =>
  isBehind ? { moved, behind: neighbour } : { moved, before: neighbour }

const hasHandle = ({ dom }: ScreenNode) =>
  [...dom.querySelectorAll('.e-reorder_handle')].some(handle => !nodeAt(handle)!.props.disabled)

/** The item keeps its place in the list; what is in it moves. */
defineElement('reorder_item', {
  tag: 'div',
  host({ dom }) {
    const inner = document.createElement('div')
    inner.className = 'moves'
    dom.appendChild(inner)
    return inner
  },
})

defineElement('reorder_handle', {
  tag: 'div',
  create(handle) {
    let lift: Lift | undefined
    claimGestures(handle.dom, {
      pan: {
        axis: 'vertical',
        slop: 0,
        accepts: () => !handle.props.disabled,
        takesHold: () => !handle.props.disabled,
        onStart(touch) {
          const item = around(handle, 'reorder_item')
          const area = item && around(item, 'reorder_area')
          if (area && !lifts.has(area)) lift = new Lift(area, item, touch)
        },
        onMove: (_, touch) => lift?.move(touch.y),
        onEnd: () => void lift?.drop(),
        onCancel: () => lift?.end(),
      },
    })
  },
})

/**
 * One row on its way to another place. A copy follows the finger, so that a list may drop the row itself while it
 * scrolls; the others make room for it.
 */
class Lift {
  readonly #area: ScreenNode
  readonly #copy: HTMLElement
  readonly #scroller: Element | undefined
  readonly #name: string
  readonly #height: number
  /** From the row's top to the finger. */
  readonly #grip: number
  /** Where the row stands in the list, and where it would land: in the place of which other row. */
  #from: number
  #to: number
  #neighbour: string
  #y: number
  #frame = 0
  #isDropped = false

  constructor(area: ScreenNode, item: ScreenNode, touch: Touch) {
    const box = item.dom.getBoundingClientRect()
    this.#area = area
    this.#name = this.#neighbour = nameOf(item)
    this.#from = this.#to = indexOf(item)
    this.#height = box.height
    this.#grip = touch.start.y - box.top
    this.#y = touch.y
    this.#scroller = scrollerOf(area.dom)
    this.#copy = copyOf(item.dom, box.width)
    this.#copy.style.left = `${box.left - area.dom.getBoundingClientRect().left}px`
    area.dom.append(this.#copy)
    lifts.set(area, this)
    this.#follow(performance.now())
    this.#look(true)
  }

  move(y: number): void {
    this.#y = y
  }

  async drop(): Promise<void> {
    if (this.#isDropped) return
    this.#isDropped = true
    cancelAnimationFrame(this.#frame)
    const move = this.#to !== this.#from && moveOf(this.#name, this.#neighbour, this.#to > this.#from)
    this.#look(false)
    const to = this.#slotTop()
    if (to !== undefined) {
      const { top } = this.#copy.style
      this.#copy.style.top = `${to}px`
      await this.#copy.animate({ top: [top, `${to}px`] }, { duration: settleTime, easing: 'ease-in-out' })
        .finished
    }
    if (move) await this.#area.tell('onReorder', move)
    this.end()
  }

  /** Everything is as it was, unless the phone has changed the order. */
  end(): void {
    this.#isDropped = true
    cancelAnimationFrame(this.#frame)
    if (lifts.get(this.#area) !== this) return
    lifts.delete(this.#area)
    this.#copy.remove()
    for (const { inner } of this.#items()) {
      inner.style.transition = inner.style.translate = inner.style.visibility = ''
    }
  }

  *#items() {
    for (const dom of this.#area.dom.querySelectorAll<HTMLElement>('.e-reorder_item')) {
      const item = nodeAt(dom)
      if (item?.dom !== dom) continue
      yield { index: indexOf(item), name: nameOf(item), dom, inner: dom.firstElementChild as HTMLElement }
    }
  }

  /** Once a frame, since the list may scroll or grow beneath the finger. */
  #follow(time: number): void {
    this.#place()
    this.#makeRoom()
    this.#frame = requestAnimationFrame(now => {
      this.#scroll((now - time) / 1000)
      this.#follow(now)
    })
  }

  #place(): void {
    this.#copy.style.top = `${this.#y - this.#grip - this.#area.dom.getBoundingClientRect().top}px`
  }

  #makeRoom(): void {
    const top = this.#y - this.#grip
    const bottom = top + this.#height
    const items = [...this.#items()].map(item => ({ ...item, box: item.dom.getBoundingClientRect() }))
    // The list may have changed; a row that it has dropped while it scrolled keeps its last place.
    const from = items.find(({ name }) => name === this.#name)?.index ?? this.#from
    let to = from
    for (const { index, box } of items) {
      const middle = box.top + box.height / 2
      if (index > from && bottom > middle) to = Math.max(to, index)
      else if (index < from && top < middle) to = Math.min(to, index)
    }
    this.#from = from
    this.#to = to
    this.#neighbour = items.find(({ index }) => index === to)?.name ?? this.#name
    for (const { index, inner } of items) {
      const shift = index > from && index <= to ? -1 : index < from && index >= to ? 1 : 0
      inner.style.transition = `translate ${settleTime}ms ease-in-out`
      inner.style.translate = `0 ${shift * this.#height}px`
      inner.style.visibility = index === from ? 'hidden' : ''
    }
  }

  #scroll(seconds: number): void {
    if (!this.#scroller) return
    const view = this.#scroller.getBoundingClientRect()
    const top = this.#y - this.#grip
    const over = Math.max(0, top + this.#height - view.bottom) || Math.min(0, top - view.top)
    const capped = Math.max(-mostOver, Math.min(mostOver, over))
    if (capped !== 0) this.#scroller.scrollTop += capped * scrollFactor * seconds
  }

  /** Where the row will lie, within the area; none when that isn't on the page. */
  #slotTop(): number | undefined {
    const target = [...this.#items()].find(({ index }) => index === this.#to)
    if (!target) return undefined
    const box = target.dom.getBoundingClientRect()
    const top = this.#to > this.#from ? box.bottom - this.#height : box.top
    return top - this.#area.dom.getBoundingClientRect().top
  }

  #look(isLifted: boolean): void {
    const lifted = classOf(this.#area.props.liftedStyle, 'pressed')
    // The look of lying there must have been there once for the other one to come up gradually.
    void this.#copy.offsetHeight
    if (lifted) this.#copy.classList.toggle(lifted, isLifted)
  }
}

const indexOf = (item: ScreenNode) => item.props.index as number
const nameOf = (item: ScreenNode) => item.props.name as string

function copyOf(row: HTMLElement, width: number): HTMLElement {
  const copy = row.cloneNode(true) as HTMLElement
  for (const dom of [copy, ...copy.querySelectorAll<HTMLElement>('*')]) {
    dom.removeAttribute('data-testid')
    dom.removeAttribute('id')
  }
  copy.inert = true
  copy.classList.replace('e-reorder_item', 'e-reorder_lifted')
  copy.style.width = `${width}px`
  copy.style.transition = `all ${settleTime}ms, top 0s`
  return copy
}

function scrollerOf(dom: Element): Element | undefined {
  let place = dom.parentElement
  while (place && !/auto|scroll/.test(getComputedStyle(place).overflowY)) place = place.parentElement
  return place ?? undefined
}
