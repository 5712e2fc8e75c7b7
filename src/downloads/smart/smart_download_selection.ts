/*
 * Carries out one update: it asks the server for a selection that fits the free room, and applies
 * the answer. Each round measures the room, sends the request and then checks that the answer
 * still suits the profile, the budget and the conditions. An answer that offers items already
 * complete on the phone isn't applied; the server is told of them and asked again. Otherwise new
 * items are queued and dropped ones handed on for removal. The rules are functions, so that they
 * give present values after each wait.
 */
import { unawaited } from '#common/failures.ts'
import { FileSize } from '#common/file_size.ts'
import { di } from '#common/service_locator.ts'
import { differs, oneOf } from '#platform/object_store/conditions.ts'
import { isFailure } from '#src/connectivity/services/api_response.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { Token } from '#src/database/tokens.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { SmartDownloadRequest, SmartDownloadResponse } from '#src/records/downloads/download_records.ts'
import type { ObjectId } from '#src/records/object_id.ts'
import { StaticAPI } from '#src/server_answers/static_api.ts'
import type { DownloadCore } from '../download_core.ts'
import type { DownloadManager } from '../download_manager.ts'

export type SmartDownloadUpdateRequestResult =
  | 'updatesReceived'
  | 'noUpdatesExist'
  | 'intervalNotExpired'
  | 'profileNotSelectedFailure'
  | 'notEnabled'
  | 'prohibitedByEnvironmentRules'
  | 'generalFailure'
  | 'notInitialized'

interface Rules {
  isStopped(): boolean
  isPermitted(): Promise<boolean>
  /** What the user gave smart downloads, in bytes. */
  budget(): number
}

/**
 * Limits the answers that named existing items, not the requests as such: a round repeated because
 * the profile or budget changed doesn't count.
 */
const mostRequests = 3
const logger = Loggers.smartDownloads

/** Has the server choose what is to be on the phone, and brings the downloads to that. */
export class SmartDownloadSelection {
  readonly #core: DownloadCore
  readonly #downloads: DownloadManager
  readonly #rules: Rules
  readonly #preferences = di.get(PreferencesManager)

  constructor(core: DownloadCore, downloads: DownloadManager, rules: Rules) {
    this.#core = core
    this.#downloads = downloads
    this.#rules = rules
  }

