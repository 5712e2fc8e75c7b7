import { unawaited } from '#common/failures.ts'
import type { AnalyticsProperties } from '#src/analytics/analytics_event.ts'
import type { ListenLaterItem } from '#src/database/listen_later_item.ts'
import type { PlaylistTracksUpdate } from '#src/events/events.ts'
import type { ObjectIdProfile } from '#src/library/listen_later/listen_later_json.ts'
import type { ObjectId, ObjectType } from '#src/records/object_id.ts'
import type { ProfileSettings } from '#src/records/profile_settings.ts'
import type { SyncResponseStatus } from '#src/records/sync_response_status.ts'
import type { TaskContext } from '#src/tasks/task_context.ts'

/** Objects of one kind that share a change. */
interface ChangedObjects {
  readonly objectType: string
  readonly objectIds: readonly string[]
}

interface ChangedMarks extends ChangedObjects {
  readonly objectType: ObjectType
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
  /** All of a library is there. What the phone knew beside it has gone without a word. */
  libraryComplete: undefined
  profilesChanged: undefined
  /** The marks that follow stand for the edits that were sent. */
  syncMarkers: undefined
  ban: ChangedMarks
  unBan: ChangedMarks
  addFavorite: ChangedMarks
  removeFavorite: ChangedMarks
  addToLibrary: ChangedMarks
  removeFromLibrary: ChangedMarks
  updateRating: ObjectId & { readonly profileId: string; readonly rating: number | undefined }
  syncListenLater: undefined
  updateListenLaterItem: ListenLaterItem
  removeListenLaterItem: ObjectIdProfile
  tagsChanged: { readonly tagIds: readonly string[] }
  downloadedPlaylistTracksChanged: PlaylistTracksUpdate
  removedPlaylists: readonly string[]
  playlistsChanged: { readonly playlistIds: readonly string[] }
  playlistFoldersChanged: { readonly playlistFolderIds: readonly string[] }
  removedPlaylistFolders: readonly string[]
  updatePlaylistFoldersCache: readonly string[]
  recentsChanged: undefined
  locationsChanged: undefined
  /** New metadata is stored, or that the server has none, whatever it then calls the object. */
  updatedObject: ChangedObjects
}

type NamesOf<Data> = {
  [Name in keyof SyncEvents]: SyncEvents[Name] extends Data ? Name : never
}[keyof SyncEvents]

export type SyncEvent = {
  [Name in keyof SyncEvents]: readonly [name: Name, data: SyncEvents[Name]]
}[keyof SyncEvents]

/** All of them travel under one name, many at a time: a first synchronisation changes every object. */
export const syncEventsName = 'syncEvents'
/** Events at a time, and objects in an event: the main thread deals with so many before the screen gets its turn. */
export const mostTogether = 250

/** Collects them, so that nothing is told which isn't stored in the end. */
export class SyncEventSender {
  readonly #context: Pick<TaskContext, 'emit'>
  #waiting: SyncEvent[] = []
  /** The ids in some of those events. */
  readonly #groups = new Map<string, string[]>()

  constructor(context: Pick<TaskContext, 'emit'>) {
    this.#context = context
  }

  add<Name extends keyof SyncEvents>(
    name: Name,
    ...data: undefined extends SyncEvents[Name] ? [data?: SyncEvents[Name]] : [data: SyncEvents[Name]]
  ): void {
    this.#waiting.push([name, data[0]] as unknown as SyncEvent)
  }

  /** Together with others that aren't sent yet and share all but their ids. */
  addObject<Name extends NamesOf<ChangedObjects>>(
    name: Name,
    objectId: string,
    shared: Omit<SyncEvents[Name], 'objectIds'>,
  ): void {
    const group = [name, ...Object.values(shared)].join(' ')
    let objectIds = this.#groups.get(group)
    if (!objectIds || objectIds.length >= mostTogether) {
      objectIds = []
      this.#groups.set(group, objectIds)
      this.#waiting.push([name, { ...shared, objectIds }] as unknown as SyncEvent)
    }
    objectIds.push(objectId)
  }

  send(): void {
    const events = this.#waiting
    this.forget()
    for (let start = 0; start < events.length; start += mostTogether) {
      const some = events.slice(start, start + mostTogether)
      unawaited(this.#context.emit(syncEventsName, some), 'telling what a synchronisation has changed')
    }
  }

  /** What they told of has not come to be. */
  forget(): void {
    this.#waiting = []
    this.#groups.clear()
  }
}
