import type { Observable } from 'rxjs'
import type { JsonObject } from '#common/json_records.ts'
import { SortKey } from '#common/sort_key.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { indexMarksOf, libraryPageJsonsOf, sortedIdsOf } from '#src/server_answers/library_page_fragments.ts'
import { bucketAt, folded, type Run, runsOf } from './name_buckets.ts'

/** A browser's whole list as a car needs it. What is said of each item stands at its place. */
export interface CarLibraryLegacyPage {
  readonly ids: readonly string[]
  /** By which the list can be cut; empty for what the server couldn't sort. */
  readonly keys: readonly string[]
  /** Empty where the page's order isn't that of the names. */
  readonly names?: readonly string[] | undefined
  /** Of four digits, or empty. */
  readonly years?: readonly string[] | undefined
}

interface LegacyPageParts {
  /** The part with the names by which items are found, and their place among the texts of an item. */
  readonly filterType?: string | undefined
  readonly filterField?: number
  /** The part with the same items by date. */
  readonly yearType?: string | undefined
}

const patience = 20_000

/** Parts of a browser's page. Fails when the sorted list doesn't come in time. */
export async function partsOfBrowserPage(
  page: Observable<ResponseFragment>,
  sortedType: string,
  alongside: readonly string[] = [],
): Promise<{ sorted: JsonObject; others: ReadonlyMap<string, JsonObject> }> {
  const others = await libraryPageJsonsOf(page, sortedType, patience, patience, { alongside })
  const sorted = others?.get(sortedType)
  if (!others || !sorted) throw new Error(`car library: no ${sortedType} fragment`)
  return { sorted, others }
}

/** Reads a list that is sorted by name from the page of a browser, for servers that don't cut it themselves. */
export async function legacyPageOf(
  page: Observable<ResponseFragment>,
  sortedType: string,
  { filterType, filterField = 0, yearType }: LegacyPageParts = {},
): Promise<CarLibraryLegacyPage> {
  const alongside = [filterType, yearType].filter(type => type !== undefined)
  const { sorted, others } = await partsOfBrowserPage(page, sortedType, alongside)
  const ids = sortedIdsOf(sorted)
  const sortedCount = (sorted['primarySort'] as unknown[]).length
  const texts = filterType === undefined ? undefined : others.get(filterType)
  const byYear = yearType === undefined ? undefined : others.get(yearType)

  const keys = ids.map(() => '')
  const names = [...keys]
  const years = [...keys]
  const yearsOfIds = byYear && yearsById(byYear)
  const letters = indexLabels(sorted, sortedCount)
  for (const region of runsOf(0, sortedCount, place => letters[place]!)) {
    const { start, end } = region
    const ownNames = ids.slice(start, end).map(id => nameIn(texts?.[id], filterField))
    const ownKeys = ownNames.map(name => (name === undefined ? undefined : SortKey.get(name)))
    const isByName = followsNames(region, ownKeys)
    for (let place = start; place < end; place++) {
      keys[place] = isByName ? ownKeys[place - start]! : region.value
      if (!isByName) continue
      names[place] = ownNames[place - start]!
      years[place] = yearsOfIds?.get(ids[place]!) ?? ''
    }
  }
  return { ids, keys, names: texts && names, years: byYear && years }
}

/** The letter or year that each place stands under; empty before the first one. */
function indexLabels(json: JsonObject, count: number): string[] {
  const marks = indexMarksOf(json)
  let label = ''
  return Array.from({ length: count }, (_, place) => {
    if (marks.has(place)) label = marks.get(place) ?? ''
    return label
  })
}

/** The first of the names, which are joined by "|"; one within a name is written "/|". */
function nameIn(texts: unknown, field: number): string | undefined {
  const text: unknown = Array.isArray(texts) ? texts[field] : undefined
  return typeof text === 'string'
    ? text
        .normalize('NFC')
        .split(/(?<!\/)\|/, 1)[0]!
        .replaceAll('/|', '|')
    : undefined
}

/** Whether the server has sorted these by their names, and not by others, such as "Mitchell, Joni". */
function followsNames({ value: letter }: Run, keys: readonly (string | undefined)[]): boolean {
  let before = ''
  return keys.every(key => {
    if (key === undefined) return false
    const name = folded(key)
    const isInOrder = name >= before
    before = name
    return isInOrder && (letter === '' || bucketAt(name, 0) === bucketAt(folded(letter), 0))
  })
}

/** None from a list that makes no sense: the items are worth more than their years. */
function yearsById(json: JsonObject): Map<string, string> {
  let ids: readonly string[] = []
  try {
    ids = sortedIdsOf(json)
  } catch (error) {
    Loggers.carPlay.warning(`a list has no years: ${error}`)
  }
  const labels = indexLabels(json, ids.length)
  return new Map(ids.map((id, place) => [id, /^\d{4}$/.test(labels[place]!) ? labels[place]! : '']))
}
