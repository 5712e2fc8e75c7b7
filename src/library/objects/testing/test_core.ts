import { EMPTY, type Observable } from 'rxjs'
import { ChangeNotifier, ValueNotifier } from '#common/change_notifier.ts'
import type { Store } from '#platform/object_store/store.ts'
import type { ConnectivityStatus, ServerAnswering } from '#src/connectivity/network/answers/screen_answer.ts'
import type { PendingMutation } from '#src/database/pending_mutation.ts'
import { ListenLaterManager } from '#src/library/listen_later/listen_later_manager.ts'
import { AlbumRatingManager } from '#src/library/marks/album_rating_manager.ts'
import { BanManager } from '#src/library/marks/ban_manager.ts'
import { FavoriteManager } from '#src/library/marks/favorite_manager.ts'
import { LibraryManager } from '#src/library/marks/library_manager.ts'
import { CoreObjectCache } from '#src/library/objects/core_object_cache.ts'
import { countStart } from '#src/library/play_requests/latest_wish.ts'
import { PlaylistManager } from '#src/library/playlists/playlist_manager.ts'
import { RecentManager } from '#src/library/recents/recent_manager.ts'
import { TagManager } from '#src/library/tags/tag_manager.ts'
import {
  AlbumMetadata,
  type MetadataRecords,
  type MetadataType,
  objectIdOf,
  TrackMetadata,
} from '#src/records/metadata.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import type { ContentApi } from '../content_api.ts'
import { CoreObjectsManager } from '../core_objects_manager.ts'
import type { ObjectCore } from '../object_core.ts'

/**
 * The given fields come last and so replace the defaults; the parser then checks the whole, so a
 * field of the wrong type fails here and not later in the test.
 */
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
  /**
   * Keyed by object id alone: records of two types with the same id would replace each other.
   */
  readonly records = new Map<string, object>()

  async getMetadataObject<T extends MetadataType>(type: T, objectId: string) {
    return this.records.get(objectId) as MetadataRecords[T] | undefined
  }

  async putMetadataObject<T extends MetadataType>(type: T, record: MetadataRecords[T]): Promise<void> {
    this.records.set(objectIdOf(type, record), record)
  }
}

/** Knows who is selected. A test that changes it tells the listeners. */
export class TestProfileManager extends ChangeNotifier {
  selectedProfile: { profileId: string } | undefined = { profileId: 'me' }
}

/**
 * It resolves with an error instead of rejecting, so callers take their path for a failed answer:
 * tracksOf, for one, finds no 'data' in it and gives an empty list.
 */
const unreachable = async () => ({ error: new Error('No server in this test') })

/** Finds nothing. A test that stores something has a store of its own. */
const emptyStore = {
  directory: '/nowhere',
  // Only these reads exist, whatever the cast promises. Code that writes, or reads by findUnique,
  // needs another store.
  box: () => ({
    query: () => ({
      find: () => [],
      values: () => [],
      findFirst: () => undefined,
      findIds: () => [],
      count: () => 0,
    }),
  }),
} as unknown as Store

/** Nothing is on the phone. */
export const noDownloads = {
  isPaused: false,
  stateNotifier: new ValueNotifier('operational'),
  downloadDataCache: Object.assign(new ChangeNotifier(), {
    getKeyCachedData: () => undefined,
    requestNotifyDownloadStatus: () => {},
  }),
  download: async () => {},
  cancelDownload: async () => false,
  removeDownloadedItem: async () => {},
  requestContextTypeFromTrack: () => undefined,
}

/** What library objects need, all of which a test may change. A profile is selected, and nothing is reachable. */
export class TestCore implements ObjectCore {
  /**
   * As a getter on the prototype it is there before any field is set, and a subclass can override
   * it with a store of its own that the managers below then see while they are built.
   */
  get store(): Store {
    return emptyStore
  }
  readonly repo = new TestMetadataRepo()
  readonly cache = new CoreObjectCache()
  readonly unavailableLocations = new Set<string>()
  readonly mediaDirectory = '/nowhere'
  readonly downloadManager = noDownloads
  readonly cachedPages = new Set<string>()
  /**
   * Fields are set from top to bottom, so the cache and the repo must stand above this line. The
   * managers further down get a core that is still incomplete while their constructors run.
   */
  readonly objects = new CoreObjectsManager(this, this.cache, this.repo)
  readonly profileManager = new TestProfileManager()
  /**
   * The set is read at each call, so a test may change it at any time; a track takes notice at its
   * next updateAvailability.
   */
  readonly locationManager = { isAvailable: (id: string) => !this.unavailableLocations.has(id) }
  readonly availabilityManager = { hasConnectivity: true }
  readonly connectivity: {
    status: ConnectivityStatus
    /**
     * EMPTY completes at once without a value, so whoever subscribes hears of no change.
     */
    serverAnsweringChanges?: Observable<ServerAnswering>
  } = { status: 'serverUnavailable', serverAnsweringChanges: EMPTY }
  readonly pageCache: ObjectCore['pageCache'] = { isCached: path => this.cachedPages.has(path) }
  readonly mutations: PendingMutation[] = []
  readonly mutationsManager: ObjectCore['mutationsManager'] = {
    // `void` drops the new length that push returns, so the promise resolves to undefined.
    handleMutation: async mutation => void this.mutations.push(mutation),
  }
  readonly libraryManager = new LibraryManager(this)
  readonly albumRatingManager = new AlbumRatingManager(this)
  readonly banManager = new BanManager(this)
  readonly favoriteManager = new FavoriteManager(this)
  readonly listenLaterManager = new ListenLaterManager(this)
  readonly recentManager = new RecentManager(this)
  readonly playlistManager = new PlaylistManager(this)
  readonly tagManager = new TagManager(this)
  async sync(): Promise<void> {}
  preventSync(): void {}

  /** What was asked of the transport. */
  readonly played: unknown[][] = []
  /**
   * Any property read gives a function that records its call, so no command needs to be written
   * out: playRadioStream(info, undefined) adds ['playRadioStream', info, undefined] to `played`.
   */
  readonly transport = new Proxy({} as ObjectCore['transport'], {
    get:
      (_, command) =>
      (...request: unknown[]) => {
        // Every command but 'clear' counts as a start. Only playTracks carries an action, as its
        // second argument; the others pass undefined.
        if (command !== 'clear') countStart(command === 'playTracks' ? (request[1] as PlayAction) : undefined)
        this.played.push([command, ...request])
      },
  })
  readonly api: ContentApi = {
    getMetadataObject: unreachable,
    getAlbumTracks: unreachable,
    getAlbumPage: () => EMPTY,
    getPlaylistTracks: unreachable,
    matchTracks: unreachable,
    getMixTracks: unreachable,
    getFolderTracks: unreachable,
    getEstimatedDownloadSize: unreachable,
    getStationInfo: unreachable,
  }
}
