import type * as behaviours from './behaviours.ts'
import type { ClassOf, ModelObject } from './model_object.ts'

// Stand in the classes of library objects for behaviours that are still to be written, so that others can count on
// their types. Whoever writes one imports it in those classes and removes its function here.

/** Whoever follows a download hears of nothing. Asking for one fails. */
export function Downloadable<Base extends ClassOf<ModelObject>>(base: Base) {
  abstract class NeverDownloaded extends base {
    get downloadStatus() {
      return undefined
    }

    addDownloadStatusListener(): void {}

    removeDownloadStatusListener(): void {}

    removeDownload(): void {}

    async download(): Promise<void> {
      throw new Error('Nothing can be downloaded yet')
    }

    async cancelDownload(): Promise<boolean> {
      return false
    }

    async getEstimatedDownloadSize(): Promise<number> {
      return 0
    }
  }
  return NeverDownloaded as unknown as Base & ClassOf<behaviours.Downloadable>
}

/** Nothing is on the phone yet, which decides what can be played without a connection. */
export function DownloadableTrack<Base extends ClassOf<ModelObject>>(
  base: Base,
): Base & ClassOf<behaviours.DownloadableTrack> {
  abstract class NeverDownloaded extends base {
    get isDownloadedSync(): boolean {
      return false
    }

    get isDownloaded(): Promise<boolean> {
      return Promise.resolve(false)
    }
  }
  return NeverDownloaded
}
