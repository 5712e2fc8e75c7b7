import type { Color } from '#toolkit/views/style.ts'

/** Colours by their identifiers. */
export type ColorMap = ReadonlyMap<string, Color>

interface ColorMapOptions {
  alternateColorMaps?: ReadonlyMap<string, ColorMap>
  overrideLookUp?: (id: string) => Color | undefined
}

/** The colours of a theme. It has no defaults: a caller that needs a colour has a fallback of its own. */
export class MultiColorMapStore {
  readonly #colorMap: ColorMap
  readonly #options: ColorMapOptions

  constructor(colorMap: ColorMap, options: ColorMapOptions = {}) {
    this.#colorMap = colorMap
    this.#options = options
  }

  get(id: string): Color | undefined {
    return this.#options.overrideLookUp?.(id) ?? this.#colorMap.get(id)
  }

  /** The colour that the alternate map has for it, if there is such a map and it has one. */
  colorWithAlternateMap(id: string, alternateMapId: string): Color | undefined {
    return this.#options.alternateColorMaps?.get(alternateMapId)?.get(id) ?? this.#colorMap.get(id)
  }
}
