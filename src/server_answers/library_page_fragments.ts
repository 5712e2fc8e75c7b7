import { type Observable, Subject, takeUntil } from 'rxjs'
import * as z from 'zod'
import { clock, TimeoutError, type Timer } from '#common/clock.ts'
import { type JsonObject, jsonObject, listOf } from '#common/json_records.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'

export type PageJsons = ReadonlyMap<string, JsonObject>

/** How long a page is read on after the answer, in milliseconds: what still comes goes into the page cache. */
const lingering = 20_000

/**
 * Single parts of a server page, by type: `wanted`, and those of `alongside` that have come. Live ones are given as soon
 * as all are there. With only stored ones, newer ones have `settle` milliseconds to come. None when the page ends
 * without the wanted part; a failure when it breaks off or when the time limit passes without it.
 */
export function libraryPageJsonsOf(
  fragments: Observable<ResponseFragment>,
  wanted: string,
  settle: number,
  timeLimit?: number,
  { alongside = [] }: { alongside?: readonly string[] } = {},
): Promise<PageJsons | undefined> {
  const result = Promise.withResolvers<PageJsons | undefined>()
  const cached = new Map<string, JsonObject>()
  const fresh = new Map<string, JsonObject>()
  const types = [wanted, ...alongside]
  const stop = new Subject<void>()
  const timers: Timer[] = []
  let isAnswered = false
  let settling: Timer | undefined

  /** With the best that has come; without the wanted part, with the failure when there is one. */
  const answer = (failure?: { error: unknown }) => {
    if (isAnswered) return
    isAnswered = true
    for (const timer of timers.splice(0)) timer.cancel()
    timers.push(clock.after(lingering, () => stop.next()))
    const best = new Map([...cached, ...fresh])
    if (!best.has(wanted) && failure) result.reject(failure.error)
    else result.resolve(best.has(wanted) ? best : undefined)
  }
  const end = (failure?: { error: unknown }) => {
    answer(failure)
    for (const timer of timers) timer.cancel()
  }
  const take = (fragment: ResponseFragment) => {
    const { type = '', isFromCache } = fragment
    if (isAnswered || !types.includes(type)) return
    const json = jsonObject.safeParse(fragment.jsonData)
    if (!json.success) return
    if (isFromCache) {
      if (!cached.has(type)) cached.set(type, json.data)
      if (type === wanted && !settling) timers.push((settling = clock.after(settle, () => answer())))
    } else {
      fresh.set(type, json.data)
      if (types.every(each => fresh.has(each))) answer()
    }
  }

  if (timeLimit !== undefined) {
    const limit = clock.after(timeLimit, () => {
      answer({ error: new TimeoutError(`no ${wanted} fragment`) })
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

/** The ids of a list that the server has sorted, first those that have what it is sorted by. */
export function sortedIdsOf(json: JsonObject): string[] {
  const { primarySort, fallbackSort } = SortedIds.parse(json)
  return [...primarySort, ...fallbackSort]
}
