/*
 * Takes a change of download location from the question put to the user to the reported outcome.
 * `plan` gathers the counts, bytes and choices to ask with; `run` then carries out the chosen way
 * through `#switch`, which holds the downloads around either `#move` or `#discard`. The shared
 * `locationSwitchPending` flag keeps a second run out meanwhile, and `mediaMove` shows listeners
 * the progress and lets them stop it. An error during the switch becomes the result 'failed'
 * instead of reaching the caller. The preferences follow the new place only after a success.
 */
import { existsSync } from 'node:fs'
import { dirname } from 'node:path'
import type { ValueNotifier } from '#common/change_notifier.ts'
import { clock } from '#common/clock.ts'
import { di } from '#common/service_locator.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent, type AnalyticsProperties } from '#src/analytics/analytics_event.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { TrackCounts } from '../download_queries.ts'
import { DiskUsage } from './disk_usage.ts'
import { FileSystemException, MoveCancelledException } from './media_folder.ts'
import type { MediaMove } from './media_move.ts'
import type { MediaStorage } from './media_storage.ts'

/** What becomes of the downloads at the old place; left behind are those on a card that isn't there. */
export type LocationChangeHow = 'move' | 'delete' | 'leaveBehind'

export type LocationChangeResult = 'success' | 'notEnoughSpace' | 'cancelled' | 'failed'

export interface LocationChangePlan {
  /** The tracks that smart downloads have chosen, and those that the user has. */
  readonly smartTrackCount: number
  readonly manualTrackCount: number
  /** In bytes. */
  readonly movableBytes: number
  /** Some that the user wants are still to come. */
  readonly pendingManualDownloads: boolean
  /** When there is nothing to ask. */
  readonly how: LocationChangeHow | undefined
  readonly choices: readonly LocationChangeHow[]
}

/** Has downloads kept elsewhere from now on. */
export interface DownloadLocationChange {
  plan(): Promise<LocationChangePlan>
  /** `target` is the path on a card; none for the phone's own storage. */
  run(
    how: LocationChangeHow,
    target: string | undefined,
    targetName: string,
    trackCount: number,
  ): Promise<LocationChangeResult>
}

/** What a change needs of the downloads. */
interface Downloads {
  readonly storage: MediaStorage
  /** None while nothing moves. */
  readonly mediaMove: ValueNotifier<MediaMove | undefined>
  /** While it is true, no other change begins. */
  readonly locationSwitchPending: ValueNotifier<boolean>
  /** What must be left free, in bytes. */
  readonly storageBufferSizeBytes: number
  readonly hasPendingManualDownloads: boolean
  /**
   * `#switch` calls this first and releases in a `finally`, so a release follows even when holding
   * has failed.
   */
  holdDownloadsForMove(): Promise<void>
  releaseDownloadsAfterMove(): Promise<void>
  allItemIds(): string[]
  /** Fails when the worker ends before they are removed. */
  removeItemsOfLocationChange(itemIds: readonly string[]): Promise<void>
  downloadedTrackCountByType(): Promise<TrackCounts>
}

/**
 * The least time by `clock.elapsed()` between two progress values, so that listeners aren't woken
 * for every small file.
 */
const shortestProgressPause = 1300
const logger = Loggers.download

/**
 * The key of a place in the limits by location: a card goes by its path, the phone's own storage
 * by 'internal'.
 */
const placeOf = (target: string | undefined) => target ?? 'internal'

export class DownloadLocationSwitch implements DownloadLocationChange {
  readonly #downloads: Downloads

  constructor(downloads: Downloads) {
    this.#downloads = downloads
  }

