import { type Curve, progressOf } from '../curves.ts'
import type { ScrollPlace } from '../place.ts'
import type { ScrollReport, ScrollStart, ScrollTarget } from '../scroll_report.ts'
import { dropFocus, isField } from './focus.ts'
import { claimGestures, type Point } from './gestures.ts'
import { isCalm } from './moves.ts'
import { nodeAt, type ScreenNode } from './nodes.ts'
import { type ScrollState, tellFollowers } from './scroll.ts'

/** A glide keeps a third of its speed after so many seconds. */
const glideTime = 0.4
/** Pixels a second; a glide that is slower has ended. */
const slowest = 12
/** Slower than this, a touch means what lies under it and not the glide. */
const seeminglyStill = 45
/** A pager thrown faster than this goes on to the next page, even where it shows less than half of it. */
const throwSpeed = 300
const pageTime = 300
const pageCurve: Curve = [0.2, 0.6, 0.3, 1]
/** By these the browser scrolls up and down, or leads to what has to come into sight. */
const scrollKeys = ['ArrowUp', 'ArrowDown', 'PageUp', 'PageDown', 'Home', 'End', 'Tab', ' ']
/** Milliseconds after a turn of the wheel or a key within which the browser begins to scroll, on a busy machine too. */
const askedTime = 500

/** Milliseconds between two steps of the browser's scrolling, where it doesn't tell of the end. */
const longestStep = 150

/** Pulled beyond its end, a scroller stretches what it shows by so much at most, and half of that after so many pixels. */
const mostStretch = 0.12
const halfStretch = 300
/** How soon it springs back, per second. */
const springRate = 16

interface Motion {
  /** `shift` is how far the content has moved beneath it since it began. */
  at(milliseconds: number, shift: number): { offset: number; speed?: number; isOver: boolean }
  onEnd?: (arrived: boolean) => void
}

/**
 * What is seen or built by where the window stands: above all a list of which only the rows near the window exist, a
 * virtualised list.
 */
export interface Piece {
  /** The window may have moved. */
  update(): void
  /** How far the window can go on this way before it would show something that the phone hasn't built yet. */
  reach?(way: 1 | -1): number
  /** Has built what the window will show when it has gone so far. Until `moved`, no other part is asked for. */
  prepare?(way: number): Promise<void>
  moved?(): void
}

type Mover = 'finger' | 'person' | 'phone'

/** The scrolling element that `dom` lies in; given a direction, the nearest one that scrolls that way. */
export function scrollerAround(dom: Node | null, isHorizontal?: boolean): Scroller | undefined {
  for (let node = nodeAt(dom); node; node = nodeAt(node.dom.parentNode)) {
    const scroller = scrollers.get(node)
    if (scroller && (isHorizontal === undefined || scroller.isHorizontal === isHorizontal)) return scroller
  }
  return undefined
}

const scrollers = new WeakMap<ScreenNode, Scroller>()
export const scrollerOf = (node: ScreenNode): Scroller | undefined => scrollers.get(node)

/** Keys scroll what they are pressed in. Where nothing has the focus, the browser alone knows what that is. */
export function followScrollKeys(): void {
  addEventListener('keydown', ({ key, target, defaultPrevented }) => {
    const isPress = key === ' ' && defaultPrevented
    if (!scrollKeys.includes(key) || isPress || isField(target)) return
    for (const dom of document.querySelectorAll('.e-scroll:not([data-sideways])')) {
      if (target === document.body || dom.contains(target as Node)) scrollerAround(dom)!.giveWay()
    }
  })
}

/** Safari tells of it only since 26.2; before, it is when no step has come for a while. */
function followScrollEnd(dom: HTMLElement, onEnd: () => void): void {
  if ('onscrollend' in window) return dom.addEventListener('scrollend', onEnd)
  let timer: ReturnType<typeof setTimeout> | undefined
  dom.addEventListener('scroll', () => {
    clearTimeout(timer)
    timer = setTimeout(onEnd, longestStep)
  })
}

