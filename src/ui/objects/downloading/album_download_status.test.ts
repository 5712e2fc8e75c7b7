/*
 * Checks which news of a download AlbumDownloadStatus passes on when it wasn't asked to tell of
 * progress.
 */
import { expect, test } from 'vitest'
import type { DownloadStatusListener } from '#src/library/objects/downloadable.ts'
import { AlbumDownloadStatus } from './album_download_status.ts'

test('a download tells of other news than its progress', () => {
  const listeners = new Set<DownloadStatusListener>()
  const item = {
    objectId: 'album',
    isDownloadSupported: true,
    addDownloadStatusListener: (listener: DownloadStatusListener) => void listeners.add(listener),
    removeDownloadStatusListener: (listener: DownloadStatusListener) => void listeners.delete(listener),
  }
  const download = new AlbumDownloadStatus(item, { getKeyCachedData: () => undefined })
  const heard: unknown[] = []
  download.addListener(() => heard.push(download.status))
  download.start()
  const tell: DownloadStatusListener = (...news) => {
    for (const listener of listeners) listener(...news)
  }
  tell('inProgress', 0.1, 0)
  // Status and finished tracks are as before, so this call stays unheard; the next one is heard
  // because the finished tracks go from 0 to 1.
  tell('inProgress', 0.2, 0)
  tell('inProgress', 0.3, 1)
  tell(undefined, 0, 0)
  expect(heard).toEqual(['inProgress', 'inProgress', undefined])
  download.stop()
  // Holds because stop() hands over the very function that start() registered.
  expect(listeners.size).toBe(0)
})
