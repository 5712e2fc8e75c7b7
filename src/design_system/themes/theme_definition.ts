import type { Curve } from '#toolkit/curves.ts'
import type { Motion } from '#toolkit/motion.ts'
import type { Color } from '#toolkit/views/style.ts'
import { type ColorMap, MultiColorMapStore } from './color_store.ts'
import type { ThemeSpecWidgetType, WidgetThemeSpecs } from './theme_specs.ts'
import type { AnimationTypeSpecifier, DisplayEventTypeSpecifier } from './timing.ts'

/** Which way a theme leans. */
export type ThemeBrightnessBias = 'none' | 'light' | 'dark'

/** What a text shadow is called in the theme, and how it looks. */
export type ShadowLookup = ReadonlyMap<
  string,
  { color: Color; offset: { x: number; y: number }; blur: number }
>

/** The look of everything below it: styles by control type and identifier, colours by identifier, and timings. */
export abstract class ThemeDefinition {
  /** The style, or none under an empty or unknown identifier. Identifiers are compared exactly. */
  themeSpecWithIdentifier<T extends ThemeSpecWidgetType>(
    type: T,
    id: string,
  ): WidgetThemeSpecs[T] | undefined {
    if (!id) return undefined
    const spec = this.lookupThemeSpecForIdentifier(type, id)
    if (!spec) {
      console.debug(
        `Theme Lookup: Theme for general widget type ThemeSpecWidgetType.${type} with identifier ${id} was not found.`,
      )
    }
    return spec
  }

  abstract lookupThemeSpecForIdentifier<T extends ThemeSpecWidgetType>(
    type: T,
    id: string,
  ): WidgetThemeSpecs[T] | undefined
  abstract readonly themeColorsMap: MultiColorMapStore
  abstract readonly shadowLookup: ShadowLookup
  abstract readonly brightnessBias: ThemeBrightnessBias
  /** In milliseconds, as all durations. */
  abstract durationForAnimationType(type: AnimationTypeSpecifier): number
  abstract curveForAnimationType(type: AnimationTypeSpecifier): Curve
  abstract durationForDisplayEventOfType(type: DisplayEventTypeSpecifier): number

  /** Duration and curve, as a view's `motion` takes them. */
  motionForAnimationType(type: AnimationTypeSpecifier): Motion {
    return { duration: this.durationForAnimationType(type), curve: this.curveForAnimationType(type) }
  }
}

/** A theme for one part of the screen: it has some styles and colours of its own, and all others of the theme around it. */
export class TargetedThemeDefinition extends ThemeDefinition {
  readonly ancestor: ThemeDefinition | undefined
  readonly themeColorsMap: MultiColorMapStore
  readonly #specs: Partial<WidgetThemeSpecs> = {}

  constructor(ancestor: ThemeDefinition | undefined, themeColorsMap: ColorMap = new Map()) {
    super()
    this.ancestor = ancestor
    this.themeColorsMap = new MultiColorMapStore(themeColorsMap, {
      overrideLookUp: id => themeColorsMap.get(id) ?? ancestor?.themeColorsMap.get(id),
    })
  }

  /** From now on all styles of this type of control are this one. */
  addThemeSpecForWidgetType<T extends ThemeSpecWidgetType>(type: T, spec: WidgetThemeSpecs[T]): this {
    this.#specs[type] = spec
    return this
  }

  lookupThemeSpecForIdentifier<T extends ThemeSpecWidgetType>(
    type: T,
    id: string,
  ): WidgetThemeSpecs[T] | undefined {
    return this.#specs[type] ?? this.ancestor?.lookupThemeSpecForIdentifier(type, id)
  }

  get shadowLookup(): ShadowLookup {
    return this.ancestor?.shadowLookup ?? new Map()
  }

  get brightnessBias(): ThemeBrightnessBias {
    return this.ancestor?.brightnessBias ?? 'none'
  }

  durationForAnimationType(type: AnimationTypeSpecifier): number {
    return this.ancestor?.durationForAnimationType(type) ?? 0
  }

  curveForAnimationType(type: AnimationTypeSpecifier): Curve {
    return this.ancestor?.curveForAnimationType(type) ?? 'linear'
  }

  durationForDisplayEventOfType(type: DisplayEventTypeSpecifier): number {
    return this.ancestor?.durationForDisplayEventOfType(type) ?? 0
  }
}
