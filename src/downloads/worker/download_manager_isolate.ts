/*
 * Runs the downloads on their own thread, translating commands into calls on one flow controller
 * and sending reports back to the shell. Handlers are registered first and reach the controller
 * through optional access, because it exists only after the bits are loaded and a connectivity
 * reader has answered. Removals form a chain in #removing, and new downloads wait for that chain,
 * so a request made right after a removal isn't swept away by it. On closing, transfers are
 * cancelled before the store they write to is closed.
 */
import type { Timer } from '#common/clock.ts'
import { di } from '#common/service_locator.ts'
import { Store } from '#platform/object_store/store.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { exitThread } from '#platform/threads/current_thread.ts'
import { Bits } from '#src/bits/bits.ts'
import { appConnectivityIsolate } from '#src/connectivity/workers/app_connectivity_isolate.ts'
import type { ConnectivityIsolate } from '#src/connectivity/workers/connectivity_isolate.ts'
import { getStoreModel } from '#src/database/store_model.ts'
import { levels } from '#src/logging/logger.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { DownloadItemRequest } from '#src/records/downloads/download_item_request.ts'
import { LongRunningIsolate } from '#src/threads/long_running_isolate.ts'
import { MediaStorage } from '../storage/media_storage.ts'
import { DownloadFlowController } from './download_flow_controller.ts'
import type {
  DownloadCommands,
  DownloadManagerIsolateParams,
  DownloadReports,
  SendReport,
} from './download_worker_messages.ts'
import { deleteUnknownFiles, removeDownloadedItems } from './removal.ts'

/** The downloads' own thread. Without a connection to the main thread's connectivity it does nothing. */
class DownloadManagerIsolate extends LongRunningIsolate {
  readonly #params: DownloadManagerIsolateParams
  readonly #store: Store
  readonly #preferences = new Preferences()
  readonly #preferencesManager = new PreferencesManager(this.#preferences)
  #connectivity: ConnectivityIsolate | undefined
  /**
   * Set when the thread starts during a move of the media, and cancelled in dispose.
   */
  #afterSwitch: Timer | undefined
  #flow: DownloadFlowController | undefined
  /** What is removed may be wanted again at once. */
  #removing: Promise<unknown> = Promise.resolve()

  constructor(params: DownloadManagerIsolateParams) {
    super(params)
    this.#params = params
    this.#store = Store.attach(params.storeDir, getStoreModel())
  }

