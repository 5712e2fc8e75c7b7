import { ChangeNotifier } from '#common/change_notifier.ts'
import { clock } from '#common/clock.ts'
import { type Curve, easeInOut } from '../curves.ts'
import type { Json } from '../protocol.ts'
import type { ScrollReport, ScrollStart, ScrollTarget } from '../scroll_report.ts'
import type { TreeElement } from '../tree/tree_element.ts'

export interface ScrollMotion {
  /** In milliseconds; without any it jumps. */
  duration?: number
  curve?: Curve
  /** Ends the motion where it is. */
  signal?: AbortSignal
}

/** 'beyond': a person pulls it farther than it goes. 'extents': its window or its content has another length. */
export type ScrollChange = 'start' | 'update' | 'end' | 'beyond' | 'extents'

/** A page that is so much late with the end of a motion is hidden, and the clock decides. */
const grace = 250
/** For a command that gives way to nobody. */
const all = Number.MAX_SAFE_INTEGER

const placeOf = (target: number | ScrollTarget): ScrollTarget =>
  typeof target === 'number' ? { offset: target } : target

/** Where one scroller stands, as far as the page has told, and how to move it. */
export class ScrollPosition {
  readonly isHorizontal: boolean
  offset: number
  /** How much of the content is seen at once; none before it has been laid out. */
  window: number | undefined
  readonly minExtent = 0
  /** The largest offset; none before it has been laid out. */
  maxExtent: number | undefined
  /** Pixels a second while it glides, else 0. */
  velocity = 0
  isScrolling = false
  /** Whether it scrolls by a person's doing, also while it still glides. */
  isByUser = false
  /** Whether that began with a finger, or with a mouse that drags. */
  isDrag = false
  /** Pagers only: how wide a page is, as a part of the window, and what that is taken for before it is laid out. */
  pageFraction: number | undefined
  guessedWindow = 0
  element: TreeElement | undefined
  /** The scroller's view hears of everything here. */
  onChange: (change: ScrollChange) => void = () => {}
  #command = 0
  /** How many of a person's scrollings that reckons with: it gives way to a later one. */
  #known = all
  #endMotion: ((arrived: boolean) => void) | undefined

  constructor(isHorizontal: boolean, offset = 0) {
    this.isHorizontal = isHorizontal
    this.offset = offset
  }

  /** At once, as far as the content reaches. */
  jumpTo(target: number | ScrollTarget): void {
    const place = placeOf(target)
    this.#endMotion?.(false)
    this.#rest()
    this.#standAt(place)
  }

