import { existsSync } from 'node:fs'

/** A name that memory cards take, whose file system refuses some characters. */
export const safeFileName = (name: string): string => name.replace(/[:*?"<>|\\]/g, '_')

/** Where the file of a downloaded track is, or will be. Older versions named files by the track's id as it is. */
export function trackFilePath(folder: string, trackId: string): string {
  const safe = safeFileName(trackId)
  return safe !== trackId && existsSync(`${folder}/${trackId}`) ? `${folder}/${trackId}` : `${folder}/${safe}`
}