  protected override async init(): Promise<void> {
    this.#addHandlers()
    // What the server is asked for depends on them, such as the languages.
    di.registerSingleton(Preferences, this.#preferences)
    await Bits.readBitsFromStorage()
    const { bridgePort, isBackgroundExecution, mediaDir } = this.#params
    const { freeDiskSpace, isAppBackgrounded, thermalStatus } = this.#params
    this.#connectivity = await appConnectivityIsolate()
    const reader = await this.#connectivity.joinUntilAnswered(bridgePort, { isWorker: isBackgroundExecution })
    // Start-up ends here with #flow undefined: 'has_download_work' answers false and download
    // requests have no effect, while removals still work on store and files. #connectivity is
    // already set, so dispose closes it.
    if (!reader) return this.log('the download isolate has no reader', { level: levels.warning })
    // A local constant stays narrowed inside the runTask callback below, which the optional field
    // would not.
    const connectivity = this.#connectivity
    const storage = new MediaStorage(mediaDir)
    const isMovingMedia = storage.moveRunsInThisProcess
    // Finished before the controller is created, so no download of this thread can be writing a
    // file while unknown ones are deleted. It is skipped while the media is being moved.
    if (!isMovingMedia) await this.#deleteUnknownFiles()
    const { downloadsPreferences } = this.#preferencesManager
    this.#flow = new DownloadFlowController({
      ...this.#params,
      reader,
      store: this.#store,
      preferences: this.#preferencesManager,
      initialPauseFacts: {
        freeDiskSpace,
        isAppBackgrounded,
        thermalStatus,
        isMovingMedia,
        isUserPaused: downloadsPreferences.userPaused,
        wifiOnlyDownloads: downloadsPreferences.wifiOnly,
      },
      send: this.#send,
      cacheAlbumImage: albumId => this.dispatch('cache_album_image' satisfies keyof DownloadReports, albumId),
      log: (message, options) => this.log(message, options),
      runTask: task => connectivity.runTask(task),
    })
    // The controller then began with isMovingMedia true, which is a reason to pause. This callback
    // takes that reason away after the switch.
    if (isMovingMedia) this.#afterSwitch = storage.afterSwitch(() => void this.#flow?.setMovingMedia(false))
  }

  /**
   * An arrow function in a field keeps its this when it is handed to the controller as a bare
   * function.
   */
  readonly #send: SendReport = (type, ...payload) => this.sendMessageToShell(type, ...payload)

  /**
   * A failure is logged and goes no further, so it can't stop the start-up that awaits this.
   */
  async #deleteUnknownFiles(): Promise<void> {
    try {
      const count = await deleteUnknownFiles(this.#params.mediaDir, this.#store)
      if (count > 0) this.log(`Deleted ${count} files that belong to no download`)
    } catch (error) {
      this.log(`Cannot delete files that belong to no download: ${error}`, { level: levels.warning })
    }
  }

  /**
   * Ties the payload type of a handler to its command, so a wrong pairing fails to compile.
   */
  #on<K extends keyof DownloadCommands>(type: K, handler: (payload: DownloadCommands[K]) => unknown): void {
    this.addHandler(type, handler)
  }

  #addHandlers(): void {
    // Waits for the removals chained so far. The wait can't reject, because #removing holds
    // promises whose errors were caught.
    const download = async (request: DownloadItemRequest) => {
      await this.#removing
      this.#flow?.downloadItem(request)
    }
    this.#on('download_item', download)
    this.#on('download_all', async albumIds => {
      // One after the other, so the albums are handed over in the order given.
      for (const objectId of albumIds) {
        const item = { objectId, objectType: 'album' as const }
        await download({ item, requestContext: 'manual', overwriteExisting: false })
      }
    })
    this.#on('notify_app_backgrounded', isBackgrounded => this.#flow?.handleAppBackgrounded(isBackgrounded))
    this.#on('cancel_download_of_tracks', trackIds => this.#flow?.cancelDownloadOfTracks(trackIds))
    this.#on('set_user_pause', isUserPaused => this.#flow?.setPauseFacts({ isUserPaused }))
    this.#on('set_moving_media', isMoving => this.#flow?.setMovingMedia(isMoving))
    // An assignment can't go through optional chaining, hence the explicit check.
    this.#on('change_quality', quality => {
      if (this.#flow) this.#flow.quality = quality
    })
    // The reload has to come before wifiOnly is read, or the old value would be applied again. The
    // user's pause isn't taken from here; it arrives by 'set_user_pause'.
    this.#on('reload_preferences', async () => {
      this.#preferences.reload()
      await Bits.readBitsFromStorage()
      const { wifiOnly: wifiOnlyDownloads } = this.#preferencesManager.downloadsPreferences
      this.#flow?.setPauseFacts({ wifiOnlyDownloads })
    })
    // With finally the thread exits even when dispose rejects.
    this.#on('prepare_for_closing', () => this.dispose().finally(exitThread))
    this.#on('cancel_all', context => this.#flow?.cancelAll(context))
    this.#on('update_thermal_status', thermalStatus => this.#flow?.setPauseFacts({ thermalStatus }))
    this.#on('remove_downloaded_items', request => {
      // Removals run one at a time, in order of arrival. The caller gets the promise with its
      // error, while the chain keeps a caught copy, so a failed removal holds up neither later
      // ones nor downloads.
      const removal = this.#removing.then(() => this.#remove(request))
      this.#removing = removal.catch(() => {})
      return removal
    })
    this.#on('has_download_work', () => this.#flow?.hasDownloadWork ?? false)
    this.#on('free_disk_space', freeDiskSpace => this.#flow?.setPauseFacts({ freeDiskSpace }))
  }

  /**
   * Does the removal first and tells the others afterwards, so no notification goes out when
   * removeDownloadedItems throws.
   */
  async #remove({ itemIds, removalReason }: DownloadCommands['remove_downloaded_items']): Promise<void> {
    const { items, trackIds, affectedItemIds } = await removeDownloadedItems({
      itemIds,
      removalReason,
      mediaDir: this.#params.mediaDir,
      store: this.#store,
      // As a function, it raises the error about a missing profile just when the id is asked for.
      profileId: () => {
        // It may have been chosen since this thread began.
        this.#preferences.reload()
        const { selectedProfileId } = this.#preferencesManager.profilePreferences
        if (selectedProfileId === undefined) throw new Error('No profile is selected')
        return selectedProfileId
      },
      cancelTransfers: async (tracks, removedItemIds) => {
        await this.#flow?.cancelItems(removedItemIds)
        await this.#flow?.cancelDownloadOfTracks(tracks)
      },
    })
    this.#flow?.fetchMissingTracks(affectedItemIds)
    // A change of location sends no analytics event. Otherwise 'manual' gives
    // 'item_removed_by_user' and any other reason 'item_removed_by_rotation', one event per item.
    if (removalReason !== 'download_location_change') {
      const who = removalReason === 'manual' ? 'user' : 'rotation'
      for (const { objectId, objectType } of items) {
        this.#send('analytics_event', {
          type: `tarnmobile.smart_downloads.item_removed_by_${who}`,
          properties: { analytics_event_version: '1.0.0', item_type: objectType, item_id: objectId },
        })
      }
    }
    // These three go out for every removal reason, including a change of location.
    this.#send('removed_download_tracks_notification', trackIds)
    this.#send('download_items_to_update_notification', affectedItemIds)
    this.#send('removed_download_items_notification', items)
  }

  protected override async dispose(): Promise<void> {
    // The order matters: the timer goes first so that it can't call a disposed controller, and
    // cancelling the transfers is awaited before the store is closed.
    this.#afterSwitch?.cancel()
    this.#flow?.dispose()
    await this.#flow?.cancelDownloadOfTracks()
    // The check lets dispose run again after the store has been closed. Queued work of the store
    // is awaited before closing, so that it isn't cut off.
    if (!this.#store.isClosed) {
      await this.#store.awaitQueueCompletion()
      this.#store.close()
    }
    this.#preferences.close()
    this.#connectivity?.close()
  }
}

export const makeDownloadManagerIsolate = threadFunction(
  import.meta.url,
  'makeDownloadManagerIsolate',
  (params: DownloadManagerIsolateParams) => new DownloadManagerIsolate(params),
)
