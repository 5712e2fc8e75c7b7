/*
 * Turns stored download records into the state of the running session, and announces the result
 * once it ends. A call to update() starts a loop that reads the store in the background, handing
 * over the start of the session held so far, and compares the answer with what is held. A
 * difference replaces the held state and tells the listeners. If a session was held and the new
 * reading has none, its failures are weighed against the remembered ones, and the result goes out
 * over the event bus and finishedSessions.
 */
import { type Observable, Subject } from 'rxjs'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { isEqual } from '#common/equality.ts'
import { di } from '#common/service_locator.ts'
import { allOf, differs, oneOf } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { StoreBackgroundOpQueueManager } from '#src/database/store_background_op_queue_manager.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import { bus } from '#src/events/event_bus.ts'
import { DownloadSessionCompletionSummaryEvent } from '#src/events/events.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { registeredReviewReadiness } from '#src/reviews/review_readiness.ts'
import { itemsSince, itemsWhere } from '../download_queries.ts'

interface ItemCounts {
  readonly manual: number
  readonly smart: number
}

/** Lasts from when something is to be downloaded until there is nothing more. What is asked for meanwhile joins it. */
export interface DownloadSession {
  /** When its first item was asked for, as ISO 8601 text in UTC. */
  readonly startedAt: string
  /** Of its items. */
  readonly completedCount: number
  readonly totalCount: number
  readonly pendingCountsByType: ItemCounts
  readonly completedCountsByType: ItemCounts
  /** Of the item in progress; as estimated. */
  readonly totalBytes: number
  readonly downloadedBytes: number
  /** Up to 1. None while nothing in it counts. */
  readonly progress: number | undefined
}

/** What a session has come to. */
export interface DownloadSessionOutcome {
  readonly completedByPersonCount: number
  readonly failedCount: number
}

interface Reading {
  readonly session: DownloadSession | undefined
  /** Of the session that has ended. */
  readonly outcome: DownloadSessionOutcome | undefined
  /** Of what the user wanted. */
  readonly failedIds: readonly string[]
  readonly waitingTrackCount: number
}

/**
 * An item whose requestContext is neither of these is in no count, so the two may add up to less
 * than the number of items.
 */
const countsOf = (items: readonly DownloadableEntity[]): ItemCounts => ({
  manual: items.filter(({ requestContext }) => requestContext === 'manual').length,
  smart: items.filter(({ requestContext }) => requestContext === 'smart').length,
})

const sumOf = <T>(things: readonly T[], size: (thing: T) => number) =>
  things.reduce((sum, thing) => sum + size(thing), 0)

/**
 * The item in progress is looked up without regard to the start, and its bytes count as a fraction
 * of one item. With 2 of 4 items completed and 30 of 60 bytes there, progress is (2 + 0.5) / 4 =
 * 0.625.
 */
function sessionSince(startedAt: string, store: Store): DownloadSession {
  const box = store.box(DownloadableEntity)
  const items = box.query(itemsSince(startedAt, itemsWhere.inSession)).find()
  const completed = items.filter(({ dbStatus }) => dbStatus === 'completed')
  const current = box.query({ dbStatus: 'inProgress' }).findFirst()
  const tracks = current
    ? store
        .box(TrackDownloadEntity)
        .query({ trackId: oneOf(current.requestedTrackIds) })
        .find()
    : []
  const totalBytes = sumOf(tracks, ({ fileSize = 0 }) => fileSize)
  const downloadedBytes = sumOf(tracks, ({ downloadedSize }) => downloadedSize)
  // A track without a known size adds nothing to the total, but its downloaded bytes count, so the
  // ratio can pass 1: 50 of 40 bytes is held at one whole item. A total of 0 gives 0 instead of a
  // division by zero.
  const part = totalBytes > 0 ? Math.min(1, downloadedBytes / totalBytes) : 0
  return {
    startedAt,
    completedCount: completed.length,
    totalCount: items.length,
    pendingCountsByType: countsOf(items.filter(({ dbStatus }) => dbStatus !== 'completed')),
    completedCountsByType: countsOf(completed),
    totalBytes,
    downloadedBytes,
    progress: items.length > 0 ? Math.min(1, (completed.length + part) / items.length) : undefined,
  }
}

/**
 * Smart downloads are part of failedCount, but not of completedByPersonCount, where an item
 * without a requestContext passes for a manual one.
 */
function outcomeSince(startedAt: string, store: Store): DownloadSessionOutcome {
  const items = store.box(DownloadableEntity).query(itemsSince(startedAt)).find()
  const wanted = items.filter(({ requestContext }) => (requestContext ?? 'manual') === 'manual')
  return {
    completedByPersonCount: wanted.filter(({ dbStatus }) => dbStatus === 'completed').length,
    failedCount: items.filter(({ dbStatus }) => dbStatus === 'failed').length,
  }
}

