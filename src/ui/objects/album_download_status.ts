/*
 * Lets a view follow the download of an album or a playlist. The hook makes one
 * AlbumDownloadStatus per item, which takes its first status from the cache and later ones from
 * the item's listener. React subscribes through useSyncExternalStore, which starts and stops that
 * listener, and compares the notifier's version to see whether to render again.
 */
import { useCallback, useMemo, useSyncExternalStore } from 'react'
import { ChangeNotifier } from '#common/change_notifier.ts'
import type { DownloadDataCache } from '#src/downloads/download_data_cache.ts'
import type { Downloadable, DownloadStatusListener } from '#src/library/objects/behaviours.ts'
import type { DownloadStatus } from '#src/records/downloads/download_status.ts'
import { useCore } from '#src/ui/core_scope.tsx'

export interface FollowedDownload
  extends Pick<Downloadable, 'addDownloadStatusListener' | 'removeDownloadStatusListener'> {
  readonly objectId: string
  readonly isDownloadSupported: boolean
}

/** How the download of an album or a playlist stands. It tells of other news than progress. */
export class AlbumDownloadStatus extends ChangeNotifier {
  readonly #item: FollowedDownload
  #status: DownloadStatus | undefined
  #finishedTracks = 0

  constructor(item: FollowedDownload, cache: Pick<DownloadDataCache, 'getKeyCachedData'>) {
    super()
    this.#item = item
    // Gives the first render a status before the listener has been called. It stays undefined when
    // the item can't be downloaded or the cache has nothing for it.
    if (item.isDownloadSupported) this.#status = cache.getKeyCachedData(item.objectId)?.downloadStatus
  }

  get status(): DownloadStatus | undefined {
    return this.#status
  }

  start(): void {
    if (this.#item.isDownloadSupported) this.#item.addDownloadStatusListener(this.#listener)
  }

  stop(): void {
    if (this.#item.isDownloadSupported) this.#item.removeDownloadStatusListener(this.#listener)
  }

  /**
   * An arrow function in a field, so that this is bound and stop() removes the very function that
   * start() added.
   */
  readonly #listener: DownloadStatusListener = (status, _progress, finishedTracks) => {
    // Progress alone is dropped here: going from 3 to 4 finished tracks notifies, a higher
    // percentage within the same track doesn't.
    if (status === this.#status && finishedTracks === this.#finishedTracks) return
    this.#status = status
    this.#finishedTracks = finishedTracks
    this.notifyListeners()
  }
}

/** Follows the download; none for what can't be downloaded. Another item has a status of its own. */
export function useAlbumDownloadStatus(item: FollowedDownload | undefined): AlbumDownloadStatus | undefined {
  const { downloadDataCache } = useCore().downloadManager
  // biome-ignore lint/correctness/useExhaustiveDependencies: the same item may come as another object
  const download = useMemo(
    () => item && new AlbumDownloadStatus(item, downloadDataCache),
    [item?.objectId, downloadDataCache],
  )
  // Stays the same function while download does; a new one on each render would make React
  // unsubscribe and subscribe again each time.
  const subscribe = useCallback(
    (onChange: () => void) => {
      // The listener is added before start(), so news that arrives during start() is not missed.
      download?.addListener(onChange)
      download?.start()
      return () => {
        download?.stop()
        download?.removeListener(onChange)
      }
    },
    [download],
  )
  useSyncExternalStore(subscribe, () => download?.version)
  return download
}
