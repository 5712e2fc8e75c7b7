/*
 * Adds up how long the current track is heard and turns each finished play into a report for the
 * play history. Positions, track changes and slot removals from the queue and the playback manager
 * drive one current play; when it ends, its report joins a list that is handed over one at a time
 * in microtasks. Both the play and the list are kept in preferences, so loadState has to run
 * before the first position arrives: otherwise new state overwrites the stored play. The first
 * track heard afterwards settles whether that play goes on or is reported by itself.
 */
import * as z from 'zod'
import { clock } from '#common/clock.ts'
import { reportFailure } from '#common/failures.ts'
import { fromJsonText, jsonObject } from '#common/json_records.ts'
import { di } from '#common/service_locator.ts'
import { RemoteConfig } from '#src/bits/remote_config.ts'
import { usglog } from '#src/engine/transport_loggers.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { PlaybackSessionData } from '#src/records/playback_session_data.ts'
import type { PlaybackCore } from '#src/transport/playback_core.ts'
import type { SignalPath, UsageReports } from '#src/transport/playback_services.ts'
import type { PlayQueue } from '#src/transport/queue/play_queue.ts'
import type { ScrobbleEvent } from '#src/transport/scrobbling_tools.ts'
import { TransportTrack, type TransportTrackReader } from '#src/transport/tracks/transport_track.ts'
import type { TransportCore } from '#src/transport/transport_core.ts'
import { PlayHistoryFeedback } from '../play_history_feedback.ts'
import type { PlaybackManager } from '../playback_manager.ts'
import type { TrackRemovalReason } from '../slot_data.ts'
import { coarseFormatOf } from './coarse_format.ts'
import { type ResumedPlay, TrackPlay } from './track_play.ts'
import { UsageReportManagerPreferences } from './usage_report_preferences.ts'

/**
 * The objects are needed by loadState, to read stored tracks by their id.
 */
type ReportsCore = PlaybackCore & Pick<TransportCore, 'objects'>

/** A play that was going on when the application ended. */
type Recovery = ResumedPlay &
  Pick<TrackPlay, 'track' | 'durationMs' | 'playTimeMs' | 'playedFromCache'> & {
    /**
     * Tells apart two entries of the queue with the same track; when undefined, the track alone
     * decides.
     */
    readonly transportItemId: string | undefined
  }

/**
 * For logs and debug texts only: 1500 gives 1.5, and an unknown time a question mark.
 */
const secondsOf = (milliseconds: number | undefined) =>
  milliseconds === undefined ? '?' : (milliseconds / 1000).toFixed(1)

const wholeSecondsOf = (milliseconds: number | undefined) =>
  milliseconds === undefined ? undefined : Math.round(milliseconds / 1000)

/** Measures how long each track is really heard, and reports every play to the server. */
export class UsageReportManager implements UsageReports {
  debugEventListener: ((event: ScrobbleEvent) => void) | undefined
  readonly #playQueue: PlayQueue
  readonly #playbackManager: PlaybackManager
  readonly #core: ReportsCore
  readonly #preferences = new UsageReportManagerPreferences(di.get(PreferencesManager).store)
  /**
   * Undefined from the end of one play until the next position arrives, which opens a new one.
   */
  #play: TrackPlay | undefined
  /**
   * Set by loadState and taken once, by the first track that reports a position.
   */
  #recovery: Recovery | undefined
  /** Oldest first. */
  #pendingFeedback: PlayHistoryFeedback[] = []
  /** What is stored is out of date. */
  #dirty = false
  #reporting = false
  /**
   * Once set, microtasks still waiting and later calls of storeState write nothing, so they cannot
   * overwrite what a successor stores.
   */
  #destroyed = false

