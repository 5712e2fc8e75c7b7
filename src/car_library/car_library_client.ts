/*
 * Reads album and artist lists for cars and turns them into ids or labelled chunks. A list is
 * first requested from the server's car address. If that answers 404, the client remembers it,
 * reads a browser page instead and does the sorting and cutting on the phone. Opening a part later
 * goes the same two ways through the section function that comes with the list. The refusal and
 * the browser pages are shared by all calls for one core and are dropped when the server stops
 * answering.
 */
import { filter } from 'rxjs'
import * as z from 'zod'
import { type JsonObject, jsonObject } from '#common/json_records.ts'
import { KeptAnswers } from '#common/kept_answers.ts'
import { di } from '#common/service_locator.ts'
import { SortKey } from '#common/sort_key.ts'
import { HttpContent } from '#src/connectivity/http/http_content.ts'
import { ServerAnswerException } from '#src/connectivity/services/server_response.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { sortedIdsOf } from '#src/server_answers/library_page_fragments.ts'
import type { CarLibraryCore } from './car_library_core.ts'
import {
  type CarAlbumSort,
  type CarArtistSort,
  type CarChunk,
  type CarLibraryList,
  type CarLibraryResult,
  type CarLibrarySurface,
  carSurfaces,
} from './car_lists.ts'
import { type CarLibraryLegacyPage, legacyPageOf, partsOfBrowserPage } from './legacy_page.ts'
import { chunkCarLibrary, numberRepeatedLabels } from './name_chunker.ts'

interface Sort {
  /**
   * Sent as the sort of a request, and also the end of a fragment's type in a browser page, as in
   * page.albumbrowser.items.sorted.date_added.
   */
  readonly wireName: string
  /** By name, so that the list can be cut at letters. Others are shown from the top as far as there is room. */
  readonly isChunked: boolean
}

/**
 * Typed by the preference, so a new choice for the user doesn't compile until it has a wire name
 * here.
 */
const albumSorts: Readonly<Record<CarAlbumSort, Sort>> = {
  alphabetical: { wireName: 'album_artist', isChunked: true },
  recentlyAdded: { wireName: 'date_added', isChunked: false },
  mostPlayed: { wireName: 'most_played', isChunked: false },
}

const artistSorts: Readonly<Record<CarArtistSort, Sort>> = {
  name: { wireName: 'name', isChunked: true },
  mostPlayed: { wireName: 'most_played', isChunked: false },
}

/** The pages of the phone's own browsers, which servers without lists for cars have as well. */
const browserPages = {
  albums: { get: 'getAlbumBrowserPage', type: 'page.albumbrowser.items', nameField: 1, hasYears: true },
  artists: { get: 'getArtistBrowserPage', type: 'page.artistbrowser.items', nameField: 0, hasYears: false },
} as const
/**
 * Its values are also the last segment of the requested path, so renaming a key of browserPages
 * changes the address.
 */
type Kind = keyof typeof browserPages

/**
 * Kept by a list's section function, so that its parts are read in the same order and for the same
 * car.
 */
interface Asked {
  readonly kind: Kind
  readonly surface: CarLibrarySurface
  readonly sort: Sort
}

/** In milliseconds. */
const legacyPagesLast = 60_000

/** The server's answer is neither a list nor its parts. */
export class CarLibraryFormatException extends Error {
  override readonly name = 'CarLibraryFormatException'
}

/**
 * The map by itself keeps no core alive, although each client refers back to its own.
 */
const clients = new WeakMap<CarLibraryCore, CarLibraryClient>()

/**
 * Lists the library's albums and artists for a car, in parts where they are many. A server that can't do that is asked for
 * the pages of the phone's browsers, and the phone cuts them.
 */
export class CarLibraryClient {
  readonly #core: CarLibraryCore
  readonly #browseSettings = di.get(PreferencesManager).browseSettings
  /** Known from a refusal, until the server goes: it may come back as a newer one. */
  #isUnsupported = false
  readonly #legacyPages = new KeptAnswers<CarLibraryLegacyPage>(legacyPagesLast)

  /** The one of this `Core`, with which it ends. */
  static forCore(core: CarLibraryCore): CarLibraryClient {
    // Creates a client just when the core has none yet, so the listeners of the constructor are
    // registered once for a core.
    return clients.getOrInsertComputed(core, () => new CarLibraryClient(core))
  }

