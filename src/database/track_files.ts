import { existsSync } from 'node:fs'
import { basename, dirname } from 'node:path'
import type { Store } from '#platform/object_store/store.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { TrackDownloadEntity } from './track_download_entity.ts'

/** A name that memory cards take, whose file system refuses some characters. */
export const safeFileName = (name: string): string => name.replace(/[:*?"<>|\\]/g, '_')

/**
 * Where the file of a downloaded track is, or will be. Older versions named files by the track's id as it is. Fails for
 * an id that leads out of the folder: ids come from the server.
 */
export function trackFilePath(folder: string, trackId: string): string {
  const safe = safeFileName(trackId)
  const path = `${folder}/${safe !== trackId && existsSync(`${folder}/${trackId}`) ? trackId : safe}`
  // Names with a dot in front are the folder's own.
  if (/(^|\/)(\.|$)|\0/.test(trackId)) throw new Error(`${trackId} can't name a file`)
  return path
}

export const temporaryPrefix = 'temp-'

/** Where a file is written before it is whole. */
export const tempFilePath = (path: string): string =>
  path.includes('/') ? `${dirname(path)}/${temporaryPrefix}${safeFileName(basename(path))}` : path

/** Whether the track's file is there now: it has its name only when it is whole. Another one may be about to take its place. */
export const isTrackDownloaded = threadFunction(
  import.meta.url,
  'isTrackDownloaded',
  (folder: string, trackId: string, store: Store) =>
    store.box(TrackDownloadEntity).query({ trackId }).findIds().length > 0 &&
    existsSync(trackFilePath(folder, trackId)),
)

/** Whether a downloaded track still counts: a card that isn't in the phone may come back. */
export const fileKept = (folder: string, trackId: string): boolean =>
  !existsSync(folder) || existsSync(trackFilePath(folder, trackId))
