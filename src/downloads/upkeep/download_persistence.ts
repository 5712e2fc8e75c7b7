/*
 * Carries downloads over a logout. `persistDownloads` writes the item and track records to a file,
 * then the owner and the settings to the preferences. `restoreDownloads` brings the settings and
 * records back, queues completions for the server and returns what is unfinished. The record work
 * runs as thread functions through the store's operation queue, so it gets what it needs as
 * arguments. Restoring doesn't check the owner: callers have to ask `hasPersistedDownloadsFor`
 * first.
 */
import { existsSync } from 'node:fs'
import { readFile, rm } from 'node:fs/promises'
import * as z from 'zod'
import { fromJsonText, jsonObject, toJsonText } from '#common/json_records.ts'
import { di } from '#common/service_locator.ts'
import { writeWholeFileSync } from '#platform/files/files.ts'
import type { Store } from '#platform/object_store/store.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import type { StoreOperation } from '#src/database/store_background_op_queue.ts'
import { StoreBackgroundOpQueueManager } from '#src/database/store_background_op_queue_manager.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import { fileKept } from '#src/database/track_files.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { DownloadItemRequest } from '#src/records/downloads/download_item_request.ts'
import { DownloadMutations } from '../download_mutations.ts'
import { missingTracks } from '../worker/finished_tracks.ts'
import { persistedDownloadsPath } from '../worker/removal.ts'

const metadataKey = 'persisted_downloads_metadata'

const PersistedDownloadsMetadata = z.object({
  serverId: z.string(),
  userId: z.string(),
  smartDownloadsSettings: jsonObject,
  downloadSettings: jsonObject,
})
type PersistedDownloadsMetadata = z.infer<typeof PersistedDownloadsMetadata>
export type DownloadsOwner = Pick<PersistedDownloadsMetadata, 'serverId' | 'userId'>

const logger = Loggers.download

/**
 * The entities stay unchecked here and are read by their own `fromJson`. A file without `mediaDir`
 * is refused, although restoring uses the folder it is given and not this one.
 */
const PersistedRecords = z.object({
  mediaDir: z.string(),
  downloadableEntities: z.array(z.unknown()),
  trackDownloadEntities: z.array(z.unknown()),
})

interface PersistedCounts {
  readonly items: number
  readonly tracks: number
}

/** The records of what is on the phone, and of what was to come. */
const writeRecords = threadFunction(
  import.meta.url,
  'writeRecords',
  (mediaDir: string, store: Store): PersistedCounts => {
    // A completed record counts only while its file is still in the folder.
    const tracks = store
      .box(TrackDownloadEntity)
      .query({ dbStatus: 'completed' })
      .find()
      .filter(({ trackId }) => fileKept(mediaDir, trackId))
    const trackIds = new Set(tracks.map(({ trackId }) => trackId))
    // One remaining track is enough: a completed album of `t1` and `t2` with only `t2` on the
    // phone is noted, and one with neither is dropped. Items that aren't completed are noted
    // whatever files they have.
    const items = store
      .box(DownloadableEntity)
      .getAll()
      .filter(
        ({ dbStatus, requestedTrackIds }) =>
          dbStatus !== 'completed' || requestedTrackIds.some(id => trackIds.has(id)),
      )
    // Tracks without an item aren't worth a file; the count of 0 items then tells the caller that
    // nothing was noted.
    if (items.length > 0) {
      const content = {
        mediaDir,
        downloadableEntities: items.map(item => item.toJson()),
        trackDownloadEntities: tracks.map(track => track.toJson()),
      }
      writeWholeFileSync(persistedDownloadsPath(mediaDir), JSON.stringify(content))
    }
    return { items: items.length, tracks: tracks.length }
  },
)

/**
 * For example, 4,500 tracks go into the store in three calls, of 2000, 2000 and 500.
 */
const tracksAtATime = 2000

