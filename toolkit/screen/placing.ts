import type { AnchorPoint } from '../anchor.ts'
import type { Rect } from '../protocol.ts'

interface Size {
  width: number
  height: number
}

export const keepWithin = (place: number, size: number, room: number, margin: number) =>
  Math.max(margin, Math.min(place, room - margin - size))

/** The rectangle of the anchor's size that begins at a point of its box. */
export function rectFrom(box: Rect, point: AnchorPoint, isRtl: boolean): Rect {
  const isAtLeft = point.endsWith('Start') !== isRtl
  const x = point.endsWith('Center') ? box.width / 2 : isAtLeft ? 0 : box.width
  return { ...box, x: box.x + x, y: box.y + (point.startsWith('top') ? 0 : box.height) }
}

/**
 * Where a box of this size lies that covers `over`: it grows away from the side of the room that is nearer, and stays
 * `margin` away from the edges.
 */
export function placeOver(
  over: Rect,
  size: Size,
  room: Size,
  margin: number,
  isRtl: boolean,
): { x: number; y: number } {
  const right = room.width - over.x - over.width
  const growsLeft = over.x === right ? isRtl : over.x > right
  const x = growsLeft ? over.x + over.width - size.width : over.x
  return {
    x: keepWithin(x, size.width, room.width, margin),
    y: keepWithin(over.y, size.height, room.height, margin),
  }
}

/** Centred below `anchor`, or above it where there is no room below. */
export function placeBeside(anchor: Rect, size: Size, room: Size, margin: number, distance: number) {
  const x = keepWithin(anchor.x + anchor.width / 2 - size.width / 2, size.width, room.width, margin)
  const below = anchor.y + anchor.height + distance
  const above = anchor.y - distance - size.height
  const isAbove = below + size.height > room.height - margin && above >= 0
  return { x, y: isAbove ? above : below, isAbove }
}
