/*
 * Decides what the receiving thread does with each change that a synchronisation tells of. A table
 * of handlers is keyed by the name of the event, and its type ties each name to the data that
 * comes with it. The tables for the `Core` and for the background both begin with the common
 * handlers, which write preferences, report analytics and emit on the bus. The first adds calls to
 * the managers, the second only a `rest` that passes the remaining events on. No handler keeps
 * state of its own, so the order of the events is the order of their effects.
 */
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { SyncPlaylistRemovalEvent, SyncPlaylistUpdateEvent } from '#src/events/events.ts'
import type { ListenLaterManager } from '#src/library/listen_later/listen_later_manager.ts'
import type { AlbumRatingManager } from '#src/library/marks/album_rating_manager.ts'
import type { BanManager } from '#src/library/marks/ban_manager.ts'
import type { FavoriteManager } from '#src/library/marks/favorite_manager.ts'
import type { LibraryManager } from '#src/library/marks/library_manager.ts'
import type { LocationManager } from '#src/library/objects/location_manager.ts'
import { ReloadObjectStateEvent } from '#src/library/objects/reload_object_state_event.ts'
import type { PlaylistManager } from '#src/library/playlists/playlist_manager.ts'
import type { RecentManager } from '#src/library/recents/recent_manager.ts'
import type { TagManager } from '#src/library/tags/tag_manager.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { isMetadataType } from '#src/records/metadata.ts'
import type { ObjectId } from '#src/records/object_id.ts'
import type { ProfileManager } from '../profile_manager.ts'
import type { SyncEvent, SyncEvents } from './sync_events.ts'

/** What a thread does about each thing that a synchronisation has changed; nothing about the others. */
export type SyncHandlers = {
  /**
   * The result is `unknown`, so a handler may return nothing or hand back what a manager returned,
   * such as a promise.
   */
  readonly [Name in keyof SyncEvents]?: (data: SyncEvents[Name]) => unknown
} & {
  /** Takes all that has no handler of its own. */
  readonly rest?: (event: SyncEvent) => unknown
}

/** What a synchronisation brings up to date. */
export interface SyncedCore {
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
}

/**
 * Makes a handler for a whole event out of one for a single object. With `objectIds: ['a', 'b']`,
 * type `album` and profile `me`, `take` runs for a and then for b, both times with `me`. An empty
 * list calls nothing.
 */
const eachMark =
  (take: (profileId: string | undefined, object: ObjectId) => void) =>
  ({ objectIds, objectType, profileId }: SyncEvents['addFavorite']) => {
    for (const objectId of objectIds) take(profileId, { objectId, objectType })
  }

/** What has to be done wherever the synchronisation was asked for. */
function commonHandlers(): SyncHandlers {
  // Looked up as the table is built, so the service locator has to know `PreferencesManager`
  // before either table is made.
  const { downloadsPreferences, profilePreferences } = di.get(PreferencesManager)
  return {
    syncResponseStatus: status => bus.emit(new Event('sync.responseStatus', status)),
    hasDownloadableAlbums(has) {
      // An `undefined` leaves the stored value alone, while `false` is written like `true`.
      if (has !== undefined) downloadsPreferences.hasDownloadableAlbums = has
    },
    profileSettings(settings) {
      // Neither a missing nor an empty list touches what is stored. Any other list replaces the
      // whole map, so a profile that isn't in it loses its entry.
      if (!settings?.length) return
      // Pairs of id and settings, which become an object keyed by profile. If an id came twice,
      // the later settings would win.
      const byProfile = settings.map(ofProfile => [ofProfile.profileId, ofProfile])
      profilePreferences.profileSettings = Object.fromEntries(byProfile)
    },
    syncAnalyticsEvent: properties =>
      Analytics.report(
        new AnalyticsEvent('tarnmobile.sync', {
          properties: { analytics_event_version: '1.0.0', ...properties },
        }),
      ),
    downloadedPlaylistTracksChanged: update => bus.emit(new SyncPlaylistUpdateEvent(update)),
    removedPlaylists: playlistIds => bus.emit(new SyncPlaylistRemovalEvent(playlistIds)),
  }
}

