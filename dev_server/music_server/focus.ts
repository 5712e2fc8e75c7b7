/*
 * Narrows a list of items by named criteria and counts what the rest still offers for further
 * narrowing. `testsOf` turns the criteria into predicates, `focused` keeps the items that pass
 * them, and `queryInfo` feeds the result to `histogram`. For a criterion that is already chosen
 * the full list is narrowed again without it, which is why `focusedBut` takes both the full and
 * the narrowed list. Nothing is kept between calls.
 */
import { clock } from '#common/clock.ts'

/** Everything by which an item of a browser can be narrowed and counted. */
export interface Facets {
  id: string
  /** Values by the name that the criteria use: "requireGenres" looks at `genres`. */
  values: Record<string, unknown[]>
  /** "requireIsLive" looks at `IsLive`. */
  flags: Record<string, boolean>
  /** "minTrackCount" looks at `TrackCount`. */
  numbers: Record<string, number>
  year?: number
  /** When it came into the library and when it was last played. */
  importedAt?: number
  playedAt?: number
  plays: number
  isFavorite: boolean
  tagIds: string[]
}

export type Criteria = Record<string, unknown>

const day = 24 * 60 * 60 * 1000

/**
 * Makes chosen values and those of an item comparable as strings: 5, "5" and an object with id 5
 * share one key. The name counts only where the id is null or undefined.
 */
const keyOf = (value: unknown): string => {
  if (typeof value !== 'object' || value === null) return String(value)
  const { id, name } = value as { id?: unknown; name?: unknown }
  return String(id ?? name)
}

const facetOf = (word: string) => word.charAt(0).toLowerCase() + word.slice(1)

type Test = (item: Facets) => boolean

/**
 * The chosen entries come wrapped as `{ value }`. With Jazz and Rock chosen, an item that has just
 * Jazz passes a require, fails it when `genresMode` is 0, and fails an exclude, for which one
 * match is enough whatever the mode.
 */
function chosenValues(word: string, isRequired: boolean, chosen: unknown[], criteria: Criteria): Test {
  const facet = facetOf(word)
  const keys = chosen.map(item => keyOf((item as { value: unknown }).value))
  // Only categories with a mode can ask for all of their values at once.
  const needsAll = criteria[`${facet}Mode`] === 0
  return item => {
    const own = new Set((item.values[facet] ?? []).map(keyOf))
    if (!isRequired) return !keys.some(key => own.has(key))
    return needsAll ? keys.every(key => own.has(key)) : keys.some(key => own.has(key))
  }
}

/**
 * The limit is inclusive. An unknown time is never recent, so unplayed items pass
 * `excludePlayedInLastNDays`.
 */
const withinDays = (time: number | undefined, days: number) =>
  time !== undefined && clock.now() - time <= days * day

/**
 * `mostPlayed` comes as a function so that the ranking is sorted only when a criterion asks for
 * it.
 */
function testsOf(criteria: Criteria, mostPlayed: (count: number) => Set<string>): Test[] {
  const tests: Test[] = []
  for (const [key, value] of Object.entries(criteria)) {
    // "requireGenres" splits into `require` and `Genres`. Keys such as `genresMode` or
    // `invertDateRange` don't match and are read by the tests that they modify.
    const [, verb, word = ''] = /^(require|exclude|min|max)(.+)$/.exec(key) ?? []
    const isRequired = verb === 'require'
    if (!verb || value === null || value === undefined || value === false) continue
    // The special keys come first, otherwise the general branches would take `requireFavorite` for
    // a flag and plain ids for wrapped values.
    if (key === 'requireFavorite') tests.push(item => item.isFavorite)
    else if (key === 'requireTagIds') {
      const ids = value as string[]
      if (ids.length > 0) tests.push(item => ids.some(id => item.tagIds.includes(id)))
    } else if (key === 'requireDownloadedIds') {
      const ids = new Set(value as string[])
      if (ids.size > 0) tests.push(item => ids.has(item.id))
    } else if (word === 'Date') {
      // The year lies above the lowest 16 bits: 132382720 / 65536 is 2020. Smaller parts are
      // dropped, so dates are compared by whole years.
      const year = Math.floor((value as number) / 65536)
      const isInverted = criteria.invertDateRange === true
      // An inverted range is one test, made from its beginning.
      if (isInverted && verb === 'max' && criteria.minDate !== undefined) continue
      const [from, to] = [criteria.minDate, criteria.maxDate].map(date =>
        typeof date === 'number' ? Math.floor(date / 65536) : undefined,
      )
      if (isInverted) {
        // 1990 to 1999 inverted keeps 1989 and 2000. An open beginning counts as 0 and an open end
        // as 9999, so with an end alone undated items fall into the range and drop out.
        tests.push(item => !((item.year ?? 0) >= (from ?? 0) && (item.year ?? 0) <= (to ?? 9999)))
      } else
        tests.push(
          item => item.year !== undefined && (verb === 'min' ? item.year >= year : item.year <= year),
        )
    } else if (verb === 'min') tests.push(item => (item.numbers[word] ?? 0) >= (value as number))
    else if (verb === 'max') tests.push(item => (item.numbers[word] ?? 0) <= (value as number))
    else if (word === 'InTheMostPlayedN') {
      const ids = mostPlayed(value as number)
      tests.push(item => ids.has(item.id) === isRequired)
    } else if (word === 'PlayedInLastNDays') {
      tests.push(item => withinDays(item.playedAt, value as number) === isRequired)
    } else if (word === 'ImportedInLastNDays') {
      tests.push(item => withinDays(item.importedAt, value as number) === isRequired)
    } else if (Array.isArray(value)) {
      // An empty choice must add no test, since a require on no keys would reject every item.
      if (value.length > 0) tests.push(chosenValues(word, isRequired, value, criteria))
    } else tests.push(item => (item.flags[word] ?? false) === isRequired)
  }
  return tests
}