/** Moves one scrolling element: under a finger, by itself, and as the phone says. */
export class Scroller {
  readonly node: ScreenNode
  readonly dom: HTMLElement
  readonly pieces = new Set<Piece>()
  hasStarted = false
  #start: ScrollStart | undefined
  /** Pixels a second of the glide that goes on. */
  speed = 0
  /** Pixels a second of whatever has moved it last. */
  pace = 0
  #movedAt = 0
  /** When a person has last turned the wheel here, or pressed a key that scrolls. */
  #askedAt = Number.NEGATIVE_INFINITY
  state: ScrollState = { offset: 0, window: 0, extent: 0 }
  /** The newest command of the phone. */
  #command = 0
  /** Where it should be; the browser keeps whole pixels. */
  #exact = 0
  /** Of its writing, when it was laid out last. */
  #laidOutSign = 1
  /** Which page a pager shows, in whatever size. */
  #page = 0
  #mover: Mover | undefined
  #isHeld = false
  #motion: Motion | undefined
  #frame = 0
  #shift = 0
  /** How far it is pulled beyond its end (or start, when negative). */
  #pulled = 0
  #spring = 0
  /** Whether it took part in the latest step of a finger on a scroller inside. */
  #hasLed = false
  /** By how much what it shows is longer than it should be: 1 at rest. */
  stretch = 1
  #restoring: { offset: number; timer: ReturnType<typeof setTimeout> } | undefined

