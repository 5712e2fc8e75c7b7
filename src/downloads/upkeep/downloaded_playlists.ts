/*
 * Listens on the bus for changed and removed playlists and adapts records, files and requests.
 * Tracks that leave a playlist lose its reference, and those without any other are deleted with
 * their files. Tracks that come lead to a new request for the whole playlist, as soon as one of
 * them is known to be downloadable. Those without metadata wait in a map until an event about one
 * of them starts a debounced retry.
 */
import { Debouncing } from '#common/throttling.ts'
import { oneOf } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import type { Event } from '#src/events/event_bus.ts'
import type { PlaylistTracksUpdate } from '#src/events/events.ts'
import type { CoreDisposer } from '#src/logging/core_disposer.ts'
import type { DownloadItemRequest } from '#src/records/downloads/download_item_request.ts'
import { TrackMetadata } from '#src/records/metadata.ts'
import type { ObjectId } from '#src/records/object_id.ts'
import { deleteTrackFiles } from '../worker/removal.ts'

/**
 * Has to be a plain object whose functions do without "this": they are taken out by destructuring
 * and by a rest copy, which leaves behind whatever sits on a prototype.
 */
interface Downloads {
  readonly store: Store
  readonly mediaDirectory: string
  readonly disposer: CoreDisposer
  request(request: DownloadItemRequest): void
  removeItem(itemId: string): Promise<void>
  /** Resolves when nothing is written for them any more. */
  cancelTransfers(trackIds: readonly string[]): Promise<unknown>
  onTracksRemoved(trackIds: readonly string[]): void
  onItemsChanged(itemIds: readonly string[]): void
}

/** Keeps the downloads of playlists in step with what synchronisations bring. */
export class DownloadedPlaylists {
  readonly #downloads: Downloads
  /** By playlist, tracks that have come to it and of which nothing is known yet. */
  readonly #unknownTracks = new Map<string, Set<string>>()
  /**
   * Metadata tends to come for many tracks in a row; the delay gathers these events into one
   * retry.
   */
  readonly #retry = new Debouncing({ duration: 500 })

  constructor(downloads: Downloads) {
    this.#downloads = downloads
    const { disposer } = downloads
    disposer.busHandler<PlaylistTracksUpdate>('sync.playlist.update', ({ payload }) => this.#update(payload))
    disposer.busHandler<readonly string[]>('sync.playlist.removal', async ({ payload }) => {
      for (const playlistId of payload) await downloads.removeItem(playlistId)
    })
    // Can be passed bare, because the field is an arrow function and is set before the
    // constructor's body runs.
    disposer.busHandler('core.reloadObjectState', this.#onMetadata)
  }

  async #update({ playlistId, addedTracks, removedTracks }: PlaylistTracksUpdate): Promise<void> {
    // Awaited, so that the deletion of files is over before the same update can request the
    // playlist again.
    if (removedTracks.length > 0) await this.#removeTracks(playlistId, removedTracks)
    if (addedTracks.length > 0) this.#addTracks(playlistId, addedTracks)
  }

  async #removeTracks(playlistId: string, trackIds: readonly string[]): Promise<void> {
    const { mediaDirectory, store, ...downloads } = this.#downloads
    const removed = new Set(trackIds)
    // Playlist and tracks change in one transaction, so no reader finds a track dropped by the one
    // but still referenced in the other.
    const { orphans, sharing } = store.runInTransaction('write', () => {
      const items = store.box(DownloadableEntity)
      const item = items.query({ objectId: playlistId }).findFirst()
      // Without a record there is nothing to change, yet onItemsChanged below is still told of the
      // playlist.
      if (!item) return { orphans: [], sharing: [] }
      item.requestedTrackIds = item.requestedTrackIds.filter(id => !removed.has(id))
      items.put(item)
      const tracks = store.box(TrackDownloadEntity)
      const affected = tracks.query({ trackId: oneOf(trackIds) }).find()
      // For the playlist "list", the references [list] become empty and the track is an orphan,
      // while [list, album] become [album] and the track stays.
      for (const track of affected) track.referencedBy = track.referencedBy.filter(id => id !== playlistId)
      const shared = affected.filter(({ referencedBy }) => referencedBy.length > 0)
      const unneeded = affected.filter(({ referencedBy }) => referencedBy.length === 0)
      tracks.putMany(shared)
      tracks.removeMany(unneeded.map(({ id }) => id))
      return {
        orphans: unneeded.map(({ trackId }) => trackId),
        sharing: shared.flatMap(({ referencedBy }) => referencedBy),
      }
    })
    // Told after the transaction, so that whoever reads the store in response finds the new state.
    downloads.onTracksRemoved(orphans)
    downloads.onItemsChanged([...new Set([playlistId, ...sharing])])
    if (orphans.length === 0) return
    // Transfers must have ended before the files go; one still running could put its file back
    // after the deletion.
    await downloads.cancelTransfers(orphans)
    await deleteTrackFiles(orphans, mediaDirectory, store)
  }

  #addTracks(playlistId: string, trackIds: readonly string[]): void {
    const { store, request } = this.#downloads
    const item = store.box(DownloadableEntity).query({ objectId: playlistId }).findFirst()
    if (!item) return
    const states = store.box(CoreObjectState).query({ objectId: oneOf(trackIds) })
    const known = new Map(states.find().map(({ objectId, metadata }) => [objectId, metadata]))
    let canDownload = false
    for (const trackId of trackIds) {
      // A track without a state and one whose metadata does not parse both give undefined here,
      // and both count as unknown.
      const metadata = TrackMetadata.safeParse(known.get(trackId)).data
      if (metadata) canDownload ||= metadata.isDownloadSupported && metadata.isAvailableForPlayback
      else this.#unknownTracks.getOrInsertComputed(playlistId, () => new Set()).add(trackId)
    }
    // Tracks that are known but cannot be downloaded cause no request and are not remembered
    // either.
    if (!canDownload) return
    const { requestContext } = item
    request({
      item: { objectId: playlistId, objectType: 'playlist' },
      requestContext,
      overwriteExisting: true,
    })
  }

  /** A synchronisation fetches the metadata after it has told of the tracks. */
  readonly #onMetadata = ({ payload }: Event<ObjectId>): void => {
    // Events about other objects must not push the retry further back.
    if (this.#unknownTracks.values().some(trackIds => trackIds.has(payload.objectId)))
      this.#retry.debounce(() => {
        const waiting = [...this.#unknownTracks]
        // Cleared before the loop, because #addTracks puts tracks that are still unknown back into
        // the map. Clearing afterwards would forget them.
        this.#unknownTracks.clear()
        for (const [playlistId, trackIds] of waiting) this.#addTracks(playlistId, [...trackIds])
      })
  }
}
