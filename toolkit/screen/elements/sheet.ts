import type { WireProps } from '../../protocol.ts'
import type { SheetExtent } from '../../sheet_extent.ts'
import { claimGestures, type Point } from '../gestures.ts'
import { defineElement, type ScreenNode, setAttribute } from '../nodes.ts'

/** Pixels a second; a faster throw downwards closes a sheet wherever it is. */
const throwSpeed = 700

// — A sheet that lies at the bottom —

defineElement('sheet', {
  tag: 'div',
  create: node => setAttribute(node.dom, 'data-moves', true),
  update(node, changed) {
    if ('usesSafeArea' in changed) setAttribute(node.dom, 'data-safe', node.props.usesSafeArea)
    if ('isDraggable' in changed) claimSheet(node)
  },
})

function claimSheet(node: ScreenNode): void {
  const { dom } = node
  let pulled = 0
  const pullTo = (pixels: number) => {
    pulled = Math.max(0, pixels)
    dom.style.translate = pulled ? `0 ${pulled}px` : ''
  }
  const letGo = () => {
    const before = dom.style.translate
    pullTo(0)
    if (before) dom.animate([{ translate: before, offset: 0 }], { duration: 200, easing: 'ease-out' })
  }
  const onEnd = async ({ y: speed }: Point) => {
    if (speed > throwSpeed || (speed > -throwSpeed && pulled > dom.offsetHeight / 2)) {
      await node.tell('onDismiss')
      if (isLeaving(node)) return
    }
    letGo()
  }
  const pan = {
    axis: 'vertical' as const,
    accepts: (way: Point) => way.y > 0,
    onMove: (step: Point) => pullTo(pulled + step.y),
    onEnd,
    onCancel: letGo,
  }
  claimGestures(dom, node.props.isDraggable ? { pan } : undefined)
}

const isLeaving = ({ dom }: ScreenNode) => !dom.isConnected || dom.closest('[inert]') !== null

// — A sheet of changing height —

const sheets = new WeakMap<ScreenNode, DraggableSheet>()

defineElement('draggable_sheet', {
  tag: 'div',
  host(node) {
    const part = node.dom.appendChild(document.createElement('div'))
    part.className = 'draggable-part'
    sheets.set(node, new DraggableSheet(node, part))
    return part
  },
  update: (node, changed) => sheets.get(node)!.update(changed),
  attached(node) {
    // What lies around the part that is seen lets touches through to what is behind the sheet.
    let around = node.dom.parentElement
    for (; around && !around.matches('.route-stage'); around = around.parentElement) {
      setAttribute(around, 'data-passes', true)
    }
    sheets.get(node)!.attach()
  },
  removed: node => sheets.get(node)!.detach(),
  commands: { jumpTo: (node, fraction) => sheets.get(node)!.jumpTo(fraction as number) },
})

/** Movement keeps a third of its speed after so many seconds. */
const glideTime = 0.3
/** Pixels a second; slower than this it stands. */
const slowest = 30

class DraggableSheet {
  readonly #node: ScreenNode
  readonly #part: HTMLElement
  readonly #observer = new ResizeObserver(() => this.#layOut())
  /** Of the room. Below its least size, the sheet keeps that and sinks. */
  #fraction = 0
  #isMoved = false
  #room = 0
  #fractionAtStart = 0
  /** Whether it took part in the latest step of the pan that goes on. */
  #hasTaken = false
  #glide = 0

  constructor(node: ScreenNode, part: HTMLElement) {
    this.#node = node
    this.#part = part
    this.#claim()
  }

  attach(): void {
    // What is in it is measured before the observer first tells of the room.
    this.#layOut()
    this.#observer.observe(this.#node.dom)
    this.#observer.observe(this.#part)
  }