  constructor(playQueue: PlayQueue, playbackManager: PlaybackManager, core: ReportsCore) {
    this.#playQueue = playQueue
    this.#playbackManager = playbackManager
    this.#core = core
    playQueue.subscribeOnNext((_, __, from, signalPath) => this.#onNext(from, signalPath))
    playQueue.subscribeOnSeekChange((_, track, position) => {
      // The queue stays where it was, and its track isn't heard any more.
      if (playQueue.isPlayingRadioStream) this.#finalizeCurrentTrack()
      else if (track) this.#onPosition(track, position)
    })
    playbackManager.subscribeOnTrackRemovedFromSlot((...removal) => this.#onTrackRemoved(...removal))
  }

  /**
   * Neither ends nor stores the current play: the next loadState finds what was stored last.
   */
  destroy(): void {
    this.#destroyed = true
  }

  // — What is heard —

  #onPosition(track: TransportTrack, position: number): void {
    const { currentSignalPath } = this.#playQueue
    const { latestPlayParams, currentDuration } = this.#playbackManager
    // Compared by identity, so a second queue entry with the same music counts as another play.
    // The recovery is settled first for two reasons: a recovered play is older and has to be
    // reported first, and settling may raise track.apt, which the new TrackPlay takes as its time
    // heard so far.
    if (track !== this.#play?.track) {
      const resumed = this.#settleRecovery(track)
      this.#finalizeCurrentTrack()
      this.#play = new TrackPlay(track, position, resumed)
      this.#dirty = true
    }
    const play = this.#play
    if (latestPlayParams) play.playedFromCache = latestPlayParams.mediaUrl.startsWith('cache')
    // The payload may be missing at times; the last known data is then kept for the report.
    play.sessionData = track.payload ?? play.sessionData
    play.durationMs = currentDuration
    // Has to come before moveTo, which overwrites the last position that this test compares with,
    // and after the duration is set, which decides how long the beginning is. In a track of 200
    // seconds it is the first 10, so going from 60 to 5 ends the play; the next position opens a
    // new one.
    if (play.isRestartedAt(position)) {
      usglog.fine(`seek-to-start detected; reporting and resetting play instance for track ${track}`)
      return this.#finalizeCurrentTrack({ signalPath: currentSignalPath })
    }
    // Steps of up to a second count as heard, longer ones as jumps. It is true after a jump or
    // after more than two further seconds heard, which keeps the store from being written at every
    // position.
    if (play.moveTo(position)) this.#dirty = true
    play.signalPath = currentSignalPath ?? play.signalPath
    this.#soon()
  }

  #onNext(from: TransportTrack | undefined, signalPath: SignalPath | undefined): void {
    const { currentlyPlaying } = this.#playQueue
    const play = this.#play
    usglog.info(
      `_onNextCallback: prev:${from} curr:${currentlyPlaying} this:${play?.track} playTm:${play?.playTimeMs}`,
    )
    // The play may have been ended already, by a removal or a restart, or belong to another track;
    // then there is nothing to end here.
    if (play && from === play.track) this.#finalizeCurrentTrack({ signalPath })
    this.#soon()
  }