/** Gives what is still to be downloaded. */
const restoreRecords = threadFunction(
  import.meta.url,
  'restoreRecords',
  async (mediaDir: string, profileId: string, store: Store): Promise<DownloadItemRequest[]> => {
    // A missing or malformed file throws here, before anything in the store has changed.
    const text = await readFile(persistedDownloadsPath(mediaDir), 'utf8')
    const persisted = PersistedRecords.parse(JSON.parse(text))
    const items = persisted.downloadableEntities.map(DownloadableEntity.fromJson)
    const tracks = persisted.trackDownloadEntities.map(TrackDownloadEntity.fromJson)
    // Files may have disappeared since the logout, so the folder is asked again.
    const kept = tracks.filter(({ trackId }) => fileKept(mediaDir, trackId))
    // The tracks have to be in the store before the items are looked at, because `missingTracks`
    // gets the store to check against.
    for (let start = 0; start < kept.length; start += tracksAtATime)
      store.box(TrackDownloadEntity).putMany(kept.slice(start, start + tracksAtATime))
    // An item noted as completed that now lacks a track goes back to pending, so that it is
    // requested again and not reported to the server as complete.
    for (const item of items)
      if (item.dbStatus === 'completed' && missingTracks(item, store).length > 0) item.status = 'pending'
    const completed = items.filter(({ dbStatus }) => dbStatus === 'completed')
    // A track counts in full for each item that refers to it. If `t1` of 30 bytes belongs to an
    // album and a playlist, and `t2` of 20 only to the album, the album gets 50 and the playlist
    // 30. An unknown size adds 0.
    const sizes = new Map<string, number>()
    for (const { referencedBy, fileSize = 0 } of tracks)
      for (const id of referencedBy) sizes.set(id, (sizes.get(id) ?? 0) + fileSize)
    // Completions are reported under the profile given now, since the noted records may come from
    // an earlier login.
    const mutations = completed.map(item =>
      DownloadMutations.markDownloadAsCompletedMutation({
        objectId: item.objectId,
        objectType: item.objectType,
        profileId,
        downloadMode: item.requestContext ?? 'manual',
        downloadQuality: item.desiredDownloadQualityLevel ?? 'original',
        downloadSizeBytes: sizes.get(item.objectId) ?? 0,
      }),
    )
    // Items and mutations are written in one transaction, so an interruption can't leave a
    // completed item in the store whose completion is never reported.
    store.runInTransaction('write', () => {
      store.box(DownloadableEntity).putMany(items)
      store.box(PendingMutation).putMany(mutations)
    })
    // Failed items are back in the store but aren't requested again.
    return items
      .filter(({ dbStatus }) => dbStatus !== 'completed' && dbStatus !== 'failed')
      .map(({ objectId, objectType, requestContext }) => ({
        item: { objectId, objectType },
        requestContext,
        overwriteExisting: false,
      }))
  },
)

/** Notes down what is on the phone when its user logs out, for when the same user comes back to the same server. */
export class DownloadPersistenceService {
  readonly #mediaDir: string
  readonly #store: Store
  readonly #preferences = di.get(Preferences)
  readonly #settings = di.get(PreferencesManager)

  constructor(mediaDir: string, store: Store) {
    this.#mediaDir = mediaDir
    this.#store = store
  }

  /** Whose downloads are noted. */
  get owner(): DownloadsOwner | undefined {
    return this.#metadata
  }

  /**
   * Without readable metadata the first comparison is already false, so `owner.userId` is never
   * read from nothing. Only the metadata is asked, not whether the file of records exists.
   */
  hasPersistedDownloadsFor({ serverId, userId }: DownloadsOwner): boolean {
    const { owner } = this
    return owner?.serverId === serverId && owner.userId === userId
  }

