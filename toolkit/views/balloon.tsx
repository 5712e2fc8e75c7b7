import type { ReactNode } from 'react'
import type { Arrow } from '../anchor.ts'
import { type Transition, type TransitionStatus, timeOf } from '../transitions.ts'
import type { ViewContext } from '../tree/view_context.ts'
import { Anchored } from './anchored.ts'
import { carryFrom } from './carried.tsx'
import { FloatingEntry, floatingLayerKey } from './floating.tsx'
import type { StyleProp } from './style.ts'
import { untilMoved } from './until_moved.ts'

export interface BalloonSettings {
  build: () => ReactNode
  style?: StyleProp
  arrow?: Partial<Arrow>
  /** The least distance from the edges of the window. */
  margin?: number
  /** How much is covered at the foot of the window. */
  footHeight?: () => number
  /** A person has asked for it to go, by a key; it closes unless this does something else. */
  onEscape?: () => void
}

const slowFade: Transition = { away: { opacity: 0 }, duration: 300 }

/** A box with an arrow that points at a view from below it, or from above where there is no room. The rest of the screen stays usable. */
export class Balloon {
  readonly #settings: BalloonSettings
  #entry: FloatingEntry | undefined
  #status: TransitionStatus = 'dismissed'
  #context: ViewContext | undefined
  #moved = () => {}

  constructor(settings: BalloonSettings) {
    this.#settings = settings
  }

  get isOpen(): boolean {
    return this.#status === 'forward' || this.#status === 'completed'
  }

  /** Points at the view of `context`, on the nearest layer for floating entries and with the theme there. */
  open(context: ViewContext): void {
    const layer = context.read(floatingLayerKey)
    if (this.isOpen || !layer) return
    this.#entry?.remove()
    const { build, style, arrow, margin = 20, footHeight, onEscape = () => this.close() } = this.#settings
    const carry = carryFrom(context)
    this.#context = context
    this.#entry = new FloatingEntry(() =>
      carry(
        <Anchored
          style={style}
          anchor={context.element?.id}
          arrow={{ length: 7, width: 12, distance: 0, ...arrow }}
          margin={margin}
          footHeight={footHeight?.()}
          transition={slowFade}
          status={this.#status}
          onEscape={this.isOpen ? onEscape : undefined}
          onMoved={direction => direction === this.#status && this.#moved()}
        >
          {build()}
        </Anchored>,
      ),
    )
    this.#move('forward', () => {
      this.#status = 'completed'
      this.rebuild()
    })
    layer.insert(this.#entry)
  }

  close(): void {
    if (!this.isOpen) return
    const entry = this.#entry
    this.#move('reverse', () => {
      entry?.remove()
      this.#status = 'dismissed'
    })
    this.rebuild()
  }

  /** Builds its content anew. */
  rebuild(): void {
    this.#entry?.rebuild()
  }

  #move(direction: 'forward' | 'reverse', end: () => void): void {
    this.#status = direction
    this.#moved = untilMoved(this.#context?.element?.tree, timeOf(slowFade, direction), () => {
      if (this.#status === direction) end()
    })
  }
}
