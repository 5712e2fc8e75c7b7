import { Event } from './event_bus.ts'

/** The local database could not be opened, since it has another schema. */
export class StoreOpenFailureEvent extends Event<undefined> {
  constructor() {
    super('store.open.failure')
  }
}

export interface PlaylistTracksUpdate {
  readonly playlistId: string
  readonly addedTracks: readonly string[]
  readonly removedTracks: readonly string[]
}

/** The tracks of a downloaded playlist have changed. */
export class SyncPlaylistUpdateEvent extends Event<PlaylistTracksUpdate> {
  constructor(update: PlaylistTracksUpdate) {
    super('sync.playlist.update', update)
  }
}

/** Playlists were removed; the payload is their ids. */
export class SyncPlaylistRemovalEvent extends Event<readonly string[]> {
  constructor(playlistIds: readonly string[]) {
    super('sync.playlist.removal', playlistIds)
  }
}

export class DownloadQueueChangeEvent extends Event<undefined> {
  constructor() {
    super('download.queue.change')
  }
}

/** As much of a library object's identity as travels in events. */
export interface EventObjectId {
  readonly objectId: string
  readonly objectType: string
}

export interface DownloadableItemsChangeEventDetails {
  readonly objectIds: readonly EventObjectId[]
}

/** The download state of these library objects has changed. */
export class DownloadableItemsChangeEvent extends Event<DownloadableItemsChangeEventDetails> {
  constructor(objectIds: readonly EventObjectId[]) {
    super('downloadable.items.change', { objectIds })
  }
}

export interface DownloadSessionCompletionSummaryEventDetails {
  /** How many downloads failed that had not been reported before. */
  readonly failedCount: number
}

export class DownloadSessionCompletionSummaryEvent extends Event<DownloadSessionCompletionSummaryEventDetails> {
  constructor(failedCount: number) {
    super('download.session.summary', { failedCount })
  }
}

/** `interactive`: one of many in a row, as while a slider moves. */
export type DspSettingsChangePriority = 'immediate' | 'interactive'

export interface DspSettingsChangeEventDetails {
  readonly priority: DspSettingsChangePriority
}

export class DspSettingsChangeEvent extends Event<DspSettingsChangeEventDetails> {
  constructor(priority: DspSettingsChangePriority) {
    super('dsp.settings.change', { priority })
  }
}
