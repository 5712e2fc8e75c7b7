import { existsSync } from 'node:fs'
import { basename, dirname, join, normalize } from 'node:path'

/** A name that memory cards take, whose file system refuses some characters. */
export const safeFileName = (name: string): string => name.replace(/[:*?"<>|\\]/g, '_')

/**
 * Where the file of a downloaded track is, or will be. Older versions named files by the track's id as it is. Fails for
 * an id that leads out of the folder: ids come from the server.
 */
export function trackFilePath(folder: string, trackId: string): string {
  const safe = safeFileName(trackId)
  const path = `${folder}/${safe !== trackId && existsSync(`${folder}/${trackId}`) ? trackId : safe}`
  const isInside = normalize(path).startsWith(join(folder, '/')) && !/(^|\/)(\.\.?)?$/.test(trackId)
  if (!isInside || trackId.includes('\0')) throw new Error(`${trackId} can't name a file`)
  return path
}

export const temporaryPrefix = 'temp-'

/** Where a file is written before it is whole. */
export const tempFilePath = (path: string): string =>
  path.includes('/') ? `${dirname(path)}/${temporaryPrefix}${safeFileName(basename(path))}` : path

/** Whether a downloaded track still counts: a card that isn't in the phone may come back. */
export const fileKept = (folder: string, trackId: string): boolean =>
  !existsSync(folder) || existsSync(trackFilePath(folder, trackId))