/**
 * Without effective criteria the very array passed in comes back, so callers mustn't change the
 * result in place.
 */
export function focused(items: Facets[], criteria: Criteria | undefined): Facets[] {
  if (!criteria) return items
  // The ranking covers all items given, before other criteria narrow them. The sort is stable, so
  // equal play counts keep the order of the list.
  const mostPlayed = (count: number) =>
    new Set(
      items
        .toSorted((one, other) => other.plays - one.plays)
        .slice(0, count)
        .map(({ id }) => id),
    )
  const tests = testsOf(criteria, mostPlayed)
  return tests.length === 0 ? items : items.filter(item => tests.every(test => test(item)))
}

/** How often each value of a facet occurs, the most frequent first. */
export function histogram(items: Facets[], valuesOf: (item: Facets) => unknown[]) {
  // Keyed by `keyOf`, so objects with the same id count together and the first one met is shown.
  const counts = new Map<string, { type: string; value: unknown; count: number; customLabel: null }>()
  for (const item of items) {
    for (const value of valuesOf(item)) {
      const key = keyOf(value)
      const entry = counts.get(key)
      if (entry) entry.count++
      else counts.set(key, { type: 'value', value, count: 1, customLabel: null })
    }
  }
  return [...counts.values()].toSorted((one, other) => other.count - one.count)
}

/**
 * On the left the name in the answer, on the right the facet in `values`, from which the name of
 * the criterion follows too: `rating` counts `ratings` and heeds `requireRatings`.
 */
const lists: Record<string, Record<string, string>> = {
  album: {
    genres: 'genres',
    performers: 'performers',
    composers: 'composers',
    production: 'production',
    rating: 'ratings',
    albumType: 'types',
    labels: 'labels',
    storageLocations: 'locations',
    format: 'formats',
    sampleRate: 'sampleRates',
    bitDepth: 'bitsPerSample',
    channelLayout: 'channelLayout',
  },
  artist: {
    countries: 'countries',
    allGenres: 'genres',
    toplevelGenres: 'toplevelGenres',
    types: 'types',
    locations: 'locations',
  },
  composer: {
    periods: 'periods',
    allGenres: 'genres',
    toplevelGenres: 'toplevelGenres',
    countries: 'countries',
    birthPlaces: 'birthPlaces',
    deathPlaces: 'deathPlaces',
    locations: 'locations',
  },
  composition: {
    instrumentations: 'instrumentations',
    forms: 'forms',
    periods: 'periods',
    composers: 'composers',
    locations: 'locations',
  },
  track: {
    composers: 'composers',
    performers: 'performers',
    production: 'production',
    allGenres: 'genres',
    locations: 'locations',
    fileFormat: 'formats',
    sampleRate: 'sampleRates',
    bitsPerSample: 'bitsPerSample',
    channelLayout: 'channelLayout',
  },
}

const numberLists: Record<string, Record<string, string>> = {
  album: { trackCount: 'TrackCount', mediaCount: 'MediaCount' },
  artist: { albumCount: 'AlbumCount' },
  composition: { performanceCount: 'PerformanceCount' },
}

const isChosen = (value: unknown) => (Array.isArray(value) ? value.length > 0 : typeof value === 'number')

/** What is left without these criteria. */
function focusedBut(all: Facets[], left: Facets[], criteria: Criteria, ...keys: string[]): Facets[] {
  // If none of the keys narrows anything, `left` is already the answer and a second pass is saved.
  if (!keys.some(key => isChosen(criteria[key]))) return left
  return focused(all, { ...criteria, ...Object.fromEntries(keys.map(key => [key, undefined])) })
}

/** Where any of the chosen values will do, all others stay on offer. */
export function itemsToCount(facet: string, all: Facets[], left: Facets[], criteria: Criteria): Facets[] {
  const required = `require${facet.charAt(0).toUpperCase()}${facet.slice(1)}`
  // With mode 0 each further value narrows more, so only values found among the items left are
  // worth offering.
  return criteria[`${facet}Mode`] === 0 ? left : focusedBut(all, left, criteria, required)
}

/** What the focus dialog shows about the items that are left. */
export function queryInfo(kind: string, all: Facets[], criteria: Criteria = {}) {
  const items = focused(all, criteria)
  const count = (flag: string) => items.filter(({ flags }) => flags[flag]).length
  const info: Record<string, unknown> = { totalCount: items.length }
  for (const [name, facet] of Object.entries(lists[kind] ?? {})) {
    info[name] = histogram(itemsToCount(facet, all, items, criteria), ({ values }) => values[facet] ?? [])
  }
  for (const [name, number] of Object.entries(numberLists[kind] ?? {})) {
    // Both limits are lifted together, so numbers outside the chosen span stay on offer.
    const counted = focusedBut(all, items, criteria, `min${number}`, `max${number}`)
    info[name] = histogram(counted, ({ numbers }) => [numbers[number] ?? 0])
  }
  if (kind === 'album' || kind === 'track') {
    const dated = focusedBut(all, items, criteria, 'minDate', 'maxDate')
    info.years = histogram(dated, ({ year }) => (year === undefined ? [] : [year]))
    for (const flag of ['IsPick', 'IsMqa', 'IsLive', 'IsBootleg', 'IsCompilation', 'HasLyrics']) {
      info[`${facetOf(flag)}Count`] = count(flag)
      if (kind === 'track') info[`not${flag}Count`] = items.length - count(flag)
    }
  }
  return info
}