  detach(): void {
    this.#observer.disconnect()
    cancelAnimationFrame(this.#glide)
  }

  update(changed: WireProps): void {
    const { first, extent } = this.#node.props as { first: number | 'content'; extent?: SheetExtent }
    if (changed.extent) {
      this.#fraction = extent!.fraction
      this.#isMoved = extent!.isMoved
    } else if (!this.#isMoved && first !== 'content') this.#fraction = first
    this.#layOut()
  }

  get #fitsContent(): boolean {
    return !this.#isMoved && this.#node.props.first === 'content'
  }

  jumpTo(fraction: number): void {
    cancelAnimationFrame(this.#glide)
    this.#isMoved = true
    this.#fraction = fraction
    this.#layOut()
  }

  get #limits(): { least: number; most: number } {
    const { least, most } = this.#node.props as { least: number; most: number }
    return { least: Math.min(least, most), most }
  }

  #layOut(): void {
    const { least, most } = this.#limits
    this.#room = this.#node.dom.clientHeight
    this.#part.style.maxHeight = `${most * this.#room}px`
    setAttribute(this.#part, 'data-fits', this.#fitsContent)
    if (this.#fitsContent) {
      this.#part.style.height = ''
      this.#fraction = this.#part.offsetHeight / (this.#room || 1)
    }
    this.#fraction = Math.min(Math.max(this.#fraction, least), most)
    this.#show()
  }

  #show(): void {
    if (this.#room === 0) return
    const fraction = Math.max(this.#fraction, this.#limits.least)
    const height = fraction * this.#room
    if (!this.#fitsContent) this.#part.style.height = `${height}px`
    this.#part.style.translate = `0 ${height - this.#fraction * this.#room}px`
    const told = this.#node.props.extent as SheetExtent | undefined
    if (told?.height === height && told.fraction === fraction && told.isMoved === this.#isMoved) return
    const extent: SheetExtent = { fraction, height, isMoved: this.#isMoved }
    this.#node.props.extent = extent
    this.#node.emitLive('onExtent', extent)
  }

  // — In a person's hand —

  #claim(): void {
    const pull = ({ x, y }: Point): Point => {
      const rest = this.#grow(-y)
      this.#hasTaken = rest !== -y
      return { x, y: -rest }
    }
    claimGestures(this.#node.dom, {
      pointers: { onDown: () => cancelAnimationFrame(this.#glide) },
      pan: {
        axis: 'vertical',
        accepts: () => this.#isResizable,
        onStart: () => this.#start(),
        onMove: pull,
        onEnd: ({ y }) => this.#end(y, () => {}),
        onCancel: () => this.#settle(0),
      },
      partner: {
        axis: 'vertical',
        onStart: () => this.#start(),
        before: step => {
          this.#hasTaken = false
          return step.y < 0 ? pull(step) : step
        },
        after: rest => (rest.y > 0 && this.#isResizable ? pull(rest) : rest),
        takesEnd: ({ x, y }, goOn) => {
          if (this.#hasTaken) this.#end(y, y => goOn({ x, y }))
          return this.#hasTaken
        },
      },
    })
  }

  get #isResizable(): boolean {
    const { least, most } = this.#limits
    return (most - least) * this.#room > 1
  }

  #start(): void {
    this.#fractionAtStart = this.#fraction
    this.#hasTaken = false
  }

  /** Answers how many of the pixels are left because it is as high as can be. */
  #grow(pixels: number): number {
    const wanted = this.#fraction + pixels / this.#room
    const next = Math.min(wanted, this.#limits.most)
    if (next === this.#fraction) return pixels
    this.#fraction = next
    this.#isMoved = true
    setAttribute(this.#part, 'data-fits', false)
    this.#show()
    return (wanted - next) * this.#room
  }

  /** Goes on by itself. What speed is left at its full height is handed to whatever is dragged inside. */
  #end(speed: number, goOn: (speed: number) => void): void {
    const { least, most } = this.#limits
    const rest = () => {
      void this.#settle(speed)
      goOn(0)
    }
    if (this.#fraction <= least || Math.abs(speed) < slowest) return rest()
    let last = performance.now()
    const glide = (now: number) => {
      const seconds = Math.max(0, now - last) / 1000
      last = now
      this.#grow(-speed * seconds)
      speed *= Math.exp(-seconds / glideTime)
      if (this.#fraction >= most) goOn(speed)
      else if (this.#fraction <= least || Math.abs(speed) < slowest) rest()
      else this.#glide = requestAnimationFrame(glide)
    }
    this.#glide = requestAnimationFrame(glide)
  }

  /** Dragged or thrown to its least size it closes. One that stood there from the start has to be pulled half away. */
  async #settle(speed: number): Promise<void> {
    const { least } = this.#limits
    if (this.#fraction > least) return
    const isClosed = this.#fractionAtStart > least || speed > throwSpeed || this.#fraction < least / 2
    if (isClosed) await this.#node.tell('onDismiss')
    if (isClosed && isLeaving(this.#node)) return
    const before = this.#part.style.translate
    this.#layOut()
    this.#part.animate([{ translate: before, offset: 0 }], { duration: 200, easing: 'ease-out' })
  }
}
