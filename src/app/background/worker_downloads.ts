/*
 * Runs one pass of downloads in the background and books the next. `runWorkerDownloads` first goes
 * through the reasons to stop, asks for new smart downloads if they are due, and then leaves the
 * work to `downloadUntilIdle`, which polls once a second for a move and judges the queue in rounds
 * of five seconds. The download manager does the downloading; the code here starts it, watches its
 * state and decides when to let go. `endWorkerRun` is separate: it puts interrupted items back in
 * the queue and closes the store.
 */
import { delay } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { differs } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import type { ConnectivityReader } from '#src/connectivity/port/connectivity_reader.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { BackgroundDownloadSupport } from '#src/downloads/background_download_support.ts'
import type { DownloadManager } from '#src/downloads/download_manager.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger } from '#src/logging/logger.ts'
import type { PreferencesManager } from '#src/preferences/preferences_manager.ts'

type Downloads = Pick<
  DownloadManager,
  | 'storage'
  | 'smartDownloads'
  | 'hasPendingDownloads'
  | 'pendingSmartDownloadsCount'
  | 'hasDownloadWork'
  | 'isPaused'
  | 'availableDownloadStorageSpace'
  | 'resumeDownloads'
  | 'holdDownloadsForMove'
>

type Settings = Pick<PreferencesManager, 'downloadsPreferences' | 'smartDownloadPreferences'>

/** In seconds. */
const hour = 3600
const logger = Logger.named('background download')

/** What a task in the background does: it downloads whatever waits for it, and says when the next is to run. */
export async function runWorkerDownloads(
  downloads: Downloads,
  store: Store,
  reader: Pick<ConnectivityReader, 'networkType'>,
  { downloadsPreferences, smartDownloadPreferences }: Settings,
): Promise<void> {
  // A pause by the user ends the run before anything is scheduled here, unlike the obstacles
  // below, which book a new try in an hour.
  if (downloadsPreferences.userPaused) return
  const obstacle = obstacleOf(downloads)
  if (obstacle) {
    logger.info(`${obstacle}, terminating background execution`)
    return BackgroundDownloadSupport.schedule(hour)
  }
  // This has to come before `hasPendingDownloads` is read, so that whatever the update has queued
  // by then still counts for this run.
  const update = await updateSmartDownloads(downloads)
  if (!downloads.hasPendingDownloads) {
    logger.info('no queued downloads, terminating background execution')
    // `update` is undefined when no update was asked for, which counts as no failure and leaves
    // `why` empty.
    const isFailure = update && smartFailures.has(update)
    const why = isFailure ? '(retrying due to error during last background update attempt)' : ''
    return scheduleSmartUpdate(downloads, why)
  }
  if (BackgroundDownloadSupport.isDisallowedByWifiPreference(reader)) {
    const { networkType } = reader
    logger.info(`Downloads only allowed on wifi connection, but current connection is ${networkType}`)
    return BackgroundDownloadSupport.schedule(hour)
  }
  const hasGivenUp = await downloads.storage.whileWorkerDownloads(() => downloadUntilIdle(downloads, store))
  if (hasGivenUp) return BackgroundDownloadSupport.schedule(hour)
  if (smartDownloadPreferences.enabled) await scheduleSmartUpdate(downloads)
}

const smartFailures = new Set(['generalFailure', 'notInitialized', 'profileNotSelectedFailure'])

/**
 * The first match wins, and its text becomes the start of the log line. Undefined means that the
 * storage can be used.
 */
function obstacleOf({ storage }: Downloads): string | undefined {
  if (storage.moveRunsInThisProcess) return 'a move of the downloads runs'
  if (storage.waitsForUiEngine) return 'a stopped change of the download location waits for the app'
  if (!storage.isAvailable) return 'the SD card that holds the downloads is out'
  return undefined
}

