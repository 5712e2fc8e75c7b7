/*
 * Extends the library test core with fixed answers about connectivity and downloads, so that what
 * is drawn from it doesn't depend on a network. Listener calls and the version go to one private
 * ChangeNotifier.
 */
import { EMPTY } from 'rxjs'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { noDownloads } from '#src/library/objects/testing/test_core.ts'
import { LibraryTestCore } from '#src/library/testing/library_test_core.ts'

/** As much of a `Core` with a real store as lists of playlists and their folders ask for. */
export class LibrarySampleCore extends LibraryTestCore {
  readonly #changes = new ChangeNotifier()
  /**
   * The same cache under a second name, not a copy.
   */
  readonly objectCache = this.cache
  override readonly connectivity = {
    status: 'available' as const,
    serverAnsweringChanges: EMPTY,
    cacheScope: 'sample',
    forcedOffline: false,
    forcedOfflineChanges: EMPTY,
    isOffline: false,
  }
  override readonly downloadManager = {
    ...noDownloads,
    // These two override the answers spread from noDownloads: whatever is asked about, nothing
    // counts as downloaded.
    isAtLeastPartiallyDownloaded: () => false,
    containsDownloadedItems: () => false,
  }
  isSyncInProgress = false

  get version() {
    return this.#changes.version
  }
  addListener(listener: () => void): void {
    this.#changes.addListener(listener)
  }
  removeListener(listener: () => void): void {
    this.#changes.removeListener(listener)
  }
}
