import { ChangeNotifier } from '#common/change_notifier.ts'
import type { DownloadStatus } from '#src/records/downloads/download_status.ts'
import type { DownloadableRequestContextType } from '#src/records/downloads/downloadable_request_context_type.ts'

/** That of all its tracks, in bits per second and Hz. */
export interface DownloadedFormats {
  readonly isMixed: boolean
  readonly isLossyFormat: boolean
  readonly format: string | undefined
  readonly bps: number | undefined
  readonly sampleRate: number | undefined
  readonly bitsPerSample: number | undefined
}

/** What the phone knows of the download of an album or a playlist. */
export interface DownloadableCacheEntry {
  readonly downloadStatus: DownloadStatus | undefined
  readonly requestContextType: DownloadableRequestContextType | undefined
  readonly formatInfo: DownloadedFormats | undefined
  /** In bytes. */
  readonly downloadedSize: number
  readonly downloadedDate: Date | undefined
}

/** Spares the rows of a list a query each. Nothing can be downloaded yet. */
export class DownloadDataCache extends ChangeNotifier {
  getKeyCachedData(_objectId: string): DownloadableCacheEntry | undefined {
    return undefined
  }

  /** Whether it was told of items that it hasn't got. */
  get hasMissingItems(): boolean {
    return false
  }

  /** Reads those that it hasn't got. */
  async ensureItemsCached(_items: readonly { readonly objectId: string }[]): Promise<void> {}

  /** Reads all anew that aren't complete. */
  async refreshInProgressItems(): Promise<void> {}
}
