import type { Store } from '#platform/object_store/store.ts'
import type { LumoFeatureFlags } from '#src/app/feature_flags.ts'
import { ProfileManager } from '#src/core/profile_manager.ts'
import { type SyncedCore, SyncManager } from '#src/core/sync/sync_manager.ts'
import { ListenLaterManager } from '#src/library/listen_later/listen_later_manager.ts'
import { LocationManager } from '#src/library/location_manager.ts'
import { AlbumRatingManager } from '#src/library/marks/album_rating_manager.ts'
import { BanManager } from '#src/library/marks/ban_manager.ts'
import { FavoriteManager } from '#src/library/marks/favorite_manager.ts'
import { LibraryManager } from '#src/library/marks/library_manager.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import { PlaylistManager } from '#src/library/playlists/playlist_manager.ts'
import { RecentManager } from '#src/library/recents/recent_manager.ts'
import { TagManager } from '#src/library/tags/tag_manager.ts'
import type { TaskResult } from '#src/threads/task_result.ts'
import type { TaskRunner } from '#src/threads/task_runner.ts'

/** As much of a `Core` as a synchronisation in the background needs. No library objects come of it. */
export class BackgroundCore implements SyncedCore {
  readonly store: Store
  readonly taskRunner: TaskRunner
  readonly flags: LumoFeatureFlags
  readonly profileManager: ProfileManager
  readonly libraryManager: LibraryManager
  readonly albumRatingManager: AlbumRatingManager
  readonly banManager: BanManager
  readonly favoriteManager: FavoriteManager
  readonly listenLaterManager: ListenLaterManager
  readonly tagManager: TagManager
  readonly recentManager: RecentManager
  readonly playlistManager: PlaylistManager
  readonly locationManager: LocationManager

  readonly #syncManager = new SyncManager(this, { isBackground: true })

  constructor(store: Store, taskRunner: TaskRunner, flags: LumoFeatureFlags) {
    this.store = store
    this.taskRunner = taskRunner
    this.flags = flags
    this.profileManager = new ProfileManager(this)
    this.libraryManager = new LibraryManager(this)
    this.albumRatingManager = new AlbumRatingManager(this)
    this.banManager = new BanManager(this)
    this.favoriteManager = new FavoriteManager(this)
    // These ask for the rest only when somebody wants library objects of them.
    const core = this as unknown as ObjectCore
    this.listenLaterManager = new ListenLaterManager(core)
    this.tagManager = new TagManager(core)
    this.recentManager = new RecentManager(core)
    this.playlistManager = new PlaylistManager(core)
    this.locationManager = new LocationManager(store)
  }

  sync(): Promise<TaskResult> {
    return this.#syncManager.sync()
  }
}
