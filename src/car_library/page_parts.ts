import type { Observable } from 'rxjs'
import type * as z from 'zod'
import { ServerUnreachableException } from '#src/connectivity/network/gate_exceptions.ts'
import { selectedProfileId } from '#src/library/objects/object_core.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { libraryPageJsonsOf, type PageJsons } from '#src/server_answers/library_page_fragments.ts'
import type { CarLibraryCore } from './car_library_core.ts'

/** Milliseconds for a page whose server has begun to answer and doesn't end. */
const longestLoad = 120_000
/** For what was empty when the page was stored: the server may have something by now. */
const settleOfEmpty = 1000

interface Options {
  /** Others that are given if they come in time. */
  readonly alongside?: readonly string[]
  /** Milliseconds for those, once the wanted ones are there. */
  readonly settle?: number | (() => number)
  /** Wanted ones that the server needn't have. */
  readonly mayLack?: readonly string[]
  /** Milliseconds for the whole page. */
  readonly patience?: number
}

/** Parts of a page as soon as all wanted ones are there, be they only stored. Fails when they won't come. */
export async function pagePartsOf(
  core: CarLibraryCore,
  page: Observable<ResponseFragment>,
  wanted: readonly string[],
  { settle = settleOfEmpty, patience = longestLoad, mayLack = [], alongside }: Options = {},
): Promise<PageJsons> {
  selectedProfileId(core)
  const parts = await libraryPageJsonsOf(page, wanted, settle, patience, {
    alongside,
    mayLack,
    storedWillDo: true,
  })
  if (parts) return parts
  if (!core.connectivity.isOnline) throw new ServerUnreachableException()
  if (wanted.every(type => mayLack.includes(type))) return new Map()
  throw new Error(`the page has no ${wanted.join(' and ')}`)
}

/** None where the server has sent no body. */
export function partOf<T>(schema: z.ZodType<T>, parts: PageJsons, type: string): T | undefined {
  const json = parts.get(type)
  return json && schema.parse(json)
}
