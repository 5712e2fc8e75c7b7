/*
 * Turns the rows of the colour table into one store of colours for each theme mode. `colorsOf`
 * builds a store on the first request for its mode and hands out the same one afterwards. Views
 * use `colorIds` to get from a name to the identifier under which the stores hold the colour.
 */
import type { Color } from '#toolkit/views/style.ts'
import { type ColorMap, MultiColorMapStore } from './color_store.ts'
import {
  bandColors,
  type ColorRow,
  colors,
  colorsOfAllButClassicLight,
  colorsOfNewerThemes,
  unnamedColorIds,
} from './color_table.ts'
import { idsOf } from './style_family.ts'

export type ThemeMode = 'light' | 'dark' | 'classicLight' | 'classicDark'

const named = { ...colors, ...colorsOfNewerThemes, ...colorsOfAllButClassicLight }

/** What views name the colours by. */
export const colorIds = idsOf(named)

/** In the order in which the equaliser gives them to its bands. */
export const bandColorIds: readonly string[] = bandColors.map(([id]) => id)

const isDark = (mode: ThemeMode) => mode === 'dark' || mode === 'classicDark'
const isClassic = (mode: ThemeMode) => mode === 'classicLight' || mode === 'classicDark'

/**
 * A row may end after its dark value; each classic mode then takes the colour of its newer
 * counterpart.
 */
function valueIn(
  mode: ThemeMode,
  [, light, dark, classicLight = light, classicDark = dark]: ColorRow,
): Color {
  return { light, dark, classicLight, classicDark }[mode]
}

function buildColorMap(mode: ThemeMode): ColorMap {
  const map = new Map<string, Color>()
  const addAll = (rows: Record<string, ColorRow>) => {
    for (const row of Object.values(rows)) map.set(row[0], valueIn(mode, row))
  }
  const addUnnamed = (ids: string) => {
    for (const id of ids.trim().split(/\s+/)) map.set(id, isDark(mode) ? '#c0c0c0' : '#727273')
  }
  // An identifier that is set twice keeps its last value, so the order of these steps decides
  // between tables that share one.
  addAll(colors)
  for (const [id, color] of bandColors) map.set(id, color)
  addUnnamed(unnamedColorIds.inAll)
  addUnnamed(isDark(mode) ? unnamedColorIds.inDarkOnes : unnamedColorIds.inLightOnes)
  if (mode !== 'classicLight') addAll(colorsOfAllButClassicLight)
  if (!isClassic(mode)) {
    addAll(colorsOfNewerThemes)
    addUnnamed(unnamedColorIds.inNewerOnes)
  }
  return map
}

// In the dark themes some styles take another colour for the same identifier.
export const alternateForeground = 'a4c4d125-d03e-4fb8-94d7-06ec2ba2a3e3'
export const alternateBackground = 'f08ff27e-f805-4258-a6e8-3cd9dee32de8'

/**
 * Needs the finished map, because the source colours are read from it at once. In the dark theme,
 * surface is '#181818' by itself but '#ffffff' as a foreground, the value of `primaryText`.
 */
function alternateMapsOf(map: ColorMap): ReadonlyMap<string, ColorMap> {
  const alternate = (pairs: Record<string, string>) =>
    new Map(Object.entries(pairs).map(([id, source]) => [id, map.get(source)!]))
  return new Map([
    [alternateForeground, alternate({ [colorIds.surface]: colorIds.primaryText })],
    [
      alternateBackground,
      alternate({
        [colorIds.surface]: colorIds.raisedSurface,
        [colorIds.raisedSurface]: colorIds.secondaryFill,
      }),
    ],
  ])
}

const stores = new Map<ThemeMode, MultiColorMapStore>()

export function colorsOf(mode: ThemeMode): MultiColorMapStore {
  let store = stores.get(mode)
  if (!store) {
    const map = buildColorMap(mode)
    store = new MultiColorMapStore(map, {
      alternateColorMaps: isDark(mode) ? alternateMapsOf(map) : undefined,
    })
    stores.set(mode, store)
  }
  return store
}
