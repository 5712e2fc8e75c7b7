/*
 * Searches on the server and turns its page of results into sections for the car. A table holds
 * for each kind of section a schema and a way to make summaries of the data that fits it; its keys
 * also decide which parts are requested and in which order the sections appear. `search` asks for
 * the parts, reads and resolves the sections side by side, and leaves out the empty ones. Failures
 * of the request become `offline` or `searchUnavailable`, depending on the server's zones.
 */
import type * as z from 'zod'
import { di } from '#common/service_locator.ts'
import { pagePartsOf, partOf } from '#src/car_library/page_parts.ts'
import type { Core } from '#src/core/core.ts'
import { refsOf, type ThingRef } from '#src/library/kinds/find_things.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import {
  AlbumsSearchResults,
  ArtistsSearchResults,
  TopResult,
  TracksSearchResults,
} from '#src/server_answers/search_records.ts'
import { GenresData, PlaylistsData } from '#src/server_answers/sections/object_lists.ts'
import type { SearchSection, SearchSectionKind, SearchSource } from '../browse/facades.ts'
import { type MediaSummary, SourceFailure } from '../domain.ts'
import { inTime } from './server_answers.ts'
import { findSummaries, type ShownKind, summaryOf } from './summaries.ts'

type Summaries = readonly MediaSummary[]
type Found = Summaries | Promise<Summaries>

interface Part<Data> {
  readonly schema: z.ZodType<Data>
  found(data: Data, core: Core): Found
}
/**
 * The type of the data is erased so that different parts fit in one table. This holds only as long
 * as `found` gets data that was read with the schema of the same part, as `search` does.
 */
const part = <Data>(schema: z.ZodType<Data>, found: Part<Data>['found']) =>
  ({ schema, found }) as Part<unknown>

/**
 * For results that are only named by the server's answer: their ids are taken and the things
 * themselves looked up.
 */
const byIds = <Data>(schema: z.ZodType<Data>, kind: ShownKind, idsOf: (data: Data) => string[]) =>
  part(schema, (data, core) => findSummaries(core, refsOf(kind, idsOf(data))))

/** A composer or a composition has no page in the car. */
function topRefs(top: TopResult): ThingRef<ShownKind>[] {
  // At most one thing is returned. An album goes before an artist and an artist before a track,
  // and within each the general result before the one from the library. An empty list makes the
  // section disappear.
  const album = top.album ?? top.libraryAlbum
  if (album) return refsOf('album', [album.albumId])
  const artist = top.artist ?? top.libraryArtist
  if (artist) return refsOf('artist', [artist.artistId])
  const track = top.track ?? top.libraryTrack
  return track ? refsOf('track', [track.trackId]) : []
}

/** The parts of the server's page of results, in the car's order. */
const parts: Readonly<Record<SearchSectionKind, Part<unknown>>> = {
  topResult: part(TopResult, (top, core) => findSummaries(core, topRefs(top))),
  artists: byIds(ArtistsSearchResults, 'artist', ({ artists }) => artists.map(({ artistId }) => artistId)),
  albums: byIds(AlbumsSearchResults, 'album', ({ albums }) => albums.map(({ albumId }) => albumId)),
  tracks: byIds(TracksSearchResults, 'track', ({ tracks }) => tracks.map(({ trackId }) => trackId)),
  playlists: part(PlaylistsData, ({ playlists }, core) =>
    playlists.map(record => {
      const kind = record.type === 'tarnEditorial' ? 'tarnPlaylist' : 'playlist'
      // The record in the answer is enough to make the playlist, so no second lookup is needed,
      // unlike for albums or tracks.
      return summaryOf({ kind, thing: core.playlistManager.getOrCreatePlaylist(record) })
    }),
  ),
  genres: part(GenresData, ({ genres }) => genres.map(thing => summaryOf({ kind: 'genre', thing }))),
}
/**
 * Keys keep the order in which they are written above, so moving a line in the table moves the
 * section in the car.
 */
const kinds = Object.keys(parts) as SearchSectionKind[]
/**
 * Only the top result is spelt differently: `topResult` becomes `page.search.top_result`, while
 * `artists` becomes `page.search.artists`.
 */
const typeOf = (kind: SearchSectionKind) => `page.search.${kind === 'topResult' ? 'top_result' : kind}`

/** What the server finds by a name. */
export class AndroidAutoBrowseSource implements SearchSource {
  readonly #core: Core

  constructor(core: Core) {
    this.#core = core
  }

  async search(query: string): Promise<readonly SearchSection[]> {
    const answers = await this.#ask(query)
    const sections = kinds.map(async kind => {
      // A part that is absent from the answers gives an empty section, which the filter below
      // removes.
      const data = partOf(parts[kind].schema, answers, typeOf(kind))
      return { kind, items: data === undefined ? [] : await parts[kind].found(data, this.#core) }
    })
    // `Promise.all` keeps the order of `kinds`, whichever section is ready first. If one of them
    // fails, the whole search fails.
    return (await Promise.all(sections)).filter(({ items }) => items.length > 0)
  }

  async #ask(query: string) {
    const { api, connectivity } = this.#core
    // Each request would wait a while for a server that may come back.
    if (connectivity.zones === 'unreachable') throw new SourceFailure('offline', 'search scoped to downloads')
    const page = api.search(query, di.get(PreferencesManager).browseSettings)
    try {
      return await inTime('the search', pagePartsOf(this.#core, page, kinds.map(typeOf)))
    } catch (error) {
      // This replaces the code that `inTime` may have given: a timeout arrives as `offline`, but
      // leaves as `searchUnavailable` if the server's zones count as reachable.
      throw new SourceFailure(
        connectivity.zones === 'reachable' ? 'searchUnavailable' : 'offline',
        `${error}`,
      )
    }
  }
}
