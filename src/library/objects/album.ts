/*
 * Gives an album its fields from a state record, keeps its playability in step with storage
 * locations, and finds its tracks. Metadata passes through `stateFrom` and then
 * `withAvailability`, both at construction and on an update, so the shown availability is derived
 * from the server's word and the location. Tracks are requested from the server first; if that
 * fails and the caller allows it, they are read from a cached album page and looked up one by one
 * through `objects`.
 */
import { filter, firstValueFrom } from 'rxjs'
import * as z from 'zod'
import { timeFrom } from '#common/iso_time.ts'
import { di } from '#common/service_locator.ts'
import { ServerUnreachableException } from '#src/connectivity/network/gate_exceptions.ts'
import { retryIndefinitely } from '#src/connectivity/services/retry_indefinitely.ts'
import { Profile } from '#src/database/profile.ts'
import { ListenLaterObject } from '#src/library/listen_later/listen_later_object.ts'
import { Markable } from '#src/library/marks/markable.ts'
import { Ratable } from '#src/library/marks/ratable.ts'
import { Playable } from '#src/library/play_requests/playable.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { ShowData } from '#src/records/album_records.ts'
import { type AlbumType, albumTypeFrom } from '#src/records/album_type.ts'
import type { ArtistLite } from '#src/records/artist_records.ts'
import type { AlbumMetadata } from '#src/records/metadata.ts'
import { TrackId } from '#src/records/object_id.ts'
import { Downloadable } from './downloadable.ts'
import { MediaObject } from './media_object.ts'
import type { ObjectCore } from './object_core.ts'
import type { Track } from './track.ts'
import { withNews } from './with_news.ts'

export type AlbumState = Readonly<
  Omit<AlbumMetadata, 'albumType' | 'importDate'> & {
    albumType?: AlbumType | undefined
    importDate?: Date | undefined
    /** The server's own word; `isAvailableForPlayback` also needs the location of the files. */
    isOffered: boolean
  }
>

/**
 * `isOffered` saves the server's flag before `withAvailability` overwrites
 * `isAvailableForPlayback`. A time that isn't a number becomes undefined, so no Invalid Date
 * reaches the state.
 */
function stateFrom({ albumType, importDate, ...metadata }: AlbumMetadata): AlbumState {
  const imported = new Date(timeFrom(importDate ?? ''))
  return {
    ...metadata,
    albumType: albumType === undefined ? undefined : albumTypeFrom(albumType),
    importDate: Number.isNaN(imported.getTime()) ? undefined : imported,
    isOffered: metadata.isAvailableForPlayback,
  }
}

/** What has no location, as from a streaming service, is always there. */
const withAvailability = (state: AlbumState, { locationManager }: ObjectCore): AlbumState => ({
  ...state,
  isAvailableForPlayback:
    state.locationId === '' || (state.isOffered && locationManager.isAvailable(state.locationId)),
})

export interface GetTracksOptions {
  /** In milliseconds. With a limit, what the phone has kept of the album's page is good enough. */
  timeout?: number | undefined
  useCacheAsFallback?: boolean
}

const TrackList = z.object({ tracks: z.array(TrackId) })