  /** Whether there was something, and all of it is noted. */
  async persistDownloads({ serverId, userId }: DownloadsOwner): Promise<boolean> {
    logger.info(`Persisting downloads for core ${serverId} and user ${userId}`)
    // Only the folder is bound here; the operation gets the store as its last argument from the
    // queue.
    const counts = await this.#run(writeRecords.with(this.#mediaDir))
    if (!counts) logger.severe('Failed to save download entities: they could not be read or written')
    else if (counts.items === 0) logger.info('No downloads to persist')
    // Covers both a failed operation, which gives no counts, and one that found no items.
    if (!counts?.items) return false
    const { items, tracks } = counts
    logger.info(`Saved ${items} downloadable entities and ${tracks} track download entities`)
    const { downloadsPreferences, smartDownloadPreferences } = this.#settings
    const metadata = {
      serverId,
      userId,
      smartDownloadsSettings: { ...smartDownloadPreferences.toJson() },
      downloadSettings: { ...downloadsPreferences.toJson() },
    }
    try {
      // Comes after the records, so that a new owner is named only once there is something to
      // restore.
      await this.#preferences.setText(metadataKey, toJsonText(PersistedDownloadsMetadata, metadata))
      logger.info(`Saved download metadata for server ${serverId}, user ${userId}`)
    } catch (error) {
      logger.severe(`Failed to save download metadata: ${error}`)
      // Records without an owner could not be matched to a user, so they go as well.
      await this.clearPersistedDownloads()
      return false
    }
    logger.info(`Successfully persisted ${items} downloadable items and ${tracks} tracks`)
    return true
  }

  /** With the settings. Gives what is still to be downloaded; none when nothing could be restored. */
  async restoreDownloads(profileId: string): Promise<DownloadItemRequest[] | undefined> {
    // The settings are applied before the records are read, and stay applied even when the records
    // can't be restored. Without metadata both get an empty object.
    const { downloadsPreferences, smartDownloadPreferences } = this.#settings
    smartDownloadPreferences.applySettingsFromJson(this.#metadata?.smartDownloadsSettings ?? {})
    downloadsPreferences.applySettingsFromJson(this.#metadata?.downloadSettings ?? {})
    const unfinished = await this.#run(restoreRecords.with(this.#mediaDir, profileId))
    // An empty list is truthy, so a restore that leaves nothing to download clears the notes too.
    // After a failure they stay, and restoring can be tried again.
    if (unfinished) await this.clearPersistedDownloads()
    else logger.warning('Could not retrieve persisted download entities')
    return unfinished
  }

  /** For the start of the application: what the store has was noted for a logout that the last end has cut off. */
  async clearLeftovers(): Promise<void> {
    // Notes beside a filled store mean that the logout didn't get as far as emptying it, so the
    // store counts and the notes go. Beside an empty store they are kept for the next login.
    const isNoted = existsSync(persistedDownloadsPath(this.#mediaDir))
    if (isNoted && !this.#store.box(DownloadableEntity).isEmpty) await this.clearPersistedDownloads()
  }

  /**
   * The file goes first: if that fails, the metadata stays with it. Errors are only logged, so
   * callers can't rely on the notes being gone.
   */
  async clearPersistedDownloads(): Promise<void> {
    try {
      // Without the file, what it knew of is deleted at the next start.
      await rm(persistedDownloadsPath(this.#mediaDir), { force: true })
      await this.#preferences.remove(metadataKey)
    } catch (error) {
      logger.severe(`Failed to delete download entities file: ${error}`)
    }
  }

  /**
   * Read and parsed anew at each use. Unreadable metadata is logged and then counts as none, so
   * nobody owns the noted downloads.
   */
  get #metadata(): PersistedDownloadsMetadata | undefined {
    const text = this.#preferences.getText(metadataKey)
    if (text === undefined) return undefined
    try {
      return fromJsonText(PersistedDownloadsMetadata, text)
    } catch (error) {
      logger.severe(`Failed to read download metadata: ${error}`)
      return undefined
    }
  }

  /**
   * Both callers take `undefined` as a failure, so an operation run through here must give a value
   * when it succeeds.
   */
  #run<R>(operation: StoreOperation<R>): Promise<Awaited<R> | undefined> {
    return StoreBackgroundOpQueueManager.executeOperation(this.#store, operation, 'downloadableQueryOp')
  }
}