  get #profileId(): string | undefined {
    return this.#preferences.profilePreferences.selectedProfileId
  }

  /** Gives what has come of it. */
  async update(): Promise<SmartDownloadUpdateRequestResult> {
    const { connectivity, store } = this.#core
    const { space } = this.#downloads.smartDownloads
    const token = store.box(Token).query().findFirst()?.token
    if (!token) return 'generalFailure'
    let tellings = 0
    while (tellings < mostRequests) {
      const budget = this.#rules.budget()
      const availableStorageBytes = await space.remainingMediaStorageCapacity(budget)
      const { downloadQuality } = this.#preferences.downloadsPreferences
      logger.info(
        `Smart Downloads available storage - ${FileSize.getReadableSize(availableStorageBytes)} (${availableStorageBytes} bytes); quality: ${downloadQuality}`,
      )
      // Kept for the comparison after the answer, since another profile may be selected in the
      // meantime.
      const profileId = this.#profileId
      if (this.#rules.isStopped() || profileId === undefined) return 'notInitialized'
      const request: SmartDownloadRequest = { token, availableStorageBytes, profileId, downloadQuality }
      const answer = await StaticAPI.getSmartDownloadInfo(connectivity, request)
      if (this.#rules.isStopped()) return 'notInitialized'
      if (isFailure(answer)) {
        logger.info(`Smart Downloads information update request failed - status: ${answer.error}`)
        return 'generalFailure'
      }
      // Much may have changed while the server chose.
      const isPermitted = await this.#rules.isPermitted()
      // Looked at before isPermitted, which is also false when smart downloads are disabled and
      // would hide that reason.
      if (!this.#preferences.smartDownloadPreferences.enabled) return 'notEnabled'
      if (!isPermitted) return 'prohibitedByEnvironmentRules'
      // The answer was chosen for another profile or another budget, so it is dropped and a new
      // round starts with the present values.
      if (profileId !== this.#profileId || budget !== this.#rules.budget()) continue
      // The server chose without knowing what is there: it is told, and asked again.
      if (await this.#tellOfExisting(answer.data)) {
        tellings++
        continue
      }
      if (this.#rules.isStopped()) return 'notInitialized'
      // From here on the answer takes the place of what was aborted. The failures and refusals
      // above leave the mark, so that the downloads are asked for again later.
      this.#preferences.smartDownloadPreferences.downloadsAbortedDueToEnvStateChange = false
      return this.#apply(answer.data)
    }
    return 'generalFailure'
  }

  async #tellOfExisting({ download }: SmartDownloadResponse): Promise<boolean> {
    // If the server offers A, B and C, and B is complete here, B alone is reported and the result
    // is true, so none of the three is queued from this answer.
    const objectId = oneOf(download.map(item => item.objectId))
    const completed = this.#core.store.box(DownloadableEntity).query({ objectId, dbStatus: 'completed' })
    const ids = new Set(completed.values('objectId'))
    if (ids.size === 0) return false
    for (const id of ids)
      logger.info(
        `Attempt to queue download of item with ID ${id}, which already exists on device storage as a completed download`,
      )
    await this.#downloads.sendCompletedMutationsForExistingItems(
      download.filter(item => ids.has(item.objectId)),
    )
    return true
  }

  async #apply({ download, remove = [] }: SmartDownloadResponse): Promise<SmartDownloadUpdateRequestResult> {
    const queued = this.#downloads.pendingSmartDownloadsCount
    logger.info(
      `Queuing ${download.length} new Smart Downloads, removing ${remove.length} items (${queued} Smart Downloads presently queued).`,
    )
    const items = this.#core.store.box(DownloadableEntity)
    // While the phone is full, what is to be removed makes room for the next answer.
    const isFull = this.#downloads.state === 'outOfStorage'
    const added = isFull ? [] : download
    for (const { objectId, objectType } of added) {
      if (this.#rules.isStopped()) return 'notInitialized'
      // An item already stored is left alone whatever its status, so an offer that the server
      // repeats doesn't start it over.
      const known = items.query({ objectId }).findFirst()
      if (known) {
        logger.info(
          `Attempt to queue download of item with ID ${objectId}, which already exists on device storage with download status: ${known.dbStatus}`,
        )
        continue
      }
      await this.#downloads.downloadWithObjectId({ objectId, objectType }, 'smart', {
        overwriteExisting: true,
      })
    }
    // An item with an entry that something other than smart downloads asked for stays on the
    // phone, even when the server lists it for removal.
    const isUsers = ({ objectId }: ObjectId) =>
      items.query({ objectId, requestContext: differs('smart') }).count() > 0
    // Object.groupBy leaves out groups without members, hence the empty defaults.
    const { kept = [], leaving = [] } = Object.groupBy(remove, item => (isUsers(item) ? 'kept' : 'leaving'))
    // The server still takes them for smart downloads.
    unawaited(this.#downloads.sendCompletedMutationsForExistingItems(kept), 'telling of kept downloads')
    for (const { objectId } of leaving)
      unawaited(this.#downloads.queueSmartDownloadItemRemoval(objectId), 'removing a smart download')
    logger.info(
      `Smart Downloads information update received from the Core - adding ${added.length} items, removing ${leaving.length} items`,
    )
    // On a full phone with nothing leaving, the result is generalFailure: unlike noUpdatesExist it
    // doesn't count as terminal, so the controller takes the next request as due without waiting
    // for the interval.
    if (added.length + leaving.length > 0) return 'updatesReceived'
    return isFull ? 'generalFailure' : 'noUpdatesExist'
  }
}