export class Album extends ListenLaterObject(
  Downloadable(Playable(Ratable(Markable(MediaObject<AlbumState, AlbumMetadata>)))),
) {
  constructor(core: ObjectCore, metadata: AlbumMetadata) {
    super(core, withAvailability(stateFrom(metadata), core))
  }

  override get id(): string {
    return this.state.albumId
  }

  override get objectType() {
    return 'album' as const
  }

  get albumId(): string {
    return this.state.albumId
  }

  get title(): string {
    return this.state.title
  }

  get albumArtist(): string {
    return this.state.albumArtist
  }

  get mainArtists(): readonly ArtistLite[] {
    return this.state.mainArtists
  }

  get imageUri(): string | undefined {
    return this.state.imageUri
  }

  get releaseDate(): string | undefined {
    return this.state.releaseDate
  }

  get originalReleaseDate(): string | undefined {
    return this.state.originalReleaseDate
  }

  get isClassical(): boolean {
    return this.state.isClassical
  }

  get isComposerRelevant(): boolean {
    return this.state.isComposerRelevant
  }

  get showData(): ShowData | undefined {
    return this.state.showData
  }

  get isLiveShow(): boolean {
    return this.showData !== undefined
  }

  get isDownloadSupported(): boolean {
    return this.state.isDownloadSupported
  }

  override get isAvailableForPlayback(): boolean {
    return this.state.isAvailableForPlayback
  }

  /** What it is called among the downloads. */
  get downloadableName(): string {
    return this.title
  }

  /** What the list of downloads is filtered by. */
  get downloadableFilterKeys(): readonly string[] {
    return [this.title, this.albumArtist]
  }

  /** After the available locations have changed. */
  updateAvailability(): void {
    // Computed from `isOffered`, not from the former availability. An offered album whose location
    // goes away turns false, and true again when it returns; built on the last result it would
    // stay false.
    const state = withAvailability(this.state, this.core)
    // Without a difference nobody is told, so listeners aren't woken for locations that don't
    // matter to this album.
    if (state.isAvailableForPlayback === this.isAvailableForPlayback) return
    this.emit(state)
    this.notifyListeners()
  }

  /** From the server, which is asked again until it answers, or from the phone's copy of the album's page. */
  async getTracks({ timeout, useCacheAsFallback = false }: GetTracksOptions = {}): Promise<Track[]> {
    try {
      // The `await` matters: without it a rejected request would leave the method past the
      // `catch`, and the cache would never be tried.
      return await this.#requestTracks(timeout)
    } catch (error) {
      // Any `timeout`, even 0, counts as leave to use the cache, and errors of every kind lead
      // there, not just a missing server.
      if (timeout === undefined && !useCacheAsFallback) throw error
    }
    return this.#cachedTracks()
  }

  /** For whom the phone has kept the album's page. Its tracks are the same for everybody. */
  get profileWithStoredPage(): string | undefined {
    const { pageCache, store } = this.core
    const others = store.box(Profile).query().values('profileId')
    // The selected profile comes first, and the others are asked only until one has a page.
    return [this.profileId, ...others].find(profileId =>
      pageCache.isCached('/pages/album', { albumId: this.id, profileId }),
    )
  }

  protected override updated(metadata: AlbumMetadata, before: Partial<AlbumState>): AlbumState {
    // Availability is worked out last, on the merged state, as either the location or the server's
    // word may be new.
    return withAvailability(withNews(before, stateFrom(metadata)), this.core)
  }

  async #requestTracks(timeout: number | undefined): Promise<Track[]> {
    const { connectivity, api } = this.core
    // Fails before any attempt, so that a caller who accepts the cache needn't wait for retries.
    if (connectivity.status !== 'available') throw new ServerUnreachableException()
    const { browseSettings } = di.get(PreferencesManager)
    return retryIndefinitely(signal => api.getAlbumTracks(this.id, browseSettings, signal), {
      ...(timeout !== undefined && { overallTimeout: timeout }),
    })
  }

  async #cachedTracks(): Promise<Track[]> {
    const { api, objects } = this.core
    const { browseSettings } = di.get(PreferencesManager)
    const profileId = this.profileWithStoredPage
    if (profileId === undefined) throw new ServerUnreachableException()
    // The page was cached under this profile, which needn't be the selected one, so the request
    // names it.
    const page = api.getAlbumPage(this.id, browseSettings, profileId)
    // With a default, a page that ends without a track section gives undefined and thus the error
    // below; otherwise `firstValueFrom` would reject with its own `EmptyError`.
    const section = await firstValueFrom(page.pipe(filter(({ type }) => type === 'page.album.tracks')), {
      defaultValue: undefined,
    })
    if (!section) throw new Error('Unable to read tracks from cached album page')
    const { tracks } = TrackList.parse(section.jsonData)
    // `Promise.all` keeps the album's order. Tracks that can't be found are left out, so of 12
    // listed with 2 unknown 10 come back.
    const found = await Promise.all(tracks.map(({ trackId }) => objects.readObject('track', trackId)))
    return found.filter(track => track !== undefined)
  }

  override toString(): string {
    return `Album[id=${this.id}, title=${this.title}, albumArtist=${this.albumArtist}]`
  }
}
