/*
 * Holds the themes for the whole application, which differ in their colour mode and in the way
 * they lean. A theme gets its colours when it is constructed; its styles are built from them by
 * the families in `styleFamilies` and then kept for as long as the theme lives. Timings come
 * straight from the timing functions and are the same in every mode.
 */
import type { Curve } from '#toolkit/curves.ts'
import type { MultiColorMapStore } from './color_store.ts'
import { colorIds, colorsOf, type ThemeMode } from './colors.ts'
import { styleFamilies } from './style_families.ts'
import type { StyleSources, Styles } from './style_family.ts'
import { type ShadowLookup, ThemeDefinition } from './theme_definition.ts'
import type { ThemeSpecWidgetType, WidgetThemeSpecs } from './theme_specs.ts'
import {
  type AnimationTypeSpecifier,
  curveOf,
  type DisplayEventTypeSpecifier,
  displayTimeOf,
  durationOf,
} from './timing.ts'

/** What the user chooses among; the preference stores the position in this list. */
export const tarnThemeTypes = ['autoBrightness', 'light', 'dark', 'classicLight', 'classicDark'] as const
export type TarnThemeTypes = (typeof tarnThemeTypes)[number]

/** The one text shadow that themes have. */
export const textShadowId = 'e76316d9-ee56-4fad-afa3-55d6c5247160'

/** A theme for the whole application. Styles of a type are made when the first of them is asked for. */
abstract class TarnThemeBase extends ThemeDefinition implements StyleSources {
  readonly themeColorsMap: MultiColorMapStore
  /**
   * Belongs to this one theme, since the styles have its colours worked into them.
   */
  readonly #families = new Map<ThemeSpecWidgetType, unknown>()

  constructor(mode: ThemeMode) {
    super()
    this.themeColorsMap = colorsOf(mode)
  }

  /**
   * Makes a new map at each reading, so two readings are never identical by reference. Without a
   * shadow colour in the theme it is black.
   */
  get shadowLookup(): ShadowLookup {
    const color = this.themeColorsMap.get(colorIds.shadow) ?? '#000000'
    return new Map([[textShadowId, { color, offset: { x: 1, y: 1 }, blur: 1 }]])
  }

  /**
   * The theme passes itself to `build`, so a family may ask for the styles of another while its
   * own are being made. Such requests must not run in a circle: styles are stored only once
   * `build` returns, and two families waiting for each other would recurse without end.
   */
  stylesOf<T extends ThemeSpecWidgetType>(type: T): Styles<WidgetThemeSpecs[T]> {
    let styles = this.#families.get(type) as Styles<WidgetThemeSpecs[T]> | undefined
    if (!styles) {
      styles = styleFamilies[type].build(this) as Styles<WidgetThemeSpecs[T]>
      this.#families.set(type, styles)
    }
    return styles
  }

  lookupThemeSpecForIdentifier<T extends ThemeSpecWidgetType>(
    type: T,
    id: string,
  ): WidgetThemeSpecs[T] | undefined {
    // Gives undefined for an unknown identifier; the log entry comes from
    // `themeSpecWithIdentifier`.
    return this.stylesOf(type).get(id)
  }

  durationForAnimationType(type: AnimationTypeSpecifier): number {
    return durationOf(type)
  }

  curveForAnimationType(type: AnimationTypeSpecifier): Curve {
    return curveOf(type)
  }

  durationForDisplayEventOfType(type: DisplayEventTypeSpecifier): number {
    return displayTimeOf(type)
  }
}

export class TarnThemeLightMode extends TarnThemeBase {
  readonly brightnessBias = 'light'
  constructor() {
    super('light')
  }
}

export class TarnThemeDarkMode extends TarnThemeBase {
  readonly brightnessBias = 'dark'
  constructor() {
    super('dark')
  }
}

/**
 * Leans the same way as `TarnThemeLightMode`; only the mode given to `colorsOf` sets them apart.
 */
export class TarnThemeClassicLightMode extends TarnThemeBase {
  readonly brightnessBias = 'light'
  constructor() {
    super('classicLight')
  }
}

export class TarnThemeClassicDarkMode extends TarnThemeBase {
  readonly brightnessBias = 'dark'
  constructor() {
    super('classicDark')
  }
}