  constructor(node: ScreenNode) {
    this.node = node
    this.dom = node.dom
    scrollers.set(node, this)
    this.dom.addEventListener('scroll', () => this.#scrolledByBrowser())
    followScrollEnd(this.dom, () => this.#restAfterBrowser())
    this.dom.addEventListener('wheel', event => this.#followWheel(event), { passive: true })
    this.#claim()
  }

  get isHorizontal(): boolean {
    return this.node.props.horizontal === true
  }

  /** In a text from right to left the browser counts downwards from 0. The language may change at any time. */
  get #sign(): 1 | -1 {
    return this.isHorizontal && getComputedStyle(this.dom).direction === 'rtl' ? -1 : 1
  }

  get place(): ScrollPlace {
    const { offset, extent } = this.state
    const way = !this.isHorizontal ? 'down' : this.#sign > 0 ? 'right' : 'left'
    return { way, offset, extent, isMoving: this.#mover !== undefined }
  }

  get #pageLength(): number {
    return this.state.window * ((this.node.props.pageFraction as number | undefined) ?? 0)
  }

  // — Places —

  offsetOf({ offset, page = 0 }: ScrollTarget): number {
    return offset ?? page * this.#pageLength
  }

  /** Where it stands when it first appears, with all its content; what is hidden appears later. */
  startAt(start: ScrollStart): void {
    this.#start = start
    // The phone may have moved it since it was made.
    this.#command = Math.max(this.#command, start.command ?? 0)
    this.#page = start.page ?? 0
    this.hasStarted = true
    this.layOut()
    for (const piece of this.pieces) piece.update()
  }

  /**
   * The phone's word counts, even while a finger holds it. The end of what went on is told before that. Only where a
   * person has begun to scroll more often than the phone had `known`, they go on, and this answers false.
   */
  obey(known: number, command = this.#command): boolean {
    // The browser tells of its scrolling only with the next frame.
    if (this.#isAsked) this.#scrolledByBrowser()
    const isObeyed = this.node.revision <= known
    if (isObeyed) this.#takeOver()
    this.#command = command
    return isObeyed
  }

  jumpTo(offset: number): void {
    this.#takeOver()
    // Also where that page is still to come.
    if (this.#pageLength > 0) this.#page = offset / this.#pageLength
    this.#place(offset)
    this.pace = 0
  }

  /** Keeps what is seen in its place, although what lies before it has grown by so many pixels. */
  moveContent(pixels: number): void {
    this.#shift += pixels
    this.#place(this.#exact + pixels)
  }

  /**
   * Goes there as soon as there is enough content, and stays there while that finds its height, until this time is over. A
   * touch, the wheel or another order ends it before.
   */
  restore(offset: number, limit: number): void {
    this.#forgetRestoring()
    this.#restoring = { offset, timer: setTimeout(() => this.#forgetRestoring(), limit) }
    this.update()
  }

  #forgetRestoring(): void {
    clearTimeout(this.#restoring?.timer)
    this.#restoring = undefined
  }

  /** Where the browser has forgotten the offset, or turned it with the writing and not told of that. */
  stay(): void {
    if (this.#sign !== this.#laidOutSign) this.layOut()
    else if (this.#read().offset === 0) this.#standAt(this.state.offset)
  }

  #place(offset: number): void {
    this.#standAt(offset)
    this.update()
  }

  #standAt(offset: number): void {
    this.#exact = Math.min(Math.max(0, offset), this.#read().extent)
    if (this.isHorizontal) this.dom.scrollLeft = this.#exact * this.#sign
    else this.dom.scrollTop = this.#exact
  }

  #read(): ScrollState {
    const { dom } = this
    const [offset, window, length] = this.isHorizontal
      ? [Math.abs(dom.scrollLeft), dom.clientWidth, dom.scrollWidth]
      : [dom.scrollTop, dom.clientHeight, dom.scrollHeight]
    return { offset, window, extent: Math.max(0, length - window) }
  }

  /** After whatever may have changed offset or extents: the pieces see to their parts, and all who follow hear of it. */
  update(): void {
    // What isn't shown at all counts as standing at 0 with the browser, until it is shown again.
    if (this.dom.clientWidth === 0 && this.dom.clientHeight === 0) return
    const before = this.state
    // Before a list builds rows for another place.
    const isRestored = this.#restoring !== undefined && this.#restoring.offset <= this.#read().extent
    if (isRestored) this.#standAt(this.#restoring!.offset)
    const { offset, window, extent } = this.#read()
    if (Math.abs(this.#exact - offset) >= 1) this.#exact = offset
    if (offset === before.offset && window === before.window && extent === before.extent) return
    const lengthBefore = this.#pageLength
    this.state = { offset, window, extent }
    const now = performance.now()
    // The steps of one frame come at once; counted by themselves they would seem endlessly fast.
    this.pace = isRestored ? 0 : ((offset - before.offset) * 1000) / Math.max(now - this.#movedAt, 16)
    this.#movedAt = now
    if (this.#pageLength > 0) {
      // The offset was chosen for the window as it was.
      if (this.#mover) this.#page = offset / (lengthBefore || this.#pageLength)
      this.state = { ...this.state, page: offset / this.#pageLength }
    }
    for (const piece of this.pieces) piece.update()
    tellFollowers(this.node.props.handle as number)
    this.node.emitLive('onScroll', this.#report())
  }

  /** Its box or its content has another size. */
  layOut(): void {
    this.#laidOutSign = this.#sign
    const before = this.state.window
    this.update()
    if (this.state.window < before) this.#keepFieldSeen()
    if (this.#pageLength > 0 && !this.#mover) this.#place(this.#page * this.#pageLength)
    if (this.#start && this.state.window > 0) {
      const { offset } = this.#start
      this.#start = undefined
      if (offset) this.#place(offset)
    }
  }

  /** What a person types into stays in sight when the keyboard takes its room. */
  #keepFieldSeen(): void {
    const { activeElement } = document
    if (isField(activeElement) && this.dom.contains(activeElement)) {
      activeElement!.scrollIntoView({ block: 'nearest', inline: 'nearest' })
    }
  }

  // — Motion —

  /** The target is asked for at each step, since the content may grow or shrink on the way. */
  animateTo(target: () => number, duration: number, curve: Curve, onEnd?: Motion['onEnd']): void {
    this.#takeOver()
    this.#move('phone', this.#wayTo(target, isCalm() ? 0 : duration, curve), onEnd)
  }

  #wayTo(target: () => number, duration: number, curve: Curve): Motion['at'] {
    const from = this.#exact
    return (time, shift) => {
      const start = from + shift
      const end = Math.min(Math.max(0, target()), this.state.extent)
      const progress = duration > 0 ? progressOf(curve, time / duration) : 1
      return { offset: start + (end - start) * progress, isOver: time >= duration }
    }
  }

  /** Runs on with this many pixels a second. */
  runOn(speed: number): void {
    this.#move(
      'finger',
      this.#glide(speed, left => this.#runInto(left)),
    )
  }

  /** A scroller around that goes first takes over where this one comes back to its start. */
  #runInto(speed: number): void {
    const around = speed < 0 ? scrollerAround(this.dom.parentNode, this.isHorizontal) : undefined
    if (around?.node.props.goesFirst) around.runOn(speed)
    else this.#springBack(speed)
  }

  /** Goes on with the speed that a finger has left it; a pager goes to the page that this means. */
  #letGo(speed: number): void {
    if (!this.#isHeld) return
    this.#isHeld = false
    if (this.#pageLength > 0) {
      const lean = Math.abs(speed) > throwSpeed ? Math.sign(speed) / 2 : 0
      const page = Math.round(this.#exact / this.#pageLength + lean)
      this.#move(
        'finger',
        this.#wayTo(() => page * this.#pageLength, pageTime, pageCurve),
      )
    } else this.runOn(speed)
  }

  /** `onStop` hears of the speed with which it comes to its end. */
  #glide(speed: number, onStop: (speed: number) => void): Motion['at'] {
    const from = this.#exact
    return (time, shift) => {
      const left = Math.exp(-time / 1000 / glideTime)
      const wanted = from + shift + speed * glideTime * (1 - left)
      const offset = this.#exact + this.#withinReach(wanted - this.#exact)
      // What it has waited for is no way lost.
      this.#shift += offset - wanted
      const isAtEnd = speed < 0 ? offset <= 0 : offset >= this.state.extent
      if (isAtEnd) onStop(speed * left)
      return { offset, speed: speed * left, isOver: isAtEnd || Math.abs(speed * left) < slowest }
    }
  }

  /** While the phone is busy a glide waits for it, rather than show nothing. */
  #withinReach(step: number): number {
    const way = step < 0 ? -1 : 1
    const reaches = [...this.pieces].map(piece => piece.reach?.(way) ?? Number.POSITIVE_INFINITY)
    return way * Math.min(Math.abs(step), ...reaches.map(reach => Math.max(0, reach)))
  }

  #move(mover: Mover, at: Motion['at'], onEnd?: Motion['onEnd']): void {
    const motion = { at, onEnd }
    this.#motion = motion
    this.#shift = 0
    this.#begin(mover)
    const start = performance.now()
    const step = (now: number) => {
      const { offset, speed = 0, isOver } = at(Math.max(0, now - start), this.#shift)
      this.speed = speed
      this.#place(offset)
      if (this.#motion !== motion) return
      if (isOver) this.#endMotion(true)
      else this.#frame = requestAnimationFrame(step)
    }
    step(start)
  }

  #takeOver(): void {
    this.#forgetRestoring()
    this.#isHeld = false
    this.stop()
    this.#rest()
  }

  /** Stays where it is, if it moves by itself. */
  stop(): void {
    this.#endMotion(false)
  }

  #endMotion(arrived: boolean): void {
    const motion = this.#motion
    if (!motion) return
    cancelAnimationFrame(this.#frame)
    this.#motion = undefined
    this.speed = 0
    this.#rest()
    motion.onEnd?.(arrived)
  }

  // — A person —

  /** From here on to `release`, `pullTo` says where it stands. */
  hold(mover: Mover = 'person'): void {
    this.#forgetRestoring()
    this.stop()
    this.#isHeld = true
    this.#begin(mover)
  }

  pullTo(offset: number): void {
    if (this.#isHeld) this.#place(offset)
  }

  /** As `pullTo`, once all that is to be seen there has been built: from afar nothing would be there at first. */
  async bringTo(offset: number): Promise<void> {
    const pieces = [...this.pieces]
    await Promise.all(pieces.map(piece => piece.prepare?.(offset - this.state.offset)))
    this.pullTo(offset)
    for (const piece of pieces) piece.moved?.()
  }

  release(): void {
    this.#isHeld = false
    this.#rest()
  }

  /** As a person who pulls it so far and lets go; a pager comes to rest at a page. */
  pullBy(pixels: number): void {
    this.hold()
    this.pullTo(this.#exact + pixels)
    this.#letGo(0)
  }

  #claim(): void {
    const along = ({ x, y }: Point) => (this.isHorizontal ? x * this.#sign : y)
    const isEnabled = () => this.node.props.scrollEnabled !== false
    claimGestures(this.dom, {
      pointers: { onDown: () => this.#forgetRestoring() },
      pan: {
        axis: this.isHorizontal ? 'horizontal' : 'vertical',
        takesDown: () => {
          if (this.#mover !== 'finger' || !isEnabled()) return false
          const isStill = this.#pageLength === 0 && Math.abs(this.speed) < seeminglyStill
          this.stop()
          return !isStill
        },
        accepts: way => isEnabled() && this.#accepts(-along(way)),
        onStart: () => {
          if (this.node.props.keyboardDismissMode === 'on-drag') dropFocus()
          cancelAnimationFrame(this.#spring)
          this.hold('finger')
        },
        onMove: step => {
          if (!this.#isHeld) return
          const wanted = this.#exact + this.#slacken(-along(step))
          this.#place(wanted)
          const rest = Math.min(wanted, 0) || Math.max(wanted - this.state.extent, 0)
          if (rest === 0) return
          this.node.emitLive('onScroll', { ...this.#report(), isBeyond: true })
          return this.isHorizontal ? { x: -rest * this.#sign, y: 0 } : { x: 0, y: -rest }
        },
        onRest: rest => this.#pull(this.#pulled - along(rest)),
        onEnd: velocity => {
          this.#springBack(0)
          this.#letGo(-along(velocity))
        },
        onCancel: () => {
          this.#springBack(0)
          this.#letGo(0)
        },
      },
      partner: {
        axis: this.isHorizontal ? 'horizontal' : 'vertical',
        before: step => {
          this.#hasLed = false
          return -along(step) > 0 ? this.#lead(step, along(step)) : step
        },
        after: rest => (-along(rest) < 0 ? this.#lead(rest, along(rest)) : rest),
        takesEnd: (velocity, goOn) => {
          if (!this.#hasLed) return false
          let left = 0
          const at = this.#glide(-along(velocity), speed => {
            left = speed
          })
          this.#move('finger', at, () => goOn({ x: -left * this.#sign, y: -left }))
          return true
        },
        onEnd: () => this.#rest(),
      },
    })
  }

  /** Takes of a finger's step inside what it can; answers the rest. */
  #lead(step: Point, pixels: number): Point {
    if (!this.node.props.goesFirst) return step
    const before = this.#exact
    const wanted = Math.min(Math.max(0, before - pixels), this.state.extent)
    if (wanted === before) return step
    if (!this.#mover) this.#begin('finger')
    this.#hasLed = true
    this.#place(wanted)
    const rest = pixels + wanted - before
    return this.isHorizontal ? { x: rest * this.#sign, y: step.y } : { x: step.x, y: rest }
  }

  /** Answers what is left of the step once nothing is stretched any more. */
  #slacken(step: number): number {
    if (this.#pulled * step >= 0) return step
    const taken = Math.sign(step) * Math.min(Math.abs(step), Math.abs(this.#pulled))
    this.#pull(this.#pulled + taken)
    return step - taken
  }

  /** The page beneath the fingers gives way: the scroller is stretched away from its end, and cut where it was. */
  #pull(pixels: number): void {
    this.#pulled = pixels
    const way = Math.abs(pixels)
    this.stretch = 1 + (mostStretch * way) / (way + halfStretch)
    const { style } = this.dom
    const isStretched = way > 0
    const factor = this.isHorizontal ? `${this.stretch} 1` : `1 ${this.stretch}`
    const rest = `${(1 - 1 / this.stretch) * 100}%`
    const isFromStart = pixels < 0 === this.#sign > 0
    const [origin, cut] = this.isHorizontal
      ? isFromStart
        ? ['left', `0 ${rest} 0 0`]
        : ['right', `0 0 0 ${rest}`]
      : pixels < 0
        ? ['top', `0 0 ${rest} 0`]
        : ['bottom', `${rest} 0 0 0`]
    style.scale = isStretched ? factor : ''
    style.transformOrigin = isStretched ? origin : ''
    style.clipPath = isStretched ? `inset(${cut})` : ''
  }

  /** `speed` is that with which it runs into its end. */
  #springBack(speed: number): void {
    const pulled = this.#pulled
    if (pulled === 0 && Math.abs(speed) < throwSpeed) return
    const start = performance.now()
    const step = (now: number) => {
      const seconds = Math.max(0, now - start) / 1000
      const left = (pulled + (speed + springRate * pulled) * seconds) * Math.exp(-springRate * seconds)
      const isOver = Math.abs(left) < 0.5 && seconds > 0.1
      this.#pull(isOver ? 0 : left)
      if (!isOver) this.#spring = requestAnimationFrame(step)
    }
    cancelAnimationFrame(this.#spring)
    this.#spring = requestAnimationFrame(step)
  }

  /** At its end it leaves the way to a scroller around it, and with nothing to scroll to anybody. */
  #accepts(way: number): boolean {
    const { offset, extent } = this.state
    // The browser rounds lengths, so the last pixel may be out of reach.
    if (way < 0 ? offset >= 1 : offset < extent - 1) return true
    if (extent < 1 && !this.node.props.alwaysScrolls) return false
    return !scrollerAround(this.dom.parentNode, this.isHorizontal)
  }

  #followWheel({ deltaX, deltaY, shiftKey }: WheelEvent): void {
    const isSideways = shiftKey || Math.abs(deltaX) > Math.abs(deltaY)
    if (isSideways === this.isHorizontal) this.giveWay()
  }

  /** To a person, who is about to scroll with the browser's help. */
  giveWay(): void {
    this.#askedAt = performance.now()
    this.#forgetRestoring()
    this.stop()
  }

  get #isAsked(): boolean {
    return performance.now() - this.#askedAt < askedTime
  }

  /** Wheel, keys, or a focus that has to be seen. The browser also tells of our own steps, when they are old. */
  #scrolledByBrowser(): void {
    // For the sake of a focus it also goes sideways, as far as anything sticks out there, if only a touch area.
    this.dom[this.isHorizontal ? 'scrollTop' : 'scrollLeft'] = 0
    const { offset, window, extent } = this.#read()
    if (offset === this.state.offset) return
    // In a box of another size, or turned, the browser itself stays within the content: nobody has moved anything.
    const isCutOff = this.state.offset > extent + 1
    if (window !== this.state.window || isCutOff || this.#sign !== this.#laidOutSign) return this.layOut()
    // Nobody goes back over several pages at once without a wheel: Firefox has forgotten the offset. Where a page leaves
    // room for the next one, a focus leads there.
    const isAlone = this.node.props.pageFraction === 1
    if (offset === 0 && isAlone && this.state.offset > window && !this.#isAsked) return this.stay()
    this.#forgetRestoring()
    // The phone's motion may have begun between the wheel and this.
    if (this.#isAsked) this.stop()
    this.#begin('person', this.#isAsked)
    this.update()
  }

  /** A wheel stops anywhere, a pager only at a page: the next one, unless it has hardly been moved towards it. */
  #restAfterBrowser(): void {
    if (this.#mover !== 'person' || this.#motion || this.#isHeld || this.#pageLength === 0)
      return this.#rest()
    const page = Math.round(this.#exact / this.#pageLength + 0.4 * Math.sign(this.pace))
    const target = () => page * this.#pageLength
    if (Math.abs(Math.min(target(), this.state.extent) - this.#exact) <= 1) return this.#rest()
    this.#move('person', this.#wayTo(target, pageTime, pageCurve))
  }

  // — What the phone hears —

  /** What a person has asked for wins over what the phone orders before it hears of that. */
  #begin(mover: Mover, isAsked = mover !== 'phone'): void {
    if (this.#mover) return
    this.#mover = mover
    if (isAsked) this.node.emitOwned('onScrollStart', this.#report())
    else this.node.emit('onScrollStart', this.#report())
  }

  #rest(): void {
    if (!this.#mover || this.#motion || this.#isHeld) return
    this.node.emit('onScrollEnd', this.#report())
    this.#mover = undefined
    this.pace = 0
    for (const piece of this.pieces) piece.update()
  }

  #report(): ScrollReport {
    return {
      offset: this.state.offset,
      window: this.state.window,
      extent: this.state.extent,
      velocity: this.speed,
      isByUser: this.#mover === 'finger' || this.#mover === 'person',
      isDrag: this.#mover === 'finger',
      command: this.#command,
    }
  }
}
