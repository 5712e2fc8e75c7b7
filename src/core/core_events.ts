/*
 * Ties a `Core` to its surroundings: changes of connectivity, preferences and profile, and events
 * on the bus, become calls on its managers or a renewal of the cached pages. The subscriptions to
 * connectivity and to the times for covers go to the core's `disposer`, while notifier listeners
 * and bus handlers leave an undo in `#undo`, which `removeListeners` runs. The constructor sets
 * all of this up at once, so the `Core` must already have the four members that are taken from it
 * there.
 */
import type { Listenable, Listener } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import type { LifecycleState } from '#platform/lifecycle/lifecycle.ts'
import { DownloadedCovers } from '#src/downloads/storage/downloaded_covers.ts'
import { bus, Event, type EventHandler } from '#src/events/event_bus.ts'
import { Logger } from '#src/logging/logger.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { ObjectId } from '#src/records/object_id.ts'
import type { Core } from './core.ts'
import type { PageCacheRebuild } from './page_cache_rebuild.ts'

const wholeText = (value: unknown): value is string => typeof value === 'string'

/** What a `Core` does about what happens around it. */
export class CoreEvents {
  readonly #logger = Logger.named('Core')
  readonly #core: Core
  readonly #pages: PageCacheRebuild
  /**
   * Each entry holds the very function that was added, so that removal names the same one.
   */
  readonly #undo: (() => void)[] = []
  /**
   * Starts as true, so a first report of being online caches nothing; it takes offline and then
   * online.
   */
  #wasOnline = true

  constructor(core: Core, pages: PageCacheRebuild) {
    this.#core = core
    this.#pages = pages
    const { connectivity, disposer, downloadManager, profileManager } = core
    const preferences = di.get(PreferencesManager)
    disposer.subscription(connectivity.screenChanges.subscribe(() => this.#onConnectivityChange()))
    disposer.subscription(
      DownloadedCovers.tendTimes(connectivity).subscribe(() =>
        unawaited(downloadManager.tendDownloadedCovers(), 'looking after downloaded covers'),
      ),
    )
    const notify = () => core.notifyListeners()
    for (const notifier of [
      profileManager,
      preferences.streamingQualityPreferences,
      preferences.transportPreferences,
    ]) {
      this.#listen(notifier, notify)
    }
    this.#handle('core.profile.changed', () => pages.renew())
    this.#handle('app.locale.changed', () => {
      // Started first but not waited for: the handler's result is the renewal alone.
      unawaited(core.sync({ cause: 'languageChange' }), 'synchronising in another language')
      return pages.renew()
    })
    this.#handle('MusicAppSharedEvent.appLifecycleChanged', event =>
      this.#onLifecycleChange(event.payload as LifecycleState),
    )
    this.#handle('MusicAppSharedEvent.carConnectionChanged', event =>
      core.transport.notifyCarConnectionStatus(event.payload as boolean),
    )
    this.#handle('core.reloadObjectState', ({ payload }) => {
      // A payload that is no valid id gives undefined here, and the event is dropped.
      const object = ObjectId.safeParse(payload).data
      if (object) core.objects.reloadObject(object)
    })
    this.#handle('core.playlists.updatePlaylistFoldersCache', ({ payload }) => {
      // Entries that are not text are left out singly, so ['a', 3] passes on ['a']; a payload that
      // is no array does nothing.
      if (Array.isArray(payload))
        core.playlistManager.updatePlaylistFolderChildrenCacheFor(payload.filter(wholeText))
    })
    this.#listen(preferences.browseSettings, () => unawaited(pages.renew(), 'caching pages anew'))
  }

  /** What came through the connectivity ends with the view of it. */
  removeListeners(): void {
    // `splice(0)` empties the list as it hands it over, so a second call undoes nothing twice.
    for (const undo of this.#undo.splice(0)) undo()
  }

  #listen(notifier: Listenable, listener: Listener): void {
    notifier.addListener(listener)
    this.#undo.push(() => notifier.removeListener(listener))
  }

  #handle(name: string, handler: EventHandler): void {
    bus.addEventHandler(name, handler)
    this.#undo.push(() => bus.removeEventHandler(name, handler))
  }

  #onConnectivityChange(): void {
    this.#core.notifyListeners()
    const { isOnline } = this.#core.connectivity
    if (isOnline === this.#wasOnline) return
    // Noted before `isRunning` is looked at: coming back online during a run starts no second one,
    // and the next needs another time offline.
    this.#wasOnline = isOnline
    if (isOnline && !this.#pages.isRunning)
      unawaited(this.#pages.run(), 'caching pages after a time without a connection')
  }

  #onLifecycleChange(state: LifecycleState): void {
    const { bugReportingManager, downloadManager, transport } = this.#core
    this.#logger.info(`notifyDidChangeAppLifecycleState(AppLifecycleState.${state})`)
    bugReportingManager.notifyDidChangeAppLifecycleState(state)
    const queue = transport.playQueue.state
    // A queue that is still loading counts as playing here.
    downloadManager.notifyDidChangeAppLifecycleState(state, queue === 'playing' || queue === 'loading')
    if (state === 'resumed') this.#onResumed()
    transport.notifyDidChangeAppLifecycleState(state)
  }

  #onResumed(): void {
    const { messagingManager } = this.#core
    di.get(PreferencesManager).reload()
    unawaited(this.#core.sync({ cause: 'appResume' }), 'synchronising after a time in the background')
    unawaited(
      messagingManager.fetchMessages().then(() => bus.emit(new Event('messaging.updated_messages'))),
      'fetching messages',
    )
    // Does not wait for the fetch above, so it can not count on the messages that brings.
    messagingManager.processPendingMessageActions()
  }
}
