import type { WheelPhysicalModel } from '#src/ui/sound/pieces/wheel_physical_model.ts'
import type { DragEnd, TouchPlace } from '#toolkit/views/touch_area.ts'

const fullTurn = 2 * Math.PI
/** Pixels a second; a finger that leaves the dial slower doesn't push it. */
const slowestPush = 350

export interface DialRange {
  minValue: number
  maxValue: number
  /** Equal angles are equal ratios then, else equal differences. */
  useLogarithmicScale: boolean
  /** How much of a full turn goes from one end to the other. */
  rangeTurnFraction: number
}

/** Where the value is between the ends, from 0 to 1. */
export function partOfValue(range: DialRange, value: number): number {
  const { minValue, maxValue, useLogarithmicScale } = range
  const way = useLogarithmicScale ? Math.log(maxValue / minValue) : maxValue - minValue
  if (!(Math.abs(way) > 1e-10)) return 0
  const part = (useLogarithmicScale ? Math.log(value / minValue) : value - minValue) / way
  return Math.min(Math.max(part, 0), 1)
}

/** Beyond the ends it is the end. */
export function valueOfPart({ minValue, maxValue, useLogarithmicScale }: DialRange, part: number): number {
  if (part <= 0) return minValue
  if (part >= 1) return maxValue
  return useLogarithmicScale
    ? minValue * (maxValue / minValue) ** part
    : minValue + part * (maxValue - minValue)
}

interface Vector {
  x: number
  y: number
}

const fromMiddle = ({ x, y, width, height }: TouchPlace): Vector => ({ x: x - width / 2, y: y - height / 2 })

const cross = (a: Vector, b: Vector) => a.x * b.y - a.y * b.x

/** Clockwise from a to b, half a turn at most either way. */
const angleBetween = (a: Vector, b: Vector) => Math.atan2(cross(a, b), a.x * b.x + a.y * b.y)

/** The side of the dial whose marks have run out: the lower end of the range lies at the dial's end. */
export type WheelRotationLimitExhaustedEdge = 'start' | 'end'

/** Rises from a dial while a finger turns it against an end of its range, and when that is over. */
class WheelRotationLimitNotification {
  readonly edge: WheelRotationLimitExhaustedEdge
  readonly mode: 'continuous' | 'continuousEnd'

  constructor(edge: WheelRotationLimitExhaustedEdge, mode: 'continuous' | 'continuousEnd') {
    this.edge = edge
    this.mode = mode
  }
}

export interface DialOwner extends DialRange {
  /** As it is by now: a finger may move and be lifted before anything is drawn. */
  currentValue: () => number
  onChanged: (value: number) => void
  onChangeEnd: (value: number) => void
  onLimit: (notification: WheelRotationLimitNotification) => void
}

/** Turns a dial under a finger, and on when that has pushed it. The value is the owner's. */
export class DialTurning {
  readonly #owner: () => DialOwner
  readonly #rotation: WheelPhysicalModel
  #start: { place: Vector; part: number } | undefined

  constructor(owner: () => DialOwner, rotation: WheelPhysicalModel) {
    this.#owner = owner
    this.#rotation = rotation
  }

  /** A finger stops the dial, and what it has come to is kept. */
  touch(): void {
    if (!this.#rotation.isRotating) return
    this.#rotation.stopRotation()
    this.#keep()
  }

  start(place: TouchPlace): void {
    const owner = this.#owner()
    this.#start = { place: fromMiddle(place), part: partOfValue(owner, owner.currentValue()) }
  }

  move(place: TouchPlace): void {
    if (!this.#start) return
    const owner = this.#owner()
    const angle = angleBetween(this.#start.place, fromMiddle(place))
    const part = this.#start.part + angle / (owner.rangeTurnFraction * fullTurn)
    if (part <= 0) owner.onLimit(new WheelRotationLimitNotification('end', 'continuous'))
    if (part >= 1) owner.onLimit(new WheelRotationLimitNotification('start', 'continuous'))
    owner.onChanged(valueOfPart(owner, part))
  }

  end(end: DragEnd): void {
    if (!this.#start) return
    this.#release()
    const speed = Math.hypot(end.vx, end.vy)
    if (speed < slowestPush) return this.#keep()
    const place = fromMiddle(end)
    const radius = Math.min(end.width, end.height) / 2
    const owner = this.#owner()
    const part = partOfValue(owner, owner.currentValue())
    const after = (angle: number) => valueOfPart(owner, part + angle / (owner.rangeTurnFraction * fullTurn))
    const velocity = (Math.sin(angleBetween(place, { x: end.vx, y: end.vy })) * speed) / radius
    this.#rotation.initiateRotation(velocity, {
      onRotationStep: angle => this.#owner().onChanged(after(angle)),
      onRotationComplete: angle => this.#owner().onChangeEnd(after(angle)),
    })
  }

  cancel(): void {
    if (!this.#start) return
    this.#release()
    this.#keep()
  }

  #release(): void {
    this.#start = undefined
    const { onLimit } = this.#owner()
    onLimit(new WheelRotationLimitNotification('start', 'continuousEnd'))
    onLimit(new WheelRotationLimitNotification('end', 'continuousEnd'))
  }

  #keep(): void {
    const { currentValue, minValue, maxValue, onChangeEnd } = this.#owner()
    onChangeEnd(Math.min(Math.max(currentValue(), minValue), maxValue))
  }
}
