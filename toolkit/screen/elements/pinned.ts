import { afterCommit, defineElement, type ScreenNode, setAttribute } from '../nodes.ts'
import { type Scroller, scrollerAround } from '../scroller.ts'

interface PinnedProps {
  /** False: it scrolls away like everything else. */
  isPinned?: boolean
  /** Once it has been scrolled away up to this height, it stays with the start of its content. */
  collapsedHeight?: number
  /** Its height in the list, whatever height its content takes. */
  keptHeight?: number
}

const headers = new WeakMap<ScreenNode, Header>()
const headersIn = new WeakMap<Scroller, Set<Header>>()

defineElement('pinned', {
  tag: 'div',
  host({ dom }) {
    const content = document.createElement('div')
    content.className = 'pinned-content'
    dom.appendChild(content)
    return content
  },
  create: node => headers.set(node, new Header(node)),
  update: node => headers.get(node)!.arrange(),
  attached: node => headers.get(node)!.attach(),
  removed: node => headers.get(node)!.detach(),
})

const sizes = new ResizeObserver(entries => {
  for (const scroller of new Set(entries.map(({ target }) => scrollerAround(target)))) arrange(scroller)
})

const isBefore = (a: Node, b: Node) => (a.compareDocumentPosition(b) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0

/** Each header stays below those before it. */
function arrange(scroller: Scroller | undefined): void {
  const all = [...((scroller && headersIn.get(scroller)) ?? [])]
  let top = 0
  for (const header of all.sort((a, b) => (isBefore(a.dom, b.dom) ? -1 : 1))) top += header.pin(top)
}

/** How much of the scroller's window lies below the headers that are pinned when `dom` comes to its start. */
export function pinnedHeightBefore(scroller: Scroller, dom: Node): number {
  const before = [...(headersIn.get(scroller) ?? [])].filter(header => isBefore(header.dom, dom))
  return Math.max(0, ...before.map(({ bottom }) => bottom))
}

class Header {
  readonly dom: HTMLElement
  /** Its lower edge while it is pinned, counted from the start of the window. */
  bottom = 0
  readonly #node: ScreenNode
  /** Lies where the header would be if nothing held it. */
  readonly #mark = document.createElement('div')
  /** The header with the wrappers around it that hold nothing after it: these stay together. */
  #carrier: HTMLElement | undefined
  #scroller: Scroller | undefined
  #fullHeight = 0
  /** How far it is scrolled before it stays. */
  #way = Number.POSITIVE_INFINITY
  #isCollapsed = false

  constructor(node: ScreenNode) {
    this.#node = node
    this.dom = node.dom
    this.#mark.className = 'pinned-mark'
  }

  attach(): void {
    this.#scroller = scrollerAround(this.dom)
    if (!this.#scroller) return
    headersIn.set(this.#scroller, (headersIn.get(this.#scroller) ?? new Set()).add(this))
    this.#scroller.pieces.add(this)
    sizes.observe(this.#node.host)
  }

  detach(): void {
    sizes.unobserve(this.#node.host)
    this.#mark.remove()
    if (!this.#scroller) return
    headersIn.get(this.#scroller)?.delete(this)
    this.#scroller.pieces.delete(this)
    this.arrange()
  }

  arrange(): void {
    const scroller = this.#scroller
    if (scroller) afterCommit(() => arrange(scroller))
  }

  /** Answers how much room it takes there once it is pinned. */
  pin(top: number): number {
    const { isPinned = true, collapsedHeight, keptHeight } = this.#node.props as PinnedProps
    const { dom } = this
    const { host } = this.#node
    const height = host.offsetHeight
    if (!this.#isCollapsed && height > 0) this.#fullHeight = keptHeight ?? height
    const full = this.#fullHeight
    const collapses = collapsedHeight !== undefined && full > collapsedHeight
    const isHeld = isPinned && (collapsedHeight === undefined || collapses)
    this.#hold(isHeld ? this.#findCarrier() : undefined)
    dom.style.height = collapses || keptHeight !== undefined ? `${full}px` : ''
    host.style.setProperty('--collapsed', `${collapsedHeight}px`)
    const seen = collapses ? collapsedHeight : height
    this.#way = collapses ? full - collapsedHeight : Number.POSITIVE_INFINITY
    if (!this.#carrier) return 0
    const inside = dom.getBoundingClientRect().top - this.#carrier.getBoundingClientRect().top
    this.#carrier.style.top = `${top - inside - (collapses ? this.#way : 0)}px`
    this.bottom = top + seen
    return seen
  }

  #findCarrier(): HTMLElement {
    let carrier = this.dom
    while (!carrier.nextElementSibling && !carrier.parentElement!.matches('.scroll-content, .e-lazy_row')) {
      carrier = carrier.parentElement!
    }
    return carrier
  }

  #hold(carrier: HTMLElement | undefined): void {
    if (carrier !== this.#carrier) {
      this.#carrier?.removeAttribute('data-pinned')
      this.#carrier?.style.removeProperty('top')
    }
    this.#carrier = carrier
    carrier?.setAttribute('data-pinned', '')
    if (!carrier) this.#mark.remove()
    else if (carrier.previousElementSibling !== this.#mark) {
      carrier.before(this.#mark)
      // It takes no room, not even the gap that every child has.
      const { rowGap } = getComputedStyle(carrier.parentElement!)
      this.#mark.style.marginBottom = rowGap === 'normal' ? '' : `-${rowGap}`
    }
  }

  /** On every step of the scroller. */
  update(): void {
    if (!this.#scroller || !this.#carrier) return
    if (this.#carrier !== this.#findCarrier()) this.arrange()
    const start = this.#scroller.dom.getBoundingClientRect().top
    const way = start + this.bottom - this.#mark.getBoundingClientRect().top
    const isCollapsed = way > this.#fullHeight
    if (isCollapsed === this.#isCollapsed || this.#way === Number.POSITIVE_INFINITY) return
    this.#isCollapsed = isCollapsed
    setAttribute(this.dom, 'data-collapsed', isCollapsed)
    this.#node.emit('onCollapse', isCollapsed)
  }
}