  async plan(): Promise<LocationChangePlan> {
    const { storage, hasPendingManualDownloads } = this.#downloads
    const { manual, smart } = await this.#downloads.downloadedTrackCountByType()
    const { isAvailable } = storage
    // Files on a card that is out can be neither moved nor deleted, so leaving them behind is the
    // sole choice then, and their size isn't read below.
    const choices = isAvailable ? (['move', 'delete'] as const) : (['leaveBehind'] as const)
    // With 0 manual and 0 smart tracks, `how` is already the first choice: 'move' when the folder
    // is available, 'leaveBehind' otherwise. With 3 and 0 it stays undefined, and the user has to
    // choose.
    return {
      smartTrackCount: smart,
      manualTrackCount: manual,
      movableBytes: isAvailable ? await storage.movableBytes() : 0,
      pendingManualDownloads: hasPendingManualDownloads,
      how: manual + smart === 0 ? choices[0] : undefined,
      choices,
    }
  }

  async run(
    how: LocationChangeHow,
    target: string | undefined,
    targetName: string,
    trackCount: number,
  ): Promise<LocationChangeResult> {
    const { locationSwitchPending: pending, storage } = this.#downloads
    // Read before the switch, because `carryLimits` needs the place that is being left.
    const from = storage.target
    // A refused run returns here without touching the flag, which may belong to another run, and
    // without a report. Nothing is awaited between this check and setting the flag, so two calls
    // can't both get through.
    if (pending.value || storage.moveRunsInThisProcess || from === target) return 'failed'
    pending.value = true
    let result: LocationChangeResult
    try {
      result = await storage.whileSwitching(() => this.#switch(how, target, targetName))
    } catch (error) {
      logger.warning('Cannot change the download location', error)
      result = 'failed'
    } finally {
      pending.value = false
    }
    if (result === 'success') {
      // Limits and name change only now, so a cancelled or failed switch leaves the preferences
      // with the old place.
      carryLimits(placeOf(from), placeOf(target))
      di.get(PreferencesManager).downloadsPreferences.downloadLocationName =
        target === undefined ? '' : targetName
    }
    // Reports failures and cancellations too. The location in the report is the one asked for,
    // even if the downloads stayed where they were.
    await reportDownloadLocation(storage, target, 'change', { how, trackCount, result })
    return result
  }

  async #switch(
    how: LocationChangeHow,
    target: string | undefined,
    targetName: string,
  ): Promise<LocationChangeResult> {
    const { mediaMove, storage } = this.#downloads
    try {
      await this.#downloads.holdDownloadsForMove()
      // The worker has to be done before files are counted, copied or given up; otherwise they
      // could change underneath.
      await storage.waitForWorker()
      // The parent is checked, not the target, since the target folder may have yet to be made. A
      // missing parent means that there is no card to make it on.
      if (target !== undefined && !existsSync(dirname(target)))
        throw new FileSystemException('The SD card is not in the device', target)
      // 'delete' and 'leaveBehind' take the same path: the new place starts empty and the old
      // items are forgotten.
      return how === 'move' ? await this.#move(target, targetName) : await this.#discard(target)
    } finally {
      // Clears the progress for every ending, be it success, too little space, a stop or an error,
      // before downloads go on.
      mediaMove.value = undefined
      await this.#downloads.releaseDownloadsAfterMove()
    }
  }

