import { merge, type Observable } from 'rxjs'
import { Double } from '#common/double.ts'
import { changeSignalOf } from '#common/throttling.ts'
import { Bits } from '#src/bits/bits.ts'
import { type CarPlayGridPreference, LumoFeatureFlags } from '#src/bits/feature_flags.ts'

/** From which size on covers may stand in a grid. */
export interface CarPlayGridRule {
  /** The least width in points, by how the car's display stands. */
  readonly landscape: number
  readonly portrait: number
  /** Narrower displays have a grid, too, if they have that many pixels. */
  readonly userPrefersGrid: boolean
  readonly minPixels: number
}

const bits = {
  isOffered: 'tarnmobile.carplay.grid_setting.enabled',
  minPixels: 'tarnmobile.carplay.grid_setting_min_pixels',
  landscape: 'tarnmobile.carplay.grid_min_points_landscape',
  portrait: 'tarnmobile.carplay.grid_min_points_portrait',
}

function positive(bit: string, fallback: number): number {
  const { value } = Bits.get(bit)
  const number = value instanceof Double ? value.value : value
  return typeof number === 'number' && number > 0 ? number : fallback
}

/** The rule as the user and the maker want it now. */
export class CarPlayGridRules {
  readonly #preference: CarPlayGridPreference
  readonly changes: Observable<unknown>

  constructor(preference: CarPlayGridPreference) {
    this.#preference = preference
    this.changes = merge(
      changeSignalOf(preference),
      ...Object.values(bits).map(bit => changeSignalOf(Bits.get(bit))),
    )
  }

  get current(): CarPlayGridRule {
    return {
      landscape: positive(bits.landscape, 720),
      portrait: positive(bits.portrait, 720),
      userPrefersGrid: LumoFeatureFlags.carPlayGridSettingEnabled && this.#preference.prefersGrid,
      minPixels: positive(bits.minPixels, 1024),
    }
  }
}