  /**
   * Leaving a slot does not by itself end a play. It does when the queue has run out or the user
   * stopped, or for the reason legacy when the queue has no current entry. Otherwise the time
   * heard stays on the track, and the play goes on if its positions continue.
   */
  #onTrackRemoved(
    track: TransportTrack,
    signalPath: SignalPath | undefined,
    sessionData: PlaybackSessionData | undefined,
    reason: TrackRemovalReason,
  ): void {
    const play = this.#play
    if (track !== play?.track) return
    track.apt = play.playTimeMs
    play.sessionData = sessionData ?? track.payload ?? play.sessionData
    const hasEnded =
      reason === 'queueDrained' ||
      reason === 'userStopped' ||
      (reason === 'legacy' && !this.#playQueue.queue.current)
    if (hasEnded) return this.#finalizeCurrentTrack({ signalPath })
    this.#dirty = true
    // Stored at once and not in a microtask, since a destroy in between would keep it from being
    // written.
    this.storeState()
  }

  #finalizeCurrentTrack({ signalPath }: { signalPath?: SignalPath | undefined } = {}): void {
    const play = this.#play
    if (!play) return
    // Cleared before anything else, so that a second call for the same ending finds no play and
    // reports nothing twice.
    this.#play = undefined
    const { track, sessionData, playTimeMs } = play
    usglog.info(`finalizing track ${track} have pbs:${sessionData !== undefined} playTm:${playTimeMs}`)
    // Adds the stretch since the last jump; without it the ranges would lack the end of the play.
    play.closeRange()
    this.#reportPlay({ ...play, signalPath: signalPath ?? play.signalPath })
    // Both resets come after the report, which still reads the resumed mark. They make a further
    // play of the same track count from zero and be reported again.
    track.apt = 0
    track.resumedFromContinueListening = false
    this.#dirty = true
    this.#soon()
  }

  // — Reports —

  #reportPlay(play: Omit<Recovery, 'transportItemId'> & { readonly ranges?: TrackPlay['ranges'] }): void {
    const { track, signalPath, playedFromCache, startedAt, ranges = [] } = play
    const playTime = Math.round(play.playTimeMs / 1000)
    // Skips this one play only, as the mark is cleared once the play is finalized.
    if (track.resumedFromContinueListening)
      return usglog.info(`[scrobble] skipped ${playTime}s "${track}": resumed from Continue Listening`)
    // Only logged: the play is reported all the same, without a format.
    if (!signalPath) usglog.severe(`null signal path; track: ${track}`)
    const durationSeconds = Math.round((play.durationMs ?? 0) / 1000)
    // For the log alone. An unknown or very short duration gives 0 instead of a division by zero;
    // 4 of 10 seconds give 40.
    const percent = durationSeconds < 1 ? 0 : Math.trunc((playTime * 100) / durationSeconds)
    usglog.info(`[scrobble] reported (Zazido) ${playTime}s/${durationSeconds}s (${percent}%) "${track}"`)
    this.#core.reviewReadiness?.recordTrackPlayed(durationSeconds, playTime)
    // Joins the end of the list and is handed over later by #manage. For a recovered play, endedAt
    // is the moment it is settled, not the moment the application ended.
    this.#pendingFeedback.push({
      ttrack: track,
      playTime,
      data: play.sessionData,
      deviceId: this.#playbackManager.engine.deviceId,
      signalPath: signalPath && [...signalPath],
      playedFromCache,
      format: coarseFormatOf(signalPath),
      startedAt,
      endedAt: new Date(clock.now()),
      ranges: ranges.length > 0 ? [...ranges] : undefined,
    })
    this.#tellDeveloper('logged', track, playTime, { durationSeconds })
    this.#dirty = true
  }

  /**
   * Waits until the callback that is running has finished, so that its changes are stored
   * together. Extra calls do no harm: with nothing changed and nothing pending, #manage does
   * nothing.
   */
  #soon(): void {
    queueMicrotask(() => this.#manage())
  }

  /** Stores what has changed, and hands over the oldest report. */
  #manage(): void {
    if (this.#destroyed) return
    // Stored before the handover, so a new report is already kept if handing it over fails.
    if (this.#dirty) this.storeState()
    const [feedback] = this.#pendingFeedback
    if (!feedback || this.#reporting) return
    this.#reporting = true
    try {
      PlayHistoryFeedback.report(feedback, this.#core)
      this.#tellDeveloper('reported', feedback.ttrack, feedback.playTime)
      // Removed only once report has returned without throwing, and stored straight away so that a
      // restart does not hand it over again. After a failure it stays first in the list, and the
      // return above skips the next round, so it is tried again at the next event instead of in a
      // loop.
      this.#pendingFeedback.shift()
      this.#dirty = true
      this.storeState()
    } catch (error) {
      // It stays for the next time.
      return reportFailure(error, 'reporting a play')
    } finally {
      this.#reporting = false
    }
    if (this.#pendingFeedback.length > 0) this.#soon()
  }

  // — What outlasts the application —

  storeState(): void {
    // Does nothing unless something was marked as changed, so callers have to set #dirty first.
    if (!this.#dirty || this.#destroyed) return
    const preferences = this.#preferences
    preferences.pendingFeedback = this.#pendingFeedback
    // Until somebody plays again, what was going on when the application ended stays as it is.
    if (this.#play || !this.#recovery) this.#storePlay(this.#play)
    this.#dirty = false
  }

  /**
   * Without a play, this empties the stored fields, so that a restart finds nothing to recover.
   */
  #storePlay(play: TrackPlay | undefined): void {
    if (play) play.track.apt = play.playTimeMs
    const { track, signalPath, ranges = [] } = play ?? {}
    // Assigning runs the setters of the preferences, which write to the store; satisfies checks
    // the names and types against them.
    Object.assign(this.#preferences, {
      currentTrack: track,
      currentTransportItemId: track?.item.transportItemId,
      currentTrackPlaySessionData: play?.sessionData,
      currentTrackDuration: play?.durationMs,
      currentSeekPositionMs: play?.lastPositionMs,
      currentPlayTimeMs: play?.playTimeMs ?? 0,
      currentSignalPath: signalPath && JSON.stringify(signalPath),
      currentPlayedFromCache: play?.playedFromCache ?? false,
      currentRanges: ranges.length > 0 ? ranges : undefined,
      currentRangeStartSeconds: play?.rangeStartSeconds,
      playbackStartTime: play?.startedAt,
    } satisfies Partial<UsageReportManagerPreferences>)
  }

  /**
   * Replaces the list of pending reports with the stored one. Reports whose track can no longer be
   * read are left out, and without a readable current track there is no recovery. Old reports are
   * handed over even if nobody plays anything.
   */
  async loadState(): Promise<void> {
    const preferences = this.#preferences
    const readTrack: TransportTrackReader = json =>
      TransportTrack.fromJson(json, id => this.#core.objects.readObject('track', id, { fetchOnDemand: true }))
    this.#pendingFeedback = await preferences.getPendingFeedback(readTrack)
    const track = await preferences.getCurrentTrack(readTrack)
    if (track) {
      this.#recovery = {
        track,
        transportItemId: preferences.currentTransportItemId,
        playTimeMs: preferences.currentPlayTimeMs,
        sessionData: preferences.currentTrackPlaySessionData,
        durationMs: preferences.currentTrackDuration,
        signalPath: readSignalPath(preferences.currentSignalPath),
        playedFromCache: preferences.currentPlayedFromCache,
        startedAt: preferences.playbackStartTime,
      }
      usglog.info(`[scrobble] recovery pending: ${secondsOf(preferences.currentPlayTimeMs)}s for "${track}"`)
    }
    if (this.#pendingFeedback.length > 0) this.#soon()
  }

  /** The first track after a restart may be the one that was playing, whose play goes on then. */
  #settleRecovery(track: TransportTrack): Recovery | undefined {
    const recovery = this.#recovery
    if (!recovery) return undefined
    // Taken whatever the outcome, so the question is settled once, and storeState may write over
    // the stored play again.
    this.#recovery = undefined
    const { transportItemId, playTimeMs } = recovery
    // The same music at another place in the queue is not the play that was interrupted.
    const isSameEntry = transportItemId === undefined || transportItemId === track.item.transportItemId
    if (track.equals(recovery.track) && isSameEntry) {
      // The larger value and not the sum, as both may hold the same listening: 3000 on the track
      // and 5000 stored give 5000.
      track.apt = Math.max(track.apt, playTimeMs)
      usglog.info(`[scrobble] resumed after restart: ${secondsOf(track.apt)}s for "${track}"`)
      return recovery
    }
    usglog.info(`[scrobble] reporting recovered ${secondsOf(playTimeMs)}s for "${recovery.track}"`)
    this.#reportPlay(recovery)
    return undefined
  }

  // — For developers —

  #tellDeveloper(
    type: ScrobbleEvent['type'],
    track: TransportTrack,
    playTime: number,
    more: Pick<ScrobbleEvent, 'durationSeconds' | 'reason'> = {},
  ): void {
    this.debugEventListener?.({
      time: new Date(clock.now()),
      type,
      trackText: String(track),
      playTime,
      ...more,
    })
  }

  /**
   * The threshold serves the debug texts and the simulated listening; #reportPlay does not look at
   * it.
   */
  get debugThresholds(): string {
    const threshold = RemoteConfig.playThresholdMs
    return `Tarn play: ${threshold}ms (${Math.round(threshold / 1000)}s) [Zazido decides]`
  }

  /**
   * The value acc may lag behind play, because track.apt is brought up to date only when the play
   * is stored or its track leaves a slot.
   */
  get debugPlayState(): string {
    const play = this.#play
    if (!play) return 'No active track'
    const { track, playTimeMs, durationMs, lastPositionMs } = play
    return [
      `play: ${secondsOf(playTimeMs)}s / ${secondsOf(durationMs)}s  seek: ${secondsOf(lastPositionMs)}s  acc: ${secondsOf(track.apt)}s`,
      `pending: ${this.#pendingFeedback.length}  track: ${track}`,
    ].join('\n')
  }

  get debugCountdown(): string {
    const play = this.#play
    if (!play) return ''
    const { playTimeMs, durationMs } = play
    const threshold = RemoteConfig.playThresholdMs
    // The smaller of a third of the duration and the threshold counts. With a threshold of 30000,
    // a track of 60 seconds has a third of 20000, so after 5 seconds 15 remain by the 1/3 rule. An
    // unknown duration gives infinity, which leaves the threshold.
    const third = durationMs === undefined ? Number.POSITIVE_INFINITY : Math.round(durationMs / 3)
    const isByThird = third < threshold
    const remaining = Math.ceil((Math.min(third, threshold) - playTimeMs) / 1000)
    const rule = isByThird ? ' (1/3 rule)' : ''
    const countdown = `Tarn play in: ${remaining > 0 ? `${remaining}s${rule}` : 'threshold met'}`
    if (durationMs === undefined) return countdown
    const recorded = isByThird ? `${Math.round(third / 1000)}s (1/3)` : `${Math.round(threshold / 1000)}s`
    return `${countdown}\nDuration: ${Math.round(durationMs / 1000)}s → Zazido records at ${recorded}`
  }

  debugSimulatePlay(): void {
    const play = this.#play
    if (!play) return
    usglog.info(`[scrobble] simulate-play ${secondsOf(play.playTimeMs)}s "${play.track}"`)
    const playTime = Math.round(play.playTimeMs / 1000)
    const durationSeconds = wholeSecondsOf(play.durationMs)
    this.#tellDeveloper('simulatePlay', play.track, playTime, { durationSeconds })
    // Reports the play while the sound goes on; the next position opens a new play counted from
    // zero.
    this.#finalizeCurrentTrack({ signalPath: this.#playQueue.currentSignalPath })
  }

  debugSkipToEnd(): void {
    const { durationMs = 0 } = this.#play ?? {}
    if (durationMs <= 1000) return
    // Leaves one second to play: at 50 of 200 seconds, 149 are added and the queue seeks to 199.
    // Within the last second the gap would be negative, so nothing is added.
    const gap = durationMs - this.#playQueue.currentTrackPosition - 1000
    this.#pretend(Math.max(gap, 0), durationMs - 1000, 'skip-to-end')
  }

  debugSimulateListen(): void {
    const threshold = RemoteConfig.playThresholdMs
    const position = this.#playQueue.currentTrackPosition + threshold
    this.#pretend(threshold, position, `+${Math.trunc(threshold / 1000)}s`)
  }

  /** That so much more was heard. */
  #pretend(milliseconds: number, position: number, reason: string): void {
    const play = this.#play
    if (!play) return
    // Added by hand, since moveTo takes the seek below for a jump and does not count what it
    // passes over.
    play.playTimeMs += milliseconds
    this.#dirty = true
    this.storeState()
    const durationSeconds = wholeSecondsOf(play.durationMs)
    const duration = durationSeconds === undefined ? '' : `/${durationSeconds}`
    const heard = secondsOf(play.playTimeMs)
    usglog.info(
      reason === 'skip-to-end'
        ? `[scrobble] ${reason} ${heard}s${duration}s`
        : `[scrobble] simulate-listen ${heard}${duration}s (${reason})`,
    )
    const playTime = Math.round(play.playTimeMs / 1000)
    this.#tellDeveloper('simulateListen', play.track, playTime, { durationSeconds, reason })
    this.#playQueue.seek(position)
  }
}

/**
 * A text that does not decode is logged and taken as unknown, so that loadState can still recover
 * the rest of the play.
 */
function readSignalPath(text: string | undefined): SignalPath | undefined {
  if (text === undefined) return undefined
  try {
    return fromJsonText(z.array(jsonObject), text)
  } catch (error) {
    usglog.severe(`stored signal path does not decode: ${error}`)
    return undefined
  }
}
