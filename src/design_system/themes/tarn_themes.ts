import type { Curve } from '#toolkit/curves.ts'
import { MultiColorMapStore } from './color_store.ts'
import { type StyleFamily, type StyleSources, styleFamilies } from './style_families.ts'
import { type ShadowLookup, type ThemeBrightnessBias, ThemeDefinition } from './theme_definition.ts'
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

/** A theme for the whole application. Styles of a type are made when the first of them is asked for. */
export abstract class TarnThemeBase extends ThemeDefinition implements StyleSources {
  abstract override readonly brightnessBias: ThemeBrightnessBias
  readonly themeColorsMap = new MultiColorMapStore(new Map())
  readonly shadowLookup: ShadowLookup = new Map()
  readonly #families = new Map<ThemeSpecWidgetType, unknown>()

  stylesOf<T extends ThemeSpecWidgetType>(type: T): StyleFamily<T> {
    let family = this.#families.get(type) as StyleFamily<T> | undefined
    if (!family) {
      family = styleFamilies[type](this)
      this.#families.set(type, family)
    }
    return family
  }

  lookupThemeSpecForIdentifier<T extends ThemeSpecWidgetType>(
    type: T,
    id: string,
  ): WidgetThemeSpecs[T] | undefined {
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
}

export class TarnThemeDarkMode extends TarnThemeBase {
  readonly brightnessBias = 'dark'
}

export class TarnThemeClassicLightMode extends TarnThemeBase {
  readonly brightnessBias = 'light'
}

export class TarnThemeClassicDarkMode extends TarnThemeBase {
  readonly brightnessBias = 'dark'
}
