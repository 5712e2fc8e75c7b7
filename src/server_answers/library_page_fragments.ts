import { type Observable, Subject, takeUntil } from 'rxjs'
import * as z from 'zod'
import { clock, TimeoutError, type Timer } from '#common/clock.ts'
import { type JsonObject, jsonObject, listOf, orNone } from '#common/json_records.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'

export type PageJsons = ReadonlyMap<string, JsonObject>

interface PageJsonsOptions {
  readonly alongside?: readonly string[]
  readonly mayLack?: readonly string[]
  readonly storedWillDo?: boolean
}

/** How long a page is read on after the answer, in milliseconds: what still comes goes into the page cache. */
const lingering = 20_000

/**
 * Single parts of a server page, by type: those that are `wanted`, and those of `alongside` that have come. Parts without
 * a body count as there, but have no JSON. Live ones are given as soon as all are there. Once the wanted ones are there,
 * even if only stored, the others and newer ones have `settle` milliseconds to come, which may depend on the moment; where
 * `storedWillDo`, only wanted parts that had no body are waited for. None when the page ends without a wanted part, except
 * for those that it `mayLack` while it has others; a failure when it breaks off or when the time limit passes without one.
 */
export function libraryPageJsonsOf(
  fragments: Observable<ResponseFragment>,
  wanted: string | readonly string[],
  settle: number | (() => number),
  timeLimit?: number,
  { alongside = [], mayLack = [], storedWillDo = false }: PageJsonsOptions = {},
): Promise<PageJsons | undefined> {
  const result = Promise.withResolvers<PageJsons | undefined>()
  const cached = new Map<string, JsonObject | undefined>()
  const fresh = new Map<string, JsonObject | undefined>()
  const required = typeof wanted === 'string' ? [wanted] : wanted
  const types = [...required, ...alongside]
  const stop = new Subject<void>()
  const timers: Timer[] = []
  let isAnswered = false
  let settling: Timer | undefined

  const isEnough = (type: string) =>
    fresh.has(type) ||
    (storedWillDo && cached.has(type) && (cached.get(type) !== undefined || alongside.includes(type)))
  const missing = () => required.filter(type => !cached.has(type) && !fresh.has(type))
  /** With the best that has come; without a wanted part, with the failure when there is one. */
  const answer = (failure?: { error: unknown }) => {
    if (isAnswered) return
    isAnswered = true
    for (const timer of timers.splice(0)) timer.cancel()
    timers.push(clock.after(lingering, () => stop.next()))
    const best = [...new Map([...cached, ...fresh])].filter((part): part is [string, JsonObject] => !!part[1])
    const lacking = missing()
    const willDo =
      !failure && lacking.length < required.length && lacking.every(type => mayLack.includes(type))
    if (lacking.length === 0 || willDo) result.resolve(new Map(best))
    else if (failure) result.reject(failure.error)
    else result.resolve(undefined)
  }
  const end = (failure?: { error: unknown }) => {
    answer(failure)
    for (const timer of timers) timer.cancel()
  }
  const take = (fragment: ResponseFragment) => {
    const { type = '', isFromCache, isEmpty } = fragment
    if (isAnswered || !types.includes(type)) return
    const json = isEmpty ? { success: true, data: undefined } : jsonObject.safeParse(fragment.jsonData)
    if (!json.success) return
    // Without content it takes nothing back.
    if (!isFromCache) fresh.set(type, json.data ?? fresh.get(type) ?? cached.get(type))
    else if (!cached.has(type)) cached.set(type, json.data)
    if (types.every(isEnough)) answer()
    else if (!settling && missing().length === 0) {
      settling = clock.after(typeof settle === 'number' ? settle : settle(), () => answer())
      timers.push(settling)
    }
  }

  if (timeLimit !== undefined) {
    const limit = clock.after(timeLimit, () => {
      answer({ error: new TimeoutError(`no ${required.join(' or ')} fragment`) })
      stop.next()
    })
    timers.push(limit)
  }
  fragments
    .pipe(takeUntil(stop))
    .forEach(take)
    .then(
      () => end(),
      error => end({ error }),
    )
  return result.promise
}

/** One part of a server page, or none. */
export async function libraryPageJsonOf(
  fragments: Observable<ResponseFragment>,
  wanted: string,
): Promise<JsonObject | undefined> {
  return (await libraryPageJsonsOf(fragments, wanted, 1000))?.get(wanted)
}

const SortedIds = z.object({ primarySort: z.array(z.string()), fallbackSort: listOf(z.string()) })

/**
 * The ids of a list that the server has sorted, first those that have what it is sorted by. It sorts everything upwards:
 * the oldest and the least played come first. Whoever wants the newest or the most played first says `isDescending`.
 */
export function sortedIdsOf(json: JsonObject, { isDescending = false } = {}): string[] {
  const { primarySort, fallbackSort } = SortedIds.parse(json)
  return [...(isDescending ? primarySort.toReversed() : primarySort), ...fallbackSort]
}

const IndexMark = z.object({ offset: z.int(), text: orNone(z.string()) })

/** What names the places of such a list, a letter or a year, by where it begins. A later name for the same place counts. */
export function indexMarksOf(json: JsonObject, index = 'ascendingIndex'): Map<number, string | undefined> {
  const marks = z.array(z.unknown()).safeParse(json[index]).data ?? []
  const readable = marks.flatMap(mark => IndexMark.safeParse(mark).data ?? [])
  return new Map(readable.map(({ offset, text }) => [offset, text]))
}