const readSession = threadFunction(
  import.meta.url,
  'readSession',
  (previous: string | undefined, store: Store): Reading =>
    store.runInTransaction('read', () => {
      // All queries share one read transaction, so that session, failures and waiting tracks
      // describe the same moment.
      const box = store.box(DownloadableEntity)
      // Failed items are as final as completed ones here; otherwise a single failure would keep
      // the session open.
      const unfinished = allOf<DownloadableEntity>(
        { dbStatus: differs('completed') },
        { dbStatus: differs('failed') },
      )
      // The oldest unfinished item sets the start of a new session only. With items asked for at
      // 10:00 and 10:05, completing the first must not move the start to 10:05, or it would vanish
      // from the completed count.
      const [first] = box.query(unfinished, { orderBy: { requestedAt: 'ascending' }, limit: 1 }).find()
      return {
        session: first && sessionSince(previous ?? first.requestedAt, store),
        outcome: first || previous === undefined ? undefined : outcomeSince(previous, store),
        failedIds: box.query(itemsWhere.failedManual).values('objectId'),
        waitingTrackCount: store
          .box(TrackDownloadEntity)
          .query({ dbStatus: differs('completed') })
          .count(),
      }
    }),
)

/** Tells how the running download session goes, and what has become of it when it ends. */
export class DownloadProgressNotifier extends ChangeNotifier {
  readonly #store: Store
  readonly #outcomes = new Subject<DownloadSessionOutcome>()
  /**
   * Nothing is replayed: whoever subscribes after a session has ended doesn't hear of it.
   */
  readonly finishedSessions: Observable<DownloadSessionOutcome> = this.#outcomes.asObservable()
  #session: DownloadSession | undefined
  #hasWaitingTracks = false
  #reading: Promise<void> | undefined
  /**
   * Cleared just before each reading, so a change reported during one leads to another.
   */
  #isOutdated = false

  constructor(store: Store) {
    super()
    this.#store = store
  }

  /** None while there is nothing to download. */
  get session(): DownloadSession | undefined {
    return this.#session
  }

  /** Also when all of them are smart downloads, which make no session. */
  get isDownloading(): boolean {
    return this.#session !== undefined || this.#hasWaitingTracks
  }

  /** Resolves when what is stored now is known. Many calls at a time lead to two readings. */
  update(): Promise<void> {
    // Must be set before #update() starts, whose loop tests it at once and would end without
    // reading.
    this.#isOutdated = true
    this.#reading ??= this.#update().finally(() => {
      this.#reading = undefined
    })
    return this.#reading
  }

  override dispose(): void {
    this.#outcomes.complete()
    super.dispose()
  }

  async #update(): Promise<void> {
    while (this.#isOutdated && !this.isDisposed) {
      this.#isOutdated = false
      const operation = readSession.with(this.#session?.startedAt)
      const reading = await StoreBackgroundOpQueueManager.executeOperation(
        this.#store,
        operation,
        'downloadableQueryOp',
      )
      // The notifier may have been disposed during the wait; then nothing changes and nobody is
      // told.
      if (!reading || this.isDisposed) return
      // Kept from before the replacement, to tell below whether a session has just ended.
      const { session } = this
      const hasWaitingTracks = reading.waitingTrackCount > 0
      // Each reading builds new objects, so their contents are compared. The loop goes on instead
      // of returning, as update() may have been called meanwhile.
      if (isEqual(session, reading.session) && hasWaitingTracks === this.#hasWaitingTracks) continue
      this.#session = reading.session
      this.#hasWaitingTracks = hasWaitingTracks
      // The new state is already in place, so whoever reacts to the summary finds no session here.
      if (session && !reading.session) this.#end(reading)
      this.notifyListeners()
    }
  }

  #end({ failedIds, outcome }: Reading): void {
    const { downloadsPreferences } = di.get(PreferencesManager)
    const known = new Set(downloadsPreferences.lastFailedDownloadIds)
    // One unknown failure makes all of them count: with a and b remembered, a, b and c give 3,
    // while a and b again give 0, as does an empty list.
    const failedCount = failedIds.every(id => known.has(id)) ? 0 : failedIds.length
    // Replaces the list, so an item that has since left it counts as new when it fails again.
    downloadsPreferences.lastFailedDownloadIds = [...failedIds]
    if (failedCount > 0) registeredReviewReadiness()?.recordProblem()
    bus.emit(new DownloadSessionCompletionSummaryEvent(failedCount))
    if (outcome) this.#outcomes.next(outcome)
  }
}
