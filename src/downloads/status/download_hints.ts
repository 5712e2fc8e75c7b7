import type { Listenable } from '#common/change_notifier.ts'
import { StateHolder } from '#common/state_holder.ts'
import type { DownloadsPreferences } from '#src/preferences/download_preferences.ts'

/** Holds what `read` says, and follows the changes of `source`. */
class FollowingHolder<S> extends StateHolder<S> {
  readonly #stopFollowing: () => void

  constructor(source: Listenable, read: () => S) {
    super(read())
    const update = () => this.emit(read())
    source.addListener(update)
    this.#stopFollowing = () => source.removeListener(update)
  }

  override close(): void {
    this.#stopFollowing()
    super.close()
  }
}

/** Whether a download has ended since the user last looked at the downloads. */
export class RecentDownloadNotificationCubit extends FollowingHolder<boolean> {
  constructor(preferences: DownloadsPreferences) {
    super(preferences, () => preferences.lastDownloadCompletedDate > preferences.lastVisitedDownloadsPageDate)
  }
}

/** Whether the library has albums that can be downloaded. */
export class DownloadableContentCubit extends FollowingHolder<boolean> {
  constructor(preferences: DownloadsPreferences) {
    super(preferences, () => preferences.hasDownloadableAlbums)
  }
}
