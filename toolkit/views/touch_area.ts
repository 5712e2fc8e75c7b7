import type { ReactNode } from 'react'
import { type ElementProps, element } from './basic.ts'

/** Where a touch is. All lengths are pixels. */
export interface TouchPlace {
  /** Which finger it is. */
  pointer: number
  /** In the nearest view around that has `isTouchFrame`, else in the area itself; `width` and `height` are that one's. */
  x: number
  y: number
  width: number
  height: number
  /** In the window. */
  pageX: number
  pageY: number
  /** How far it has moved: a drag since it began, any other touch since it went down. */
  dx: number
  dy: number
}

export interface DragEnd extends TouchPlace {
  /** Pixels a second; 0 after a rest. */
  vx: number
  vy: number
}

export interface TouchAreaProps extends ElementProps {
  children?: ReactNode
  onTapDown?: (place: TouchPlace) => void
  onTap?: (place: TouchPlace) => void
  /**
   * Which drags it takes; those that nobody listens to go nowhere, which keeps them from a sheet around. Of the events
   * of a movement the phone gets the newest as soon as it has handled the one before, and the last one always.
   */
  dragAxis?: 'horizontal' | 'vertical' | 'both'
  /** Only drags that begin so near to its upper edge are its own, also where a view in it would take them. */
  dragEdge?: number
  onDragStart?: (place: TouchPlace) => void
  onDrag?: (place: TouchPlace) => void
  onDragEnd?: (end: DragEnd) => void
  onDragCancel?: () => void
  /** Every pointer that goes down here, whoever takes its gesture in the end. */
  onTouchDown?: (place: TouchPlace) => void
  onTouchMove?: (place: TouchPlace) => void
  onTouchUp?: (place: TouchPlace) => void
  onTouchCancel?: (place: TouchPlace) => void
}

/** For what follows a finger. It is no control: what can be reached by keys as well is a `Pressable` or a `Slider`. */
export const TouchArea = element<TouchAreaProps>('touch_area')

/** Makes a small control easier to hit: at least 44 by 44, and a touch beside the control is one on its nearest point. */
export const TouchTarget = element<ElementProps & { children?: ReactNode }>('touch_target')

export interface MovableProps extends ElementProps {
  children?: ReactNode
  /** Its top left corner in the positioned view around it, which it never leaves. */
  place: { x: number; y: number }
  /** How near it may come to the sides of that view. */
  margins?: { top?: number; right?: number; bottom?: number; left?: number }
  onMoved?: (place: { x: number; y: number }) => void
}

/** Floats over its surroundings, and a person drags it to another place. Controls inside still get their taps. */
export const Movable = element<MovableProps>('movable')

/** Hears of every pointer that is lifted anywhere in the application, and when (milliseconds since 1970). */
export const TouchWatch = element<{ onRelease: (time: number) => void }>('touch_watch')
