/*
 * Downloads one album or playlist: it notes down the tracks, fetches the unfinished ones a few at
 * a time, and completes the item or puts it back in the queue. The store's records carry the state
 * from step to step, and since they can change or vanish at each await, the code reads them again
 * afterwards. Long lists are handled in batches with a pause between them. An abort stops the
 * waiting for the server, cancels the running transfers and lets them settle before download
 * rejects.
 */
import { existsSync, statSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { clock } from '#common/clock.ts'
import { type AsyncResult, ParallelAsyncStage } from '#common/parallel_async_stage.ts'
import { utcNow } from '#common/utc_time.ts'
import { differs, oneOf } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import type { AnalyticsProperties } from '#src/analytics/analytics_event.ts'
import { answered, isFailure } from '#src/connectivity/services/api_response.ts'
import type { IsolateConnectivityReader } from '#src/connectivity/workers/isolate_connectivity_reader.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { downloadedFormatText, TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import { tempFilePath, trackFilePath } from '#src/database/track_files.ts'
import { levels } from '#src/logging/logger.ts'
import type { DownloadItemRequest } from '#src/records/downloads/download_item_request.ts'
import type { DownloadQualityLevel } from '#src/records/downloads/download_quality_level.ts'
import {
  enqueuedTransitionValue,
  inProgressTransitionValue,
  isConversionStatus,
  isInProgress,
} from '#src/records/downloads/download_status.ts'
import { Kestid } from '#src/records/kestid.ts'
import type { ObjectId } from '#src/records/object_id.ts'
import { StaticTarnMobileService } from '#src/server_answers/playback_addresses.ts'
import { StaticAPI } from '#src/server_answers/static_api.ts'
import type { LongRunningIsolate } from '#src/threads/long_running_isolate.ts'
import { changeRecord } from '../change_record.ts'
import { MediaFolder } from '../storage/media_folder.ts'
import { DownloadController } from './download_controller.ts'
import type { SendReport } from './download_worker_messages.ts'
import { completeDownload, missingTracks } from './finished_tracks.ts'
import { playlistTrackIds } from './playlist_tracks.ts'

export type ItemDownloadResult =
  | 'success'
  /** A smart download has let the user's own go first. */
  | 'prioritizeRegularDownloads'
  /** Nobody wants it any more. */
  | 'downloadItemRemoved'

/** What the stage needs of the downloads as a whole. */
export interface DownloadFlow {
  readonly store: Store
  readonly reader: IsolateConnectivityReader
  readonly mediaDir: string
  /** Of new downloads. */
  readonly quality: DownloadQualityLevel
  readonly browseSettings: object
  readonly send: SendReport
  readonly log: LongRunningIsolate['log']
  /** Whether something waits that the user has asked for. */
  readonly hasManualRequests: boolean
  /**
   * The stage takes this function, send and log out of the object and calls them on their own, so
   * they must not depend on `this`.
   */
  reportQueueItems(): void
}

const parallelTransfers = 4
/** Others wait while this thread writes. */
const mostAtOnce = 100

function batchesOf(ids: readonly string[]): string[][] {
  // 250 ids give three batches, of 100, 100 and 50; an empty list gives none.
  const count = Math.ceil(ids.length / mostAtOnce)
  return Array.from({ length: count }, (_, index) => ids.slice(index * mostAtOnce, (index + 1) * mostAtOnce))
}

/** What is written after the signal is aborted would come too late, so there is no need to wait for the answer. */
export function unlessAborted<T>(promise: Promise<T>, signal: AbortSignal): Promise<T> {
  const { promise: aborted, reject } = Promise.withResolvers<never>()
  const onAbort = () => reject(signal.reason)
  // A signal that is already aborted doesn't fire the event again, so the listener alone would
  // miss it.
  if (signal.aborted) onAbort()
  signal.addEventListener('abort', onAbort)
  // Only the waiting ends on an abort; the work behind the promise goes on, and the race absorbs
  // its late failure. Removing the listener keeps a long-lived signal from collecting one for each
  // call.
  return Promise.race([promise, aborted]).finally(() => signal.removeEventListener('abort', onAbort))
}

/** Brings the tracks of one album or playlist to the phone. */
export class ItemDownloadStage {
  readonly #flow: DownloadFlow
  /** By track. */
  readonly #transfers = new Map<string, DownloadController>()

  constructor(flow: DownloadFlow) {
    this.#flow = flow
  }

  /** Resolves when nothing is written for these tracks any more; for any without ids. */
  async cancelTransfers(trackIds: Iterable<string> = this.#transfers.keys()): Promise<void> {
    // The ids are copied first, because transfers leave the map while they are being cancelled. An
    // id without a running transfer counts as done at once.
    await Promise.all([...trackIds].map(id => this.#transfers.get(id)?.cancel()))
  }

  async download(
    { item, requestContext }: DownloadItemRequest,
    signal: AbortSignal,
  ): Promise<ItemDownloadResult> {
    const { log, reportQueueItems } = this.#flow
    const { objectId, objectType } = item
    const stored = this.#itemOf(objectId)
    if (!stored) return 'downloadItemRemoved'
    // What the user wants never makes way, whoever has chosen it first.
    const isSmart = stored.requestContext === 'smart' && requestContext === 'smart'
    // Decided before anything is written, so a download that makes way leaves its records as they
    // were. If either the record or the request isn't 'smart', the download goes on.
    if (isSmart && this.#flow.hasManualRequests) return 'prioritizeRegularDownloads'
    await this.#createTrackDownloadEntities(item, requestContext, signal)
    reportQueueItems()
    const trackIds = await this.#begin(objectId)
    // An array holds the tracks to fetch, a string is already the final result.
    if (!Array.isArray(trackIds)) return trackIds
    log(`Downloading ${objectType} ${objectId}`)
    await this.#transferAll(trackIds, signal)
    // The transfers have settled by now. Without this, #finish would take the cancelled tracks for
    // missing ones and change the item's status.
    signal.throwIfAborted()
    return this.#finish(item)
  }

  #itemOf(objectId: string): DownloadableEntity | undefined {
    return this.#flow.store.box(DownloadableEntity).query({ objectId }).findFirst()
  }

  #trackOf(trackId: string): TrackDownloadEntity | undefined {
    return this.#flow.store.box(TrackDownloadEntity).query({ trackId }).findFirst()
  }

  /** Looks up what the item consists of now, and notes down each track that is to be had for it. */
  async #createTrackDownloadEntities(
    item: ObjectId,
    requestContext: string | undefined,
    signal: AbortSignal,
  ): Promise<void> {
    const { log, quality, reader, send, store } = this.#flow
    const { objectId, objectType } = item
    const sizes = await unlessAborted(
      StaticAPI.getEstimatedDownloadSize(reader, objectId, objectType, quality),
      signal,
    )
    // After waiting for the server: a playlist may have changed meanwhile.
    const trackIds = await unlessAborted(this.#trackIdsOf(item), signal)
    // The sizes are a help and not a condition: if the server fails to give them, the map is empty
    // and new tracks are noted without a size.
    const estimates = new Map(
      isFailure(sizes)
        ? []
        : sizes.data.tracks.map(track => [track.trackId, Math.round(track.estimatedSizeBytes)]),
    )
    // A list may name a track twice, but it gets one record.
    const ids = [...new Set(trackIds)]
    const tracks = store.box(TrackDownloadEntity)
    // Read before the change below clears it, since isOfOtherQuality must compare with the level
    // the item had until now.
    const desired = this.#itemOf(objectId)?.desiredDownloadQualityLevel
    const isOfOtherQuality = (track: TrackDownloadEntity) => {
      // A complete track without a noted quality counts as 'original'; an incomplete one has
      // nothing to convert. If the item already aims at the present quality, nothing is converted,
      // so a repeated run doesn't start the conversion over.
      const had = track.quality ?? (track.dbStatus === 'completed' ? 'original' : undefined)
      return desired !== quality && had !== undefined && had !== quality
    }
    const converts = batchesOf(ids).some(batch =>
      tracks
        .query({ trackId: oneOf(batch) })
        .find()
        .some(isOfOtherQuality),
    )
    // The item first: if this is cut off, it still knows its tracks, and its turn comes again.
    const begun = changeRecord(this.#flow.store, DownloadableEntity, { objectId }, item => {
      // With a, b and c requested, records for a and b only, and b and d on the server's list, the
      // item ends up with a, b and d. c is dropped, while a stays although it has left the list.
      const noted = tracks.query({ trackId: oneOf(item.requestedTrackIds) }).values('trackId')
      // Nobody can fetch what has left the item before it came to the phone.
      item.requestedTrackIds = [...new Set([...noted, ...ids])]
      // What the user wants stays the user's, whoever else has asked for it.
      if (item.requestContext !== 'manual') item.requestContext = requestContext
      // An item that was being converted keeps that status in a later run, even if this run finds
      // no further track to convert.
      item.status = converts || isConversionStatus(item.status) ? 'waitingToConvert' : 'pending'
      if (!converts) return
      item.requestedAt = utcNow()
      // Cleared so that the tracks below, and then #begin, take the present quality instead of the
      // earlier one.
      item.desiredDownloadQualityLevel = undefined
    })
    // The item was removed while the server was being asked, so no tracks may be noted for it.
    if (!begun) return
    const changed = new Set([objectId])
    for (const batch of batchesOf(ids)) {
      // Lets this thread handle other work between batches. The records can change in that time,
      // so each transaction reads the item and its tracks again.
      await nextTurn()
      store.runInTransaction('write', () => {
        // Some may have left the playlist since then, or all of it the phone.
        const asked = new Set(this.#itemOf(objectId)?.requestedTrackIds)
        // If the item has gone, nothing is left of the batch and no track is created for it.
        const remaining = batch.filter(id => asked.has(id))
        const known = new Map(
          tracks
            .query({ trackId: oneOf(batch) })
            .find()
            .map(track => [track.trackId, track]),
        )
        const noted = remaining.map(trackId => {
          const track = known.get(trackId)
          const fileSize = estimates.get(trackId)
          // A track can belong to several items. The set adds this one without losing the others,
          // and keeps it from appearing twice after a repeated run.
          const referencedBy = [...new Set([...(track?.referencedBy ?? []), objectId])]
          for (const id of referencedBy) changed.add(id)
          const wanted = { referencedBy, fileSize, quality: begun.desiredDownloadQualityLevel ?? quality }
          if (!track)
            return new TrackDownloadEntity({ ...wanted, trackId, requestContext, dbStatus: 'pending' })
          // The track is shared as it is, and the estimate only fills in a size that isn't known
          // yet. Its quality isn't touched here; #begin adjusts it if the track is unfinished.
          if (!isOfOtherQuality(track))
            return Object.assign(track, { referencedBy, fileSize: track.fileSize ?? fileSize })
          // The downloaded size goes back to 0 too, or #downloadTrack could take the old file,
          // still in its place, for the finished new one.
          const { quality: had = 'original' } = track
          log(`Update TrackDownloadEntity ${trackId} quality conversion:${had} -> ${quality}`)
          // Its file plays until the new one takes its place, so what is known of it stays.
          return Object.assign(track, wanted, {
            ...{ dbStatus: 'waitingToConvert', downloadedSize: 0 },
            ...{ requestedAt: utcNow(), completedAt: undefined },
          })
        })
        for (const { trackId, quality: wanted } of noted) {
          const what = known.has(trackId) ? 'Update' : 'Create'
          log(`${what} TrackDownloadEntity ${trackId} quality:${wanted}`, { level: levels.fine })
        }
        tracks.putMany(noted)
        // In the same transaction as the tracks, so that no item is stored as complete while one
        // of its tracks waits for conversion.
        this.#reopenItems(noted.filter(({ dbStatus }) => dbStatus === 'waitingToConvert'))
      })
    }
    send('cache_update_request', [...changed])
    send('mark_item_with_download_status', { objectId, overwrite: false, status: begun.status })
    send('mark_tracks_as_downloaded', ids)
  }

  /** Those that were complete aren't any more: the tracks are fetched again. */
  #reopenItems(tracks: readonly TrackDownloadEntity[]): void {
    const items = this.#flow.store.box(DownloadableEntity)
    const itemIds = [...new Set(tracks.flatMap(({ referencedBy }) => referencedBy))]
    const complete = items.query({ objectId: oneOf(itemIds), dbStatus: 'completed' }).find()
    for (const item of complete) Object.assign(item, { status: 'waitingToConvert', requestedAt: utcNow() })
    items.putMany(complete)
  }

  async #deleteFiles(path: string): Promise<void> {
    // With force, a file that isn't there is no error, so this also works for a track that never
    // got as far as its final place.
    await rm(path, { force: true })
    await rm(tempFilePath(path), { force: true })
  }

  async #trackIdsOf({ objectId, objectType }: ObjectId): Promise<string[]> {
    const { browseSettings, reader, store } = this.#flow
    if (objectType === 'playlist') return playlistTrackIds(objectId, store, browseSettings, reader)
    return StaticAPI.getAlbumTrackIds(objectId, browseSettings, reader)
  }

  /** Gives the tracks that are still to come, or what the item has become meanwhile. */
  async #begin(objectId: string): Promise<string[] | ItemDownloadResult> {
    const { quality, send, store } = this.#flow
    const before = this.#itemOf(objectId)?.status
    // Checked before the status is changed below, as a complete item has nothing to fetch.
    if (before === 'completed') return 'success'
    const item = changeRecord(store, DownloadableEntity, { objectId }, changed => {
      changed.status = inProgressTransitionValue(changed.status)
      // An item that has begun in one quality goes on in it, even if the setting has changed since
      // then.
      changed.desiredDownloadQualityLevel ??= quality
    })
    if (!item) return 'downloadItemRemoved'
    const changed = new Set([objectId])
    const { desiredDownloadQualityLevel: desired, requestedTrackIds } = item
    const tracks = store.box(TrackDownloadEntity)
    const pending: string[] = []
    for (const batch of batchesOf(requestedTrackIds)) {
      await nextTurn()
      store.runInTransaction('write', () => {
        // A requested track without a record isn't found here and so isn't fetched in this run.
        // missingTracks still counts it in #finish, which gives the item another turn.
        const unfinished = tracks.query({ trackId: oneOf(batch), dbStatus: differs('completed') }).find()
        pending.push(...unfinished.map(({ trackId }) => trackId))
        const others = unfinished.filter(track => track.quality !== desired)
        // Whatever is there of them has another quality.
        for (const track of others) Object.assign(track, { quality: desired, downloadedSize: 0 })
        tracks.putMany(others)
        // The tracks may be shared, so the other items that refer to them are reported as changed
        // too.
        for (const id of others.flatMap(({ referencedBy }) => referencedBy)) changed.add(id)
      })
    }
    send('cache_update_request', [...changed])
    return pending
  }

  async #transferAll(trackIds: readonly string[], signal: AbortSignal): Promise<void> {
    const { log } = this.#flow
    // One iterator serves all the parallel transfers, so each id is handed out once.
    const rest = trackIds.values()
    const stage = new ParallelAsyncStage<string, void>({
      maxParallel: parallelTransfers,
      // After an abort no further track is begun. This also covers a signal aborted before the
      // listener below was added, which would never hear of it.
      take: () => (signal.aborted ? undefined : rest.next().value),
      process: async trackId => {
        await this.#downloadTrack(trackId, signal)
        return { isSuccess: true, item: trackId, result: undefined }
      },
      // A failed track is only logged. Whether the item is complete is decided in #finish, from
      // the records.
      onResult: (result: AsyncResult<string, void>) =>
        log(`result for track ${result.item} download: ${result.isSuccess ? 'success' : result.error}`, {
          level: levels.fine,
        }),
    })
    const onAbort = () => void this.cancelTransfers()
    signal.addEventListener('abort', onAbort)
    stage.wake()
    // Also when it was aborted: nobody may write the files of a run to come.
    await stage.untilIdle()
    signal.removeEventListener('abort', onAbort)
    log('finished consuming track download transformer', { level: levels.fine })
  }

  /** Fails when tracks are still missing: then the item's turn comes again. */
  #finish({ objectId, objectType }: ObjectId): ItemDownloadResult {
    const { log, send, store } = this.#flow
    const result = store.runInTransaction('write', () => {
      const item = this.#itemOf(objectId)
      if (!item) return 'removed'
      const left = missingTracks(item, store)
      if (left.length > 0) {
        log(`tracksPendingDownloadUponExit for ${objectType} ${objectId}: ${left}`, { level: levels.finer })
        // If b is the one unfinished track of a, b and c, the item returns to the queue, and the
        // error below tells the caller that the run fell short.
        item.status = enqueuedTransitionValue(item.status)
      } else {
        item.status = 'completed'
        item.completedAt = utcNow()
      }
      store.box(DownloadableEntity).put(item)
      return item.status
    })
    if (result === 'removed') return 'downloadItemRemoved'
    // Sent before the error is thrown, so that the cache also learns of an item that went back to
    // the queue.
    send('cache_update_request', [objectId])
    if (result !== 'completed') throw new Error('Pending tracks on exit')
    send('mark_item_with_download_status', { objectId, overwrite: true, status: 'completed' })
    return 'success'
  }

  async #downloadTrack(trackId: string, signal: AbortSignal): Promise<void> {
    const { log, mediaDir, reader, store } = this.#flow
    // Gives undefined when the track's record has gone, which the steps below take as the sign
    // that nobody wants it any more.
    const change = (edit: (record: TrackDownloadEntity) => void) =>
      changeRecord(store, TrackDownloadEntity, { trackId }, edit)
    const known = this.#trackOf(trackId)
    // Another item that shares the track may have completed it since #begin made the list.
    if (!known || known.dbStatus === 'completed') return
    const filePath = trackFilePath(mediaDir, trackId)
    // The last run ended after the file was whole and before that was noted down.
    if (known.downloadedSize > 0 && sizeOf(filePath) === known.downloadedSize)
      return this.#complete(trackId, known.downloadedSize, filePath)
    const track = change(changed => {
      changed.status = 'enqueued'
      changed.downloadedSize = 0
    })
    if (!track) return
    this.#markItemsInProgress(track)
    let uri: string
    try {
      uri = await unlessAborted(this.#fileUriOf(track), signal)
    } catch (error) {
      // An abort isn't a failure of the track, so it goes on with the signal's reason and without
      // a warning.
      signal.throwIfAborted()
      log(`Error getting file uri for track ${trackId}: ${error}`, { level: levels.warning })
      throw error
    }
    // The abort may have come just after the address did. cancelTransfers has then already run and
    // would miss a transfer entered now.
    signal.throwIfAborted()
    if (!this.#trackOf(trackId)) return
    log(`Downloading track ${trackId} quality:${track.quality}`)
    const transfer = new DownloadController({
      trackId,
      uri,
      filePath,
      requestContext: track.requestContext,
      serverRequests: reader.requests,
      log,
      onMetadata: text => void change(changed => changed.processETDPMetadata(JSON.parse(text))),
      onWritten: size => {
        // The progress count doubles as a check: once the record is gone, this throws into the
        // transfer.
        if (!change(changed => void (changed.downloadedSize = size)))
          throw new Error('Nobody wants the track any more')
      },
    })
    // Entered before the start, so that cancelTransfers can reach the transfer from its first
    // moment.
    this.#transfers.set(trackId, transfer)
    try {
      this.#complete(trackId, await transfer.start(), filePath)
    } catch (error) {
      // Back to 'pending' with no size, so the next run fetches the track anew. If the record has
      // gone, the report uses the copy from before the transfer.
      const left = change(changed => {
        changed.status = 'pending'
        changed.downloadedSize = 0
      })
      this.#reportTransfer(left ?? track, String(error))
      // Without a record, there is nothing to be missed.
      if (!left) return
      log(`Error downloading track ${trackId}: ${error}`, { level: levels.warning })
      throw error
    } finally {
      this.#transfers.delete(trackId)
    }
  }

  #complete(trackId: string, size: number, filePath: string): void {
    const { send, store } = this.#flow
    const track = completeDownload(store, trackId, size)
    // No record refers to the file any more, so it would stay on the phone unnoticed. The deletion
    // isn't waited for.
    if (!track) return void this.#deleteFiles(filePath)
    send('cache_update_request', track.referencedBy)
    send('mark_tracks_as_downloaded', [trackId])
    this.#reportTransfer(track, undefined)
    send('download_progress')
  }

  /** All items that contain the track; those that have gone are forgotten. */
  #markItemsInProgress({ trackId }: TrackDownloadEntity): void {
    const { send, store } = this.#flow
    const changed = store.runInTransaction('write', () => {
      const track = this.#trackOf(trackId)
      if (!track) return []
      const items = store.box(DownloadableEntity)
      const referencing = items.query({ objectId: oneOf(track.referencedBy) }).find()
      const begun = referencing.filter(({ status }) => !isInProgress(status))
      for (const item of begun) item.status = inProgressTransitionValue(item.status)
      items.putMany(begun)
      const ids = new Set(referencing.map(({ objectId }) => objectId))
      // If the track names three items and two still exist, the third id is dropped from its list.
      // With equal counts nothing has gone, and the track isn't written.
      if (ids.size < track.referencedBy.length) {
        track.referencedBy = track.referencedBy.filter(id => ids.has(id))
        store.box(TrackDownloadEntity).put(track)
      }
      return begun.map(({ objectId }) => objectId)
    })
    if (changed.length > 0) send('cache_update_request', changed)
  }

  async #fileUriOf({ trackId, quality = this.#flow.quality }: TrackDownloadEntity): Promise<string> {
    const { reader } = this.#flow
    // Two requests are needed: the playback info names the playbackTrackId with which the address
    // is asked for. The info is stored in between, so it is kept even if the second request fails.
    const playbackInfo = await answered(StaticAPI.getDownloadPlaybackInfo(reader, quality, trackId))
    changeRecord(this.#flow.store, TrackDownloadEntity, { trackId }, track => {
      track.playbackInfo = playbackInfo
    })
    const { playbackTrackId } = playbackInfo
    const [uri] = await answered(
      StaticTarnMobileService.getDownloadUris({ connectivity: reader, playbackTrackId, quality }),
    )
    if (uri === undefined) throw new Error('the track has no download address')
    return uri
  }

  /**
   * The first item that refers to the track stands for its container; with none, the type is left
   * undefined. The duration runs from the request, so it includes the time spent waiting in the
   * queue.
   */
  #reportTransfer(track: TrackDownloadEntity, error: string | undefined): void {
    const [container] = track.referencedBy
    const mode = track.requestContext?.toLowerCase()
    const isOnCard = new MediaFolder(this.#flow.mediaDir).target !== undefined
    const payload: AnalyticsProperties = {
      file_format: track.contentType,
      file_format_details: downloadedFormatText(track.downloadedFormat),
      file_size_bytes: track.fileSize,
      quality: track.quality,
      duration_ms: clock.now() - Date.parse(track.requestedAt),
      container_type: container && (Kestid.isAlbum(container) ? 'album' : 'playlist'),
      is_success: error === undefined,
      error,
      original_file_format: track.originalContentType,
      download_location: isOnCard ? 'sd_card' : 'internal_storage',
      ...(mode !== undefined && { mode }),
    }
    this.#flow.send('download_analytics', payload)
  }
}

/**
 * Undefined for a missing file, and not 0, keeps it apart from an empty one.
 */
const sizeOf = (path: string) => (existsSync(path) ? statSync(path).size : undefined)
