import { EMPTY } from 'rxjs'
import type { ConnectivityStatus } from '#src/connectivity/network/answers/screen_answer.ts'
import type { PendingMutation } from '#src/database/pending_mutation.ts'
import { CoreObjectCache } from '#src/library/core_object_cache.ts'
import {
  AlbumMetadata,
  type MetadataRecords,
  type MetadataType,
  objectIdOf,
  TrackMetadata,
} from '#src/library/records/metadata.ts'
import type { ContentApi } from '../content_api.ts'
import { CoreObjectsManager } from '../core_objects_manager.ts'
import type { ObjectCore } from '../object_core.ts'

export const albumMetadata = (albumId = 'album', fields: object = {}): AlbumMetadata =>
  AlbumMetadata.parse({ albumId, title: 'Blue', albumArtist: 'Joni', ...fields })

export const trackMetadata = (trackId = 'track', fields: object = {}): TrackMetadata =>
  TrackMetadata.parse({
    trackId,
    title: 'River',
    album: { albumId: 'album', title: 'Blue', albumArtist: 'Joni' },
    credits: [],
    hasLyrics: false,
    hasLRC: false,
    isPick: false,
    isLive: false,
    containsExplicitContent: false,
    ...fields,
  })

/** Keeps metadata in memory. */
export class TestMetadataRepo {
  readonly records = new Map<string, object>()

  async getMetadataObject<T extends MetadataType>(type: T, objectId: string) {
    return this.records.get(objectId) as MetadataRecords[T] | undefined
  }

  async putMetadataObject<T extends MetadataType>(type: T, record: MetadataRecords[T]): Promise<void> {
    this.records.set(objectIdOf(type, record), record)
  }
}

const unreachable = async () => ({ error: new Error('No server in this test') })

/** What library objects need, all of which a test may change. A profile is selected, and nothing is reachable. */
export class TestCore implements ObjectCore {
  readonly repo = new TestMetadataRepo()
  readonly cache = new CoreObjectCache()
  readonly unavailableLocations = new Set<string>()
  readonly cachedPages = new Set<string>()
  readonly objects = new CoreObjectsManager(this, this.cache, this.repo)
  readonly profileManager: { selectedProfile: { profileId: string } | undefined } = {
    selectedProfile: { profileId: 'me' },
  }
  readonly locationManager = { isAvailable: (id: string) => !this.unavailableLocations.has(id) }
  readonly availabilityManager = { hasConnectivity: true }
  readonly connectivity: { status: ConnectivityStatus } = { status: 'serverUnavailable' }
  readonly pageCache = { isCached: async (path: string) => this.cachedPages.has(path) }
  readonly mutations: PendingMutation[] = []
  readonly mutationsManager = {
    handleMutation: async (mutation: PendingMutation) => void this.mutations.push(mutation),
  }
  /** What was asked of the transport. */
  readonly played: unknown[][] = []
  readonly transport = { playTracks: (...request: unknown[]) => void this.played.push(request) }
  readonly api: ContentApi = {
    getMetadataObject: unreachable,
    getAlbumTracks: unreachable,
    getAlbumPage: () => EMPTY,
    getMixTracks: unreachable,
    getFolderTracks: unreachable,
    getStationInfo: unreachable,
  }
}
