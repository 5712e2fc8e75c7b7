/*
 * Turns the flat list of offered genres into the rows of a tree, each with its depth. Genres are
 * grouped by their parent's name; the walk starts at those without a parent and goes down only
 * where a genre is expanded.
 */
import type { Filterable, FilterableOf } from '#src/records/focus/filterable.ts'
import type { FocusState } from './focus_cubit.ts'
import { chosenFirst } from './focus_cubit.ts'

export const genreSortOptions = ['byLibrary', 'alphabetically'] as const
export type GenreSortOption = (typeof genreSortOptions)[number]

export interface GenreRow {
  value: FilterableOf<'histogramGenre'>
  depth: number
  hasSubGenres: boolean
}

const isGenre = (value: Filterable) => value.valueType === 'histogramGenre'

/** The genres that are seen while those in `expanded` show what is below them. */
export function genreRows(
  state: FocusState,
  sort: GenreSortOption,
  expanded: ReadonlySet<string>,
): GenreRow[] {
  const offered = (state.itemsByCategory.get('genres') ?? []).filter(isGenre)
  const groups = Map.groupBy(offered, ({ value }) => value.parentGenre?.name)
  const sorted = (group: readonly FilterableOf<'histogramGenre'>[]) =>
    sort === 'byLibrary'
      ? chosenFirst(state, 'genres', group).filter(isGenre)
      : group.toSorted(({ value: one }, { value: other }) => (one.name < other.name ? -1 : 1))
  // A genre may be called as one that it is below.
  const rowsOf = (parent: string | undefined, path: readonly string[]): GenreRow[] =>
    sorted(groups.get(parent) ?? []).flatMap(value => {
      const { name } = value.value
      // `path` holds the names above this row. If a Jazz lies below Jazz, the inner one finds its
      // own name there and counts as having nothing below, which ends a recursion that would
      // otherwise never stop once Jazz is expanded.
      const hasSubGenres = groups.has(name) && !path.includes(name)
      const below = hasSubGenres && expanded.has(name) ? rowsOf(name, [...path, name]) : []
      return [{ value, depth: path.length, hasSubGenres }, ...below]
    })
  return rowsOf(undefined, [])
}
