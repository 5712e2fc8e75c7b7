import { clock, type Timer } from '#common/clock.ts'

const frameMs = 1000 / 60
/** What is left of the first speed when the wheel counts as still. */
const rest = 0.002

export interface WheelRotation {
  /** Told the angle since the start, in radians, with every frame. */
  onRotationStep?: (angle: number) => void
  /** The wheel has come to rest by itself. */
  onRotationComplete?: (angle: number) => void
}

/** A wheel that somebody has given a push: it turns on, slower and slower. */
export class WheelPhysicalModel {
  readonly #damping: number
  #timer: Timer | undefined

  /** `friction`: how much of its speed the wheel loses in a second, from 0 to 1. */
  constructor(friction = 0.9) {
    this.#damping = 1 - Math.min(0.999, Math.max(0.001, friction))
  }

  get isRotating(): boolean {
    return this.#timer !== undefined
  }

  /** In place of a rotation that isn't over yet. The velocity is in radians a second. */
  initiateRotation(velocity: number, { onRotationStep, onRotationComplete }: WheelRotation): void {
    this.stopRotation()
    const startedAt = clock.elapsed()
    this.#timer = clock.every(frameMs, () => {
      const speed = this.#damping ** ((clock.elapsed() - startedAt) / 1000)
      const angle = (velocity * (speed - 1)) / Math.log(this.#damping)
      if (speed >= rest) return onRotationStep?.(angle)
      this.stopRotation()
      onRotationComplete?.(angle)
    })
  }

  /** The rotation isn't complete then. */
  stopRotation(): void {
    this.#timer?.cancel()
    this.#timer = undefined
  }
}