/** Tells the managers of the `Core`. */
export function coreHandlers(core: SyncedCore): SyncHandlers {
  const { albumRatingManager, banManager, favoriteManager, libraryManager, listenLaterManager } = core
  const { locationManager, playlistManager, profileManager, recentManager, tagManager } = core
  // The managers that load their state again after a reset. Those for playlists, tags and recents
  // are notified at `libraryComplete` instead.
  const stateManagers = [albumRatingManager, banManager, favoriteManager, libraryManager, listenLaterManager]
  const common = commonHandlers()
  return {
    ...common,
    // Takes the place of the common handler that the spread has put here, so it has to call that
    // one itself. The preferences are written first, so that listeners who read them find the new
    // settings. An empty list writes nothing but still notifies.
    profileSettings(settings) {
      common.profileSettings?.(settings)
      if (settings) listenLaterManager.notifyListeners()
    },
    // The loads run side by side, and the handler returns before they are done.
    libraryReset() {
      for (const manager of stateManagers)
        unawaited(manager.loadState(), 'loading what a reset library has left')
    },
    // The event carries no ids, so the managers are notified without any, unlike in the handlers
    // for single changes below.
    libraryComplete() {
      playlistManager.notifyChanged()
      playlistManager.notifyRemovedPlaylistFolders()
      tagManager.notifyChanged()
      recentManager.notifyChanged()
    },
    profilesChanged: () => profileManager.loadProfiles(),
    // Has to run before the handlers of the marks that follow in the same stream. Edits to the
    // listen-later list aren't among these; `syncListenLater` clears them.
    syncMarkers() {
      favoriteManager.clearPendingFavorites()
      libraryManager.clearPendingLibraryItems()
      banManager.clearPendingBans()
      albumRatingManager.clearPendingRatings()
    },
    ban: eachMark((profileId, object) => banManager.banItem(profileId, object)),
    unBan: eachMark((profileId, object) => banManager.unBanItem(profileId, object)),
    addFavorite: eachMark((profileId, object) => favoriteManager.addFavorite(profileId, object)),
    removeFavorite: eachMark((profileId, object) => favoriteManager.removeFavorite(profileId, object)),
    addToLibrary: eachMark((profileId, object) => libraryManager.addToLibrary(profileId, object)),
    removeFromLibrary: eachMark((profileId, object) => libraryManager.removeFromLibrary(profileId, object)),
    // What is left after taking out the profile and the rating is the object itself, its id and
    // type. A rating of `undefined` is passed on as it is.
    updateRating: ({ profileId, rating, ...object }) =>
      albumRatingManager.updateRating(profileId, object, rating),
    syncListenLater: () => listenLaterManager.clearPendingItems(),
    updateListenLaterItem: item => listenLaterManager.updateListenLaterItem(item),
    removeListenLaterItem: entry => listenLaterManager.removeListenLaterItem(entry),
    tagsChanged: ({ tagIds }) => tagManager.notifyChanged(tagIds),
    playlistsChanged: ({ playlistIds }) => playlistManager.notifyChanged(playlistIds),
    playlistFoldersChanged: ({ playlistFolderIds }) =>
      playlistManager.notifyChangedPlaylistFolders(playlistFolderIds),
    removedPlaylistFolders: folderIds => playlistManager.notifyRemovedPlaylistFolders(folderIds),
    // Goes over the bus and not to `playlistManager`, so whoever listens there does the work.
    updatePlaylistFoldersCache: folderIds =>
      bus.emit(new Event('core.playlists.updatePlaylistFoldersCache', folderIds)),
    recentsChanged: () => recentManager.notifyChanged(),
    locationsChanged: () => locationManager.loadLocations(),
    // The type is a plain string here, and the check narrows it to one that the event accepts.
    // Objects of other types are passed over, and each remaining one gets an event of its own.
    updatedObject({ objectIds, objectType }) {
      if (!isMetadataType(objectType)) return
      for (const objectId of objectIds) bus.emit(new ReloadObjectStateEvent({ objectId, objectType }))
    },
  }
}

/** For a thread that synchronises while nobody shows the library. `tell` hands the application what has changed. */
export const backgroundHandlers = (tell: (event: SyncEvent) => void): SyncHandlers => ({
  ...commonHandlers(),
  rest: tell,
})
