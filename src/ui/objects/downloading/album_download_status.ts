/*
 * Keeps the last known state of one item's download and tells listeners when it changes. The state
 * begins with what the cache holds and is then replaced by each call that the item makes to the
 * registered listener. The hook ties this to React: it makes one status object per item id, starts
 * it when the component subscribes and stops it on unsubscribing. Components read the getters
 * during render, and a notification is what makes them render again.
 */
import { useCallback, useMemo, useSyncExternalStore } from 'react'
import { ChangeNotifier } from '#common/change_notifier.ts'
import type { DownloadDataCache } from '#src/downloads/status/download_data_cache.ts'
import type { Downloadable, DownloadStatusListener } from '#src/library/objects/downloadable.ts'
import type { DownloadStatus } from '#src/records/downloads/download_status.ts'
import type { DownloadableRequestContextType } from '#src/records/downloads/downloadable_request_context_type.ts'
import { useCore } from '#src/ui/core_scope.tsx'

export interface FollowedDownload
  extends Pick<Downloadable, 'addDownloadStatusListener' | 'removeDownloadStatusListener'> {
  readonly objectId: string
  readonly isDownloadSupported: boolean
}

interface AlbumDownloadStatusOptions {
  /** Whether it tells also of progress within a track. */
  tellsOfProgress?: boolean
}

/** How the download of an album or a playlist stands. */
export class AlbumDownloadStatus extends ChangeNotifier {
  readonly #item: FollowedDownload
  readonly #cache: Pick<DownloadDataCache, 'getKeyCachedData'>
  readonly #tellsOfProgress: boolean
  #status: DownloadStatus | undefined
  #requestContextType: DownloadableRequestContextType | undefined
  #progress = 0
  /**
   * Not in the cache data read by the constructor, so it begins at 0, and a first call with
   * finished tracks counts as news.
   */
  #finishedTracks = 0

  constructor(
    item: FollowedDownload,
    cache: Pick<DownloadDataCache, 'getKeyCachedData'>,
    { tellsOfProgress = false }: AlbumDownloadStatusOptions = {},
  ) {
    super()
    this.#item = item
    this.#cache = cache
    this.#tellsOfProgress = tellsOfProgress
    // An item that can't be downloaded isn't looked up, and start() and stop() do nothing for it,
    // so its status stays undefined.
    const known = item.isDownloadSupported ? cache.getKeyCachedData(item.objectId) : undefined
    this.#status = known?.downloadStatus
    this.#requestContextType = known?.requestContextType
    this.#progress = known?.downloadProgress ?? 0
  }

  get status(): DownloadStatus | undefined {
    return this.#status
  }

  /** Whose wish it was; none while nothing is known of a download. */
  get requestContextType(): DownloadableRequestContextType | undefined {
    return this.#requestContextType
  }

  /** 1 for all of it. */
  get progress(): number {
    return this.#progress
  }

  start(): void {
    if (this.#item.isDownloadSupported) this.#item.addDownloadStatusListener(this.#listener)
  }

  stop(): void {
    if (this.#item.isDownloadSupported) this.#item.removeDownloadStatusListener(this.#listener)
  }

  /**
   * An arrow function in a field, so that start() and stop() pass the same reference with `this`
   * bound.
   */
  readonly #listener: DownloadStatusListener = (status, progress, finishedTracks) => {
    // The listener isn't told whose wish the download was, so the cache is asked again at each
    // call.
    const requestContextType = this.#cache.getKeyCachedData(this.#item.objectId)?.requestContextType
    const isNews =
      status !== this.#status ||
      finishedTracks !== this.#finishedTracks ||
      requestContextType !== this.#requestContextType ||
      (this.#tellsOfProgress && progress !== this.#progress)
    // Everything is stored before anyone is notified, since listeners read the getters. Progress
    // is stored even when it isn't news, so the next notification shows the latest value.
    this.#status = status
    this.#finishedTracks = finishedTracks
    this.#requestContextType = requestContextType
    this.#progress = progress
    if (isNews) this.notifyListeners()
  }
}

/** Follows the download; none for what can't be downloaded. Another item has a status of its own. */
export function useAlbumDownloadStatus(
  item: FollowedDownload | undefined,
  options?: AlbumDownloadStatusOptions,
): AlbumDownloadStatus | undefined {
  const { downloadDataCache } = useCore().downloadManager
  // biome-ignore lint/correctness/useExhaustiveDependencies: the same item may come as another object
  const download = useMemo(
    () => item && new AlbumDownloadStatus(item, downloadDataCache, options),
    [item?.objectId, downloadDataCache],
  )
  // Stays the same function while `download` does; a new one on each render would make React
  // unsubscribe and subscribe again.
  const subscribe = useCallback(
    (onChange: () => void) => {
      download?.addListener(onChange)
      download?.start()
      return () => {
        download?.stop()
        download?.removeListener(onChange)
      }
    },
    [download],
  )
  // The status object keeps its identity while its fields change, so React compares the version
  // instead; comparing the object would show no difference.
  useSyncExternalStore(subscribe, () => download?.version)
  return download
}
