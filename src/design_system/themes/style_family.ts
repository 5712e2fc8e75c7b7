import type { MultiColorMapStore } from './color_store.ts'
import type { ThemeSpecWidgetType, WidgetThemeSpecs } from './theme_specs.ts'

/** The styles of one type of control, by their identifiers. */
export type Styles<Spec> = ReadonlyMap<string, Spec>

/** What styles are made of: the theme's colours, and the styles of other types. */
export interface StyleSources {
  readonly themeColorsMap: MultiColorMapStore
  stylesOf<T extends ThemeSpecWidgetType>(type: T): Styles<WidgetThemeSpecs[T]>
}

export interface StyleFamily<Name extends string, Spec> {
  /** What controls name the styles by. */
  ids: Readonly<Record<Name, string>>
  /** Makes all of them for one theme. */
  build: (sources: StyleSources) => Styles<Spec>
}

/** Each row of the table begins with the style's identifier; `make` knows the rest. */
export function styleFamily<Name extends string, Row extends readonly [id: string, ...unknown[]], Spec>(
  table: Readonly<Record<Name, NoInfer<Row>>>,
  make: (row: Row, sources: StyleSources) => Spec,
): StyleFamily<Name, Spec> {
  const rows = Object.values<Row>(table)
  return {
    ids: idsOf(table),
    build: sources => new Map(rows.map(row => [row[0], make(row, sources)])),
  }
}

export function idsOf<Name extends string>(
  table: Readonly<Record<Name, readonly [id: string, ...unknown[]]>>,
): Readonly<Record<Name, string>> {
  const entries = Object.entries<readonly [string, ...unknown[]]>(table)
  return Object.fromEntries(entries.map(([name, [id]]) => [name, id])) as Record<Name, string>
}