  async #move(target: string | undefined, name: string): Promise<LocationChangeResult> {
    const { mediaMove, storage, storageBufferSizeBytes } = this.#downloads
    const total = await storage.movableBytes()
    const free = await DiskUsage.freeSpaceAt(dirname(target ?? storage.path))
    // What an interrupted move has already copied needs no further room, so it counts as
    // available.
    const available = free + (await storage.resumableBytes(target))
    // With 900 bytes to move, 700 free, 300 resumable and a buffer of 50, 900 is not above 950 and
    // the move begins. With a buffer of 150 the bound is 850, and it is refused before anything is
    // copied.
    if (total > available - storageBufferSizeBytes) return 'notEnoughSpace'
    let isStopped = false
    const stop = () => {
      isStopped = true
    }
    mediaMove.value = { name, done: 0, total, stop }
    // Lets the first progress through, whatever the clock says.
    let toldAt = Number.NEGATIVE_INFINITY
    const onProgress = (done: number, total: number) => {
      const now = clock.elapsed()
      // After a value told at 1000, one at 2000 is dropped and one at 2300 passes. The final
      // value, with `done` equal to `total`, passes at any time, so the display doesn't stick
      // short of the end.
      if (now - toldAt < shortestProgressPause && done < total) return
      toldAt = now
      mediaMove.value = { name, done, total, stop }
    }
    try {
      await storage.switchTo(target, 'move', { isCancelled: () => isStopped, onProgress })
      return 'success'
    } catch (error) {
      // A stop by the user is a result of its own; other errors go on to `run`, which logs them
      // and gives 'failed'.
      if (error instanceof MoveCancelledException) return 'cancelled'
      throw error
    }
  }

  async #discard(target: string | undefined): Promise<LocationChangeResult> {
    const { storage } = this.#downloads
    const { manual, smart } = await this.#downloads.downloadedTrackCountByType()
    // Collected before the switch, as `commitDiscard` and the removal need the items of the old
    // place. Without downloaded tracks the list is empty and no item is removed.
    const itemIds = manual + smart > 0 ? this.#downloads.allItemIds() : []
    await storage.switchTo(target, 'discard')
    await storage.commitDiscard(itemIds)
    // Two tries at most. The folder has already been switched by now, so a failure here is logged
    // and the result is still 'success'.
    for (let attempt = 0; attempt < 2; attempt++) {
      try {
        if (itemIds.length > 0) await this.#downloads.removeItemsOfLocationChange(itemIds)
        await storage.endRemoval()
        break
      } catch (error) {
        // In the end, the next start does it.
        logger.warning('Cannot remove the downloads', error)
      }
    }
    return 'success'
  }
}

/** Each place has its own limit for smart downloads; one without keeps the present one. */
function carryLimits(from: string, to: string): void {
  const { smartDownloadPreferences: preferences } = di.get(PreferencesManager)
  // The present limit is written over any older entry for the place being left. From 'internal'
  // with a limit of 10 to a card stored with 5, the map keeps 10 for 'internal' and 5 comes into
  // use; coming back brings 10 again.
  const limits = { ...preferences.maxTotalContentSizeByLocation, [from]: preferences.maxTotalContentSize }
  preferences.maxTotalContentSizeByLocation = limits
  const limit = limits[to]
  // biome-ignore lint/correctness/useHookAtTopLevel: it is none
  if (limit !== undefined) preferences.useMaxTotalContentSizeOfLocation(limit)
}

interface LocationChangeOutcome {
  readonly how: LocationChangeHow
  readonly trackCount: number
  readonly result: LocationChangeResult
}

const resultNames: Readonly<Record<LocationChangeResult, string>> = {
  success: 'success',
  notEnoughSpace: 'not_enough_space',
  cancelled: 'cancelled',
  failed: 'failed',
}
/**
 * Used only when there were tracks: 12 tracks with 'delete' are reported as 'removed', 0 tracks as
 * 'none' whichever way was chosen.
 */
const howNames: Readonly<Record<LocationChangeHow, string>> = {
  move: 'moved',
  delete: 'removed',
  leaveBehind: 'left_behind',
}

/** Whether it was reported. */
export async function reportDownloadLocation(
  storage: MediaStorage,
  target: string | undefined,
  trigger: 'first_run' | 'change',
  outcome?: LocationChangeOutcome,
): Promise<boolean> {
  let cards: readonly string[]
  try {
    cards = await storage.removableTargets()
  } catch (error) {
    logger.warning('Cannot report the download location', error)
    // A report that can't be made doesn't disturb the change itself: the error is logged and the
    // caller learns of it by `false`.
    return false
  }
  // Without an outcome, as for a report that follows no change, the spread adds nothing and the
  // last three properties are absent.
  const properties: AnalyticsProperties = {
    location: target === undefined ? 'internal_storage' : 'sd_card',
    sd_cards: cards.length,
    trigger,
    ...(outcome && {
      existing_downloads: outcome.trackCount === 0 ? 'none' : howNames[outcome.how],
      result: resultNames[outcome.result],
      track_count: outcome.trackCount,
    }),
  }
  Analytics.report(new AnalyticsEvent('tarnmobile.settings.download_location', { properties }))
  return true
}