  /** How often a person has begun to scroll, as far as the page has told. */
  get #scrollings(): number {
    return this.element?.revision ?? 0
  }

  #send(name: string, known: number, ...args: Json[]): void {
    this.#known = known
    this.element?.command(name, ++this.#command, known, ...args)
  }

  /** Ends what goes on there. */
  #standAt(place: ScrollTarget, known = all): void {
    this.#send('jumpTo', known, place)
    if (!this.isScrolling) {
      this.isScrolling = true
      this.onChange('start')
    }
    this.#moveTo(this.#offsetAt(place))
    this.#rest()
  }

  /** Settles when the motion ends: true at its target, false where a person or another command ended it before. */
  animateTo(target: number | ScrollTarget, motion: ScrollMotion = {}): Promise<boolean> {
    const { duration = 0, curve = easeInOut, signal } = motion
    const place = placeOf(target)
    if (signal?.aborted) return Promise.resolve(false)
    if (duration <= 0) {
      this.jumpTo(place)
      return Promise.resolve(true)
    }
    this.#endMotion?.(false)
    const way = curve === 'linear' ? curve : [...curve]
    this.#send('animateTo', this.#scrollings, place, duration, way)
    return new Promise(resolve => {
      const stop = () => {
        this.element?.command('stop')
        this.#endMotion?.(false)
      }
      const timer = clock.after(this.#hasPage ? duration + grace : duration, () => {
        this.#endMotion?.(true)
        this.#standAt(place, this.#scrollings)
      })
      this.#endMotion = arrived => {
        this.#endMotion = undefined
        timer.cancel()
        signal?.removeEventListener('abort', stop)
        resolve(arrived)
      }
      signal?.addEventListener('abort', stop)
    })
  }

  /** Goes there once there is so much content, unless a person touches or scrolls it, or this time is over before. */
  restore(offset: number, limit = 5000): void {
    if (this.#hasPage) this.element?.command('restore', offset, limit)
    else this.jumpTo(offset)
  }

  /** Pagers only: the page at the front, between two pages a fraction. */
  get page(): number | undefined {
    return this.pageLength && this.offset / this.pageLength
  }

  /** Pagers only: from one page to the next, as it was laid out or is guessed to be. */
  get pageLength(): number | undefined {
    return this.pageFraction && this.pageFraction * (this.window || this.guessedWindow)
  }

  /** A page may be one that is still to be laid out. */
  #offsetAt({ offset, page = 0 }: ScrollTarget): number {
    if (offset === undefined) return page * (this.pageLength ?? 0)
    return Math.max(0, Math.min(offset, this.maxExtent ?? offset))
  }

  // — For the view —

  /** What the page tells. */
  receive(report: ScrollReport, change?: 'start' | 'end'): void {
    if (report.command < this.#command) {
      // It didn't know of the newest command yet, and will obey it unless a person has been faster.
      if (this.#scrollings <= this.#known) return
      this.#endMotion?.(false)
    }
    const { velocity, isByUser, isDrag } = report
    Object.assign(this, { velocity, isByUser, isDrag })
    if (change === 'start') {
      this.isScrolling = true
      this.onChange('start')
    }
    const hasNewExtents = report.window !== this.window || report.extent !== this.maxExtent
    const before = this.offset
    this.window = report.window
    this.maxExtent = report.extent
    this.offset = report.offset
    if (hasNewExtents) this.onChange('extents')
    if (report.offset !== before) this.onChange('update')
    if (report.isBeyond) this.onChange('beyond')
    if (change === 'end') this.#rest()
  }

  /** The page has gone while this moved. Pages that were held between two go to the nearer one. */
  lost(): void {
    if (this.#endMotion) return
    if (this.page !== undefined) this.#moveTo(Math.round(this.page) * this.pageLength!)
    this.#rest()
  }

  /** What the next page needs to show it as it is. */
  get start(): ScrollStart {
    const place = this.page === undefined ? { offset: this.offset } : { page: this.page }
    return { ...place, command: this.#command }
  }

  /** The page has ended a motion. */
  arrive({ command, arrived }: { command: number; arrived: boolean }): void {
    if (command === this.#command) this.#endMotion?.(arrived)
  }

  get #hasPage(): boolean {
    return this.element?.tree.isConnected.value === true
  }

  #moveTo(offset: number): void {
    if (offset === this.offset) return
    this.offset = offset
    this.onChange('update')
  }

  #rest(): void {
    if (!this.isScrolling) return
    this.onChange('end')
    Object.assign(this, { isScrolling: false, isByUser: false, isDrag: false, velocity: 0 })
  }
}

let nextId = 1

/**
 * Reads and moves the scrollers that are given it: usually one, but it bears none and several. It tells of every change
 * of an offset or of extents.
 */
export class ScrollHandle extends ChangeNotifier {
  /** By this the page knows whom others follow. */
  readonly id = nextId++
  readonly #positions: ScrollPosition[] = []

  get positions(): readonly ScrollPosition[] {
    return this.#positions
  }

  /** None while it has no scroller, or several. */
  get position(): ScrollPosition | undefined {
    return this.#positions.length === 1 ? this.#positions[0] : undefined
  }

  get offset(): number | undefined {
    return this.position?.offset
  }

  /** Of a pager. */
  get page(): number | undefined {
    return this.position?.page
  }

  jumpTo(target: number | ScrollTarget): void {
    for (const position of this.#positions) position.jumpTo(target)
  }

  /** Settles when all have ended their motion: true when each is at its target. */
  async animateTo(target: number | ScrollTarget, motion?: ScrollMotion): Promise<boolean> {
    const ends = await Promise.all(this.#positions.map(position => position.animateTo(target, motion)))
    return ends.every(arrived => arrived)
  }

  /** For the view of a scroller. */
  attach(position: ScrollPosition): void {
    this.#positions.push(position)
  }

  detach(position: ScrollPosition): void {
    const index = this.#positions.indexOf(position)
    if (index >= 0) this.#positions.splice(index, 1)
  }
}
