/*
 * Puts together a reduced core for synchronising without the full application. One object is
 * filled step by step and handed to its own managers, so the order of assembly matters: given
 * parts first, then the profile manager, the library managers and finally the sync manager that
 * works on them.
 */
import type { Store } from '#platform/object_store/store.ts'
import type { LumoFeatureFlags } from '#src/bits/feature_flags.ts'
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
import type { TaskResult } from '#src/tasks/task_result.ts'
import type { TaskRunner } from '#src/tasks/task_runner.ts'

/** As much of a `Core` as a synchronisation in the background needs. No library objects come of it. */
export type BackgroundCore = SyncedCore & { sync(): Promise<TaskResult> }

/**
 * The parts are copied into a new object, so the caller's own object gets no managers added.
 */
export function makeBackgroundCore(parts: {
  readonly store: Store
  readonly taskRunner: TaskRunner
  readonly flags: LumoFeatureFlags
}): BackgroundCore {
  // The managers ask for what is missing only when somebody wants library objects of them.
  const core = { ...parts } as unknown as ObjectCore & BackgroundCore
  // Assigned by itself, so that it is already on the core when the managers below receive it.
  Object.assign(core, { profileManager: new ProfileManager(parts) })
  // The whole literal is evaluated before anything is assigned. While these constructors run, none
  // of them can find another manager of this group on the core; they may look for one only later.
  Object.assign(core, {
    libraryManager: new LibraryManager(core),
    albumRatingManager: new AlbumRatingManager(core),
    banManager: new BanManager(core),
    favoriteManager: new FavoriteManager(core),
    listenLaterManager: new ListenLaterManager(core),
    tagManager: new TagManager(core),
    recentManager: new RecentManager(core),
    playlistManager: new PlaylistManager(core),
    locationManager: new LocationManager(parts.store),
  } satisfies Partial<SyncedCore>)
  // Made last, when the core it receives has its managers.
  const syncManager = new SyncManager(core, { isBackground: true })
  // Extends and returns the same object that the managers hold. Repeated calls of sync() go
  // through this one sync manager.
  return Object.assign(core, { sync: () => syncManager.sync() })
}
