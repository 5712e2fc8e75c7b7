import type { HostLimits } from '#platform/car/carplay_api.ts'

/** From which size on covers may stand in a grid. */
export interface CarPlayGridRule {
  /** The least width in points, by how the car's display stands. */
  readonly landscape: number
  readonly portrait: number
  /** Narrower displays have a grid, too, if they have that many pixels. */
  readonly userPrefersGrid: boolean
  readonly minPixels: number
}

/** What a car's screen can hold. */
export interface CarPlayLimits extends HostLimits {
  readonly gridRule: CarPlayGridRule
}

/** Until the car has told its own. */
export const defaultLimits: CarPlayLimits = {
  items: 500,
  sections: 100,
  gridImages: 8,
  tabs: 5,
  titledCovers: false,
  displayWidth: 0,
  displayHeight: 0,
  displayScale: 0,
  gridRule: { landscape: 720, portrait: 720, userPrefersGrid: false, minPixels: 1024 },
}