/** Unless the last ones are still to come. */
async function updateSmartDownloads({ smartDownloads, pendingSmartDownloadsCount }: Downloads) {
  // With three smart downloads pending, for example, nothing is requested even if the interval has
  // expired.
  if (!smartDownloads.hasUpdateIntervalExpired || pendingSmartDownloadsCount > 0) return undefined
  logger.info('Smart downloads update interval has expired - requesting Smart Downloads updates')
  return smartDownloads.requestUpdate({ forceUpdate: true })
}

function scheduleSmartUpdate({ smartDownloads }: Downloads, why = ''): Promise<void> {
  logger.info(`Scheduling background Smart Downloads update${why}`)
  return BackgroundDownloadSupport.scheduleSmartDownloadsUpdate(smartDownloads.timeToUpdate)
}

/** In rounds of five seconds: a full phone seldom gets space by itself. */
const longestWaitForSpace = 6
/** Of any other kind, in such rounds: two minutes are more than a tunnel takes. */
const longestPause = 24

/** True when it has given up because nothing may be downloaded now. */
async function downloadUntilIdle(downloads: Downloads, store: Store): Promise<boolean> {
  if (await moveStops(downloads)) return false
  // Not awaited, because the loop below follows the progress by polling. A rejection is handled by
  // `unawaited` under this label.
  unawaited(downloads.resumeDownloads(), 'resuming downloads')
  let fullRounds = 0
  let pausedRounds = 0
  // The condition stands at the end, so one full round passes before `hasDownloadWork` is asked
  // for the first time.
  do {
    const left = store
      .box(DownloadableEntity)
      .query({ dbStatus: differs('completed') })
      .count()
    logger.info(`download queue size: ${left}`)
    // Five steps of a second instead of one long wait let a move be noticed after about a second.
    for (let second = 0; second < 5; second++) {
      await delay(1000)
      if (await moveStops(downloads)) return false
    }
    const { availableDownloadStorageSpace, isPaused } = downloads
    // Both counters hold consecutive rounds: a single round that is not paused sets them back to
    // 0.
    pausedRounds = isPaused ? pausedRounds + 1 : 0
    // Something else may have held them up first, and is told of as the reason.
    fullRounds = isPaused && availableDownloadStorageSpace === 0 ? fullRounds + 1 : 0
    // Paused with no space ends the run after 6 rounds, about 30 seconds; paused with space left,
    // after 24 rounds, about 120 seconds. Equality is enough, since each counter grows by one at
    // most and the loop returns on a hit.
    if (fullRounds === longestWaitForSpace || pausedRounds === longestPause) {
      // Twenty paused rounds with space and then four without give `pausedRounds` 24 and
      // `fullRounds` 4, so the full phone is named as the reason.
      const why = fullRounds > 0 ? 'the phone is full' : 'the downloads are paused'
      logger.info(`${why}, terminating background execution`)
      return true
    }
  } while (await downloads.hasDownloadWork())
  logger.info('finished downloading')
  return false
}

/** While the downloads move to another place, nothing may be written. */
async function moveStops(downloads: Downloads): Promise<boolean> {
  if (!downloads.storage.moveRunsInThisProcess) return false
  logger.info('a move of the downloads runs, stopping the downloads')
  // There is no limit to the tries: the worker must not return while downloads may still write to
  // the place that is being moved.
  for (;;) {
    try {
      await downloads.holdDownloadsForMove()
      break
    } catch (error) {
      logger.warning(`the downloads did not stop: ${errorNameOf(error)}`)
      await delay(1000)
    }
  }
  await BackgroundDownloadSupport.schedule(hour)
  return true
}

/** What was under way waits for the next run, or for the application. */
export async function endWorkerRun(store: Store): Promise<void> {
  try {
    const box = store.box(DownloadableEntity)
    const interrupted = box.query({ dbStatus: 'inProgress' }).find()
    // This changes the objects in memory only; `putMany` stores them.
    for (const item of interrupted) item.dbStatus = 'pending'
    if (interrupted.length > 0) box.putMany(interrupted)
  } finally {
    // Runs even when the reset above throws. The queued work has to finish before the store is
    // closed.
    await store.awaitQueueCompletion()
    store.close()
  }
}
