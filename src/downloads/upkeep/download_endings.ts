/*
 * Does what is due once a download has ended: queues the news for the server, synchronises, and
 * lets the smart download rotation remove or request items. The work for each ending joins one
 * promise chain, so a step starts only after the one before it has settled, and tear-down skips
 * those still waiting. The pending mutations in the store tell how far the server is behind; while
 * completions or removals are queued there, `onSynchronised` requests no update.
 */
import { clock, withTimeout } from '#common/clock.ts'
import { di } from '#common/service_locator.ts'
import { oneOf } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import type { DownloadableItemChangeEventDispatcher } from '#src/events/download_event_dispatchers.ts'
import { stackOf } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { DownloadManager } from '../download_manager.ts'
import { DownloadMutations } from '../download_mutations.ts'
import { itemsWhere } from '../download_queries.ts'
import { SmartDownloadRotation } from '../smart/smart_download_rotation.ts'
import type { DownloadReports } from '../worker/download_worker_messages.ts'

interface Surroundings {
  readonly store: Store
  readonly downloads: Pick<
    DownloadManager,
    'isTornDown' | 'pendingSmartDownloadsCount' | 'removeDownloadedItems' | 'smartDownloads'
  >
  readonly itemChanges: DownloadableItemChangeEventDispatcher
  /** Never fails. */
  sync(): Promise<void>
}

/** Offline, what follows waits for a connection. */
const longestWait = 30_000

const logger = Loggers.download

/** Sees to what follows the end of a download: the server hears of it, and smart downloads go and come. */
export class DownloadEndings {
  readonly #around: Surroundings
  readonly #preferences = di.get(PreferencesManager)
  readonly #rotation: SmartDownloadRotation
  /** One after the other. */
  #following: Promise<void> = Promise.resolve()

  /**
   * The rotation gets functions rather than values, so each call sees the present state of the
   * store and the manager. After tear-down the count of pending downloads is 0 without a query.
   */
  constructor(around: Surroundings) {
    const { downloads, store } = around
    const coming = store.box(DownloadableEntity).query(itemsWhere.comingSmart)
    this.#around = around
    this.#rotation = new SmartDownloadRotation({
      countPending: async () => (downloads.isTornDown ? 0 : coming.count()),
      countUntold: async () => this.#countUntold(),
      remove: itemId => downloads.removeDownloadedItems([itemId], 'content_rotation'),
      requestUpdate: () => downloads.smartDownloads.requestUpdate(),
      isTornDown: () => downloads.isTornDown,
    })
  }

  onCompleted(details: DownloadReports['item_download_complete']): void {
    const { item, requestContext, size } = details
    const { downloadsPreferences, profilePreferences } = this.#preferences
    const { selectedProfileId: profileId } = profilePreferences
    // Without a profile the mutation can't be made, and everything after it is left out as well:
    // no change event, no date, no sync and no rotation.
    if (profileId === undefined) {
      const what = 'Item download completion handling not fully completed for item with ID'
      return logger.warning(`${what}: ${item.objectId} ; data: ${JSON.stringify(details)}`)
    }
    logger.fine(
      `Creating download completion mutation for item with ID: ${item.objectId} (type: ${requestContext}, size: ${size})`,
    )
    const { itemChanges, store, sync } = this.#around
    // The record may be missing; the mutation is then queued all the same, with an empty quality.
    const record = store.box(DownloadableEntity).query({ objectId: item.objectId }).findFirst()
    store.box(PendingMutation).putQueued(
      DownloadMutations.markDownloadAsCompletedMutation({
        ...item,
        profileId,
        downloadMode: requestContext ?? '',
        downloadQuality: record?.desiredDownloadQualityLevel ?? '',
        downloadSizeBytes: size,
      }),
    )
    itemChanges.notifyItemChange(item)
    downloadsPreferences.lastDownloadCompletedDate = new Date(clock.now())
    // The mutation is in the store before this step is queued, so the sync can find it. The
    // rotation comes after the sync, as it counts what the server hasn't been told.
    this.#follow(async () => {
      await sync()
      await this.#rotate(details)
    })
  }

  /** After the last attempt. */
  onFailed(details: DownloadReports['item_download_failed']): void {
    // Nothing was completed, so there is no mutation to queue and no sync to wait for.
    this.#follow(() => this.#rotate(details))
  }

  /** The server may have heard of all finished downloads now. */
  async onSynchronised(): Promise<void> {
    // A single queued completion or removal is enough to put the update off until a later sync.
    const untold = this.#countUntold()
    if (untold > 0) return logger.fine(`${untold} Smart Download mutations exist after sync.`)
    logger.fine(
      'Performing conditional Smart Downloads update request after sync where no Smart Download mutations exist.',
    )
    // The count comes from the manager here, whereas after an ended download it comes from the
    // worker's report.
    await this.#rotation.requestUpdateIfDue(this.#around.downloads.pendingSmartDownloadsCount)
  }

  /** A smart download that the server has dropped goes when something else has come. */
  removeInTurn(itemId: string): Promise<void> {
    // Doesn't join the chain, so `settle` doesn't wait for it, and a failure reaches the caller.
    return this.#rotation.removeInTurn(itemId)
  }

  /** Resolves when nothing follows any more, or offline after a while. */
  async settle(): Promise<void> {
    // Waits for the chain as it is at this moment; steps added later aren't covered. A timeout is
    // swallowed, so callers can't tell it from a finished chain.
    await withTimeout(this.#following, longestWait).catch(() => {})
  }

  /**
   * Takes the type of a failed report, but completed ones pass through here too, as they have the
   * same two fields. The ended item is dealt with before an update is considered.
   */
  async #rotate({
    queuedSmartRequests,
    requestContext,
  }: DownloadReports['item_download_failed']): Promise<void> {
    await this.#rotation.onItemEnded(requestContext, queuedSmartRequests)
    await this.#rotation.requestUpdateIfDue(queuedSmartRequests)
  }

  /**
   * Tear-down is checked when the turn of the action comes, not when it is queued. The catch at
   * the end keeps the chain resolved; without it one failure would skip all later actions.
   */
  #follow(action: () => Promise<void>): void {
    this.#following = this.#following
      .then(() => (this.#around.downloads.isTornDown ? undefined : action()))
      .catch(error => logger.warning('What follows the end of a download failed', error, stackOf(error)))
  }

  #countUntold(): number {
    const types = { dbMutationType: oneOf(['downloadCompleted', 'downloadRemoved']) }
    return this.#around.store.box(PendingMutation).query(types).count()
  }
}
