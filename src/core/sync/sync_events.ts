import { unawaited } from '#common/failures.ts'
import type { AnalyticsProperties } from '#src/analytics/analytics_event.ts'
import type { ListenLaterItem } from '#src/database/listen_later_item.ts'
import type { PlaylistTracksUpdate } from '#src/events/events.ts'
import type { ObjectIdProfile } from '#src/library/records/listen_later_json.ts'
import type { ProfileSettings } from '#src/library/records/profile_settings.ts'
import type { SyncResponseStatus } from '#src/library/records/sync_response_status.ts'
import type { TaskContext } from '#src/threads/task_context.ts'

export interface ObjectReference {
  readonly objectId: string
  readonly objectType: string
}

export interface MarkChange extends ObjectReference {
  readonly profileId: string | undefined
}

/** What a task that changes the stored library tells the main thread, by the names of the events. */
export interface SyncEvents {
  syncResponseStatus: SyncResponseStatus
  isPartialSync: boolean
  hasDownloadableAlbums: boolean | undefined
  profileSettings: readonly ProfileSettings[] | undefined
  syncAnalyticsEvent: AnalyticsProperties
  /** All that was stored of the library is gone; what follows is another one. */
  libraryReset: undefined
  profilesChanged: undefined
  /** The marks that follow stand for the edits that were sent. */
  syncMarkers: undefined
  ban: MarkChange
  unBan: MarkChange
  addFavorite: MarkChange
  removeFavorite: MarkChange
  addToLibrary: MarkChange
  removeFromLibrary: MarkChange
  updateRating: MarkChange & { readonly rating: number | undefined }
  syncListenLater: undefined
  updateListenLaterItem: ListenLaterItem
  removeListenLaterItem: ObjectIdProfile
  tagsChanged: { readonly tagIds: readonly string[] }
  downloadedPlaylistTracksChanged: PlaylistTracksUpdate
  removedPlaylists: readonly string[]
  playlistsChanged: { readonly playlistIds: readonly string[] }
  playlistFoldersChanged: { readonly playlistFolderIds: readonly string[] }
  updatePlaylistFoldersCache: readonly string[]
  recentsChanged: undefined
  locationsChanged: undefined
  /** New metadata is stored. */
  updatedObject: ObjectReference
}

export type SyncEvent = {
  [Name in keyof SyncEvents]: readonly [name: Name, data: SyncEvents[Name]]
}[keyof SyncEvents]

/** All of them travel under one name, many at a time: a first synchronisation has some for every object. */
export const syncEventsName = 'syncEvents'
const mostTogether = 500

/** Collects them, so that nothing is told which isn't stored in the end. */
export class SyncEventSender {
  readonly #context: Pick<TaskContext, 'emit'>
  #waiting: SyncEvent[] = []

  constructor(context: Pick<TaskContext, 'emit'>) {
    this.#context = context
  }

  add<Name extends keyof SyncEvents>(
    name: Name,
    ...data: undefined extends SyncEvents[Name] ? [data?: SyncEvents[Name]] : [data: SyncEvents[Name]]
  ): void {
    this.#waiting.push([name, data[0]] as unknown as SyncEvent)
  }

  send(): void {
    const events = this.#waiting
    this.#waiting = []
    for (let start = 0; start < events.length; start += mostTogether) {
      const some = events.slice(start, start + mostTogether)
      unawaited(this.#context.emit(syncEventsName, some), 'telling what a synchronisation has changed')
    }
  }

  /** What they told of has not come to be. */
  forget(): void {
    this.#waiting = []
  }
}