  private constructor(core: CarLibraryCore) {
    this.#core = core
    const { connectivity, disposer, profileManager } = core
    const gone = connectivity.serverAnsweringChanges.pipe(filter(answering => answering === 'no'))
    disposer.subscription(
      gone.subscribe(() => {
        this.#isUnsupported = false
        this.#legacyPages.clear()
      }),
    )
    // The keys of the kept pages name neither the settings nor the profile, so a change of either
    // must empty them. The refusal stays, as the server is still the same.
    disposer.listen(this.#browseSettings, () => this.#legacyPages.clear())
    disposer.listen(profileManager, () => this.#legacyPages.clear())
  }

  albums(surface: CarLibrarySurface, sort: CarAlbumSort): Promise<CarLibraryList> {
    return this.#list({ kind: 'albums', surface, sort: albumSorts[sort] })
  }

  artists(surface: CarLibrarySurface, sort: CarArtistSort): Promise<CarLibraryList> {
    return this.#list({ kind: 'artists', surface, sort: artistSorts[sort] })
  }

  async #list(asked: Asked): Promise<CarLibraryList> {
    const answer = await this.#request(asked)
    // Read when the server has refused, so exactly one of answer and page is there below.
    const page = answer ? undefined : await this.#legacyPage(asked)
    return {
      result: answer ? resultFrom(answer) : resultOf(page!, asked),
      // Hands on the page that the result was made from, so offsets still fit it after the kept
      // pages have been cleared.
      section: (offset, count) => this.#section(asked, page, offset, count),
    }
  }

  async #section(
    asked: Asked,
    page: CarLibraryLegacyPage | undefined,
    offset: number,
    count: number,
  ): Promise<readonly string[]> {
    // Tried even for a list that came from a browser page, since the server may have returned with
    // car lists. While the refusal stands, this sends nothing.
    const answer = await this.#request(asked, { offset, count })
    // An answer without an array of ids gives an empty part, but an id that isn't a string throws.
    if (answer) return Array.isArray(answer['ids']) ? z.array(z.string()).parse(answer['ids']) : []
    // No page is at hand if the server made the list but refuses now; then one is read for this
    // part.
    const { ids } = page ?? (await this.#legacyPage(asked))
    // An uncut list showed no more than the cap, so its parts end there too: with a cap of 150,
    // offset 140 and count 20 give 10 ids. Chunks cover the whole list and need all ids.
    const shown = asked.sort.isChunked ? ids : ids.slice(0, carSurfaces[asked.surface].cap)
    // A negative offset would make slice count from the end.
    const start = Math.max(0, offset)
    return shown.slice(start, start + Math.max(0, count))
  }

  /** None from a server that has no lists for cars. */
  async #request(
    { kind, surface, sort }: Asked,
    range: { offset?: number; count?: number } = {},
  ): Promise<JsonObject | undefined> {
    if (this.#isUnsupported) return undefined
    const { api, connectivity } = this.#core
    const body = {
      profileId: api.profileId,
      browseSettings: this.#browseSettings,
      surface: carSurfaces[surface].wireName,
      sort: sort.wireName,
      ...range,
    }
    try {
      const { data } = await connectivity.requests.post(
        `/browse/carlibrary/${kind}`,
        HttpContent.fromJson(body),
      )
      return jsonObject.parse(data)
    } catch (error) {
      // Other statuses and failures to connect go to the caller and leave the flag alone, so a
      // passing fault doesn't turn the car lists off.
      if (!(error instanceof ServerAnswerException) || error.response.status !== 404) throw error
      this.#isUnsupported = true
      return undefined
    }
  }

  #legacyPage({ kind, sort }: Asked): Promise<CarLibraryLegacyPage> {
    // The surface isn't in the key, because the cap is applied after reading and both kinds of car
    // can share a page.
    return this.#legacyPages.get(`${kind} ${sort.wireName}`, () => this.#readLegacyPage(kind, sort))
  }

  async #readLegacyPage(kind: Kind, { wireName, isChunked }: Sort): Promise<CarLibraryLegacyPage> {
    const { get, type, nameField, hasYears } = browserPages[kind]
    const page = this.#core.api[get](this.#browseSettings)
    const sortedType = `${type}.sorted.${wireName}`
    if (isChunked) {
      const yearType = hasYears ? `${type}.sorted.date` : undefined
      return legacyPageOf(page, sortedType, {
        filterType: `${type}.filter`,
        filterField: nameField,
        yearType,
      })
    }
    const { sorted } = await partsOfBrowserPage(page, sortedType)
    // The keys can stay empty, as resultOf reads them just for sorts that are chunked.
    return { ids: sortedIdsOf(sorted, { isDescending: true }), keys: [] }
  }
}

/**
 * The lists stay unknown here so that null or a wrong type reaches resultFrom, which decides by
 * Array.isArray. If both are arrays, ids win.
 */
const ListAnswer = z.object({
  /** How many rows the server allows for. */
  threshold: z.int(),
  totalCount: z.int(),
  ids: z.unknown().optional(),
  chunks: z.unknown().optional(),
})

function resultFrom(json: JsonObject): CarLibraryResult {
  const { totalCount, ids, chunks } = ListAnswer.parse(json)
  if (Array.isArray(ids)) return { totalCount, ids: z.array(z.string()).parse(ids) }
  if (Array.isArray(chunks)) return { totalCount, chunks: chunksFrom(chunks) }
  throw new CarLibraryFormatException('reply has neither ids nor chunks')
}

const Chunk = z.object({
  offset: z.int(),
  count: z.int(),
  label: z.string(),
  children: z.unknown().optional(),
})

/**
 * Works from the innermost level outwards and numbers repeated labels among siblings, not across
 * levels.
 */
const chunksFrom = (json: readonly unknown[]): CarChunk[] =>
  numberRepeatedLabels(
    json.map(each => {
      const { children, ...chunk } = Chunk.parse(each)
      return Array.isArray(children) ? { ...chunk, children: chunksFrom(children) } : chunk
    }),
  )

/**
 * The arrays of the page run in parallel: one place means the same row in ids, keys, names and
 * years.
 */
function resultOf(page: CarLibraryLegacyPage, { surface, sort }: Asked): CarLibraryResult {
  const { ids, keys, names, years } = page
  const { cap } = carSurfaces[surface]
  const totalCount = ids.length
  const chunks = sort.isChunked
    ? chunkCarLibrary(totalCount, cap, place => keys[place]!, {
        ...(years && { dateAt: place => years[place]! }),
        ...(names && { nameAt: place => names[place]! }),
        nameSortKey: SortKey.get,
      })
    : undefined
  // Also reached by name when the chunker returns no chunks. The count stays that of the whole
  // list: 600 albums by mostPlayed in carPlay give totalCount 600 and 499 ids.
  return chunks ? { totalCount, chunks } : { totalCount, ids: ids.slice(0, cap) }
}
