/*
 * Keeps what is currently known of one slot and a dated history of what happened to it. The
 * setters and loggers each store their value, if they have one, and add a line through `#log`;
 * buffering alone changes numbers without a line. The getters turn this into text when asked:
 * `status` for the present, `historySummary` for the past. An error in the play slot also goes to
 * analytics, together with the failure noted on its track.
 */
import { clock } from '#common/clock.ts'
import { Double } from '#common/double.ts'
import { formatTimeAgo } from '#common/time_ago.ts'
import { type PlayFeedbackType, playFeedbackTexts } from '#src/engine/play_feedback_type.ts'
import { PlaybackAnalytics, type ReportingCore } from '#src/transport/analytics/playback_analytics.ts'
import { type Playable, type TargetLoadState, targetLoadStateTexts } from '#src/transport/playable.ts'
import type { TransportError } from '#src/transport/transport_errors.ts'
import {
  type BufferingEvent,
  type CacheTestEvent,
  isEngineIdOf,
  type Slot,
  type TrackFormatEvent,
  type TrackState,
  type TrackStateEvent,
  trackStateTexts,
} from './engine_events.ts'

type SlotEventType =
  | 'target'
  | 'state'
  | 'playFeedback'
  | 'trackFormat'
  | 'trackState'
  | 'cacheTest'
  | 'error'
  | 'voskOutputState'

export interface SlotHistory {
  readonly message: string
  readonly timestamp: Date
  readonly type: SlotEventType
}

/**
 * Counts the lines of the summary after equal ones are joined, not the entries behind them.
 */
const longestSummary = 30

function formatText(format: TrackFormatEvent): string {
  const { contentSource, bitsPerSample, sampleRate, channelCount } = format
  // The rate is in whole kHz: 44,100 Hz, 16 bits and 2 channels from a local FLAC read "Local FLAC
  // 16/44 2ch".
  return `${contentSource} ${format.format} ${bitsPerSample}/${Math.round(sampleRate / 1000)} ${channelCount}ch`
}

function nameOf(playable: Playable | undefined): string {
  if (!playable) return 'No playable target'
  const { track, stationInfo } = playable
  // A station that comes with a track is still called a station, but bears the track's title;
  // without one it bears its own name.
  const name = track ? track.track.state.title : stationInfo?.station.name
  return `${stationInfo ? 'station' : 'track'} "${name}"`
}

/** What has happened to one of the engine's slots, for those who look into a problem. */
export class SlotInfo {
  readonly slot: Slot
  /**
   * Oldest first, since `#log` appends; the summary reads it backwards.
   */
  readonly history: SlotHistory[] = []
  target: Playable | undefined
  trackFormat: TrackFormatEvent | undefined
  secsBuffered = 0
  /** How many seconds the engine wants to have buffered. */
  bufferTarget = 0
  state: TargetLoadState = 'None'
  playFeedback: PlayFeedbackType | undefined
  trackState: TrackState | undefined
  readonly #core: ReportingCore

  constructor(core: ReportingCore, slot: Slot) {
    this.#core = core
    this.slot = slot
  }

  /** Whether the engine means the track in this slot. */
  holds(engineId: string): boolean {
    // False for an empty slot and for a station without a track, as there is no track id to
    // compare.
    const track = this.target?.track
    return !!track && isEngineIdOf(engineId, track.track.state.trackId)
  }

  /** With `queued`, the slot takes over what the engine has already told of the track there. */
  setTarget(target: Playable | undefined, queued?: SlotInfo): void {
    this.target = target
    // Without `queued` the format and the buffer are reset, or the new track would be shown with
    // the old one's numbers. The load state and the feedback stay, as they are announced
    // separately.
    this.trackFormat = queued?.trackFormat
    this.secsBuffered = queued?.secsBuffered ?? 0
    this.bufferTarget = queued?.bufferTarget ?? 0
    this.#log('target', target ? `Set target as: ${nameOf(target)}` : nameOf(target))
  }

  setState(state: TargetLoadState): void {
    this.state = state
    this.#log('state', targetLoadStateTexts[state])
  }

  setPlayFeedback(feedback: PlayFeedbackType): void {
    // Kept even when the load state is another one; `status` decides whether it is shown.
    this.playFeedback = feedback
    this.#log('playFeedback', playFeedbackTexts[feedback])
  }

  setTrackFormat(format: TrackFormatEvent): void {
    this.trackFormat = format
    this.#log('trackFormat', `received track format: ${formatText(format)}`)
  }

  setTrackState({ state, trackId }: TrackStateEvent): void {
    this.trackState = state
    this.#log('trackState', `${trackStateTexts[state]} for track ${trackId}`)
  }

  handleBufferingEvent({ secsBuffered, bufferTarget }: BufferingEvent): void {
    // Goes into `status` only and leaves no line in the history.
    this.secsBuffered = secsBuffered
    this.bufferTarget = bufferTarget
  }

  logCacheTest({ trackId, fullyCached }: CacheTestEvent): void {
    this.#log('cacheTest', `cache test for track ${trackId} - track ${fullyCached ? '' : 'not '}fully cached`)
  }

  logVoskOutputState(state: string): void {
    this.#log('voskOutputState', `VOSK ${state}`)
  }

  logError(error: TransportError): void {
    // An error of the queued slot is only written down, as nothing that plays has failed yet.
    if (this.slot === 'play') this.#reportFailure(error)
    this.#log('error', error.id)
  }

  /** In words. */
  get format(): string | undefined {
    return this.trackFormat && formatText(this.trackFormat)
  }

  /** Of what the engine wants to have buffered: "45.0%". */
  get buffered(): string {
    // A target of 0, as before the first buffering event, gives 0% instead of a division by zero.
    // 4.5 of 10 seconds give 45.0%.
    const { secsBuffered, bufferTarget } = this
    return `${new Double(bufferTarget === 0 ? 0 : (secsBuffered / bufferTarget) * 100)}%`
  }

  /** One line: how far it is, the format, the buffer and what it plays. */
  get status(): string {
    const { state, playFeedback, format = '', buffered } = this
    // Once the track is with the engine, the engine's last feedback says more than the load state.
    // Before that, or with no feedback yet, the load state is told.
    const word =
      state === 'SentToPBE' && playFeedback ? playFeedbackTexts[playFeedback] : targetLoadStateTexts[state]
    return `${word} ${format} [buff: ${buffered}] - ${nameOf(this.target)}`
  }

  /** The newest lines first; equal ones in a row are one with their number. */
  get historySummary(): string {
    // Walks from the newest entry back. An entry equal to the group before it raises that group's
    // count, so the time shown is that of the newest; any other opens a new group. `push` returns
    // the new length, so the walk ends as the thirtieth group opens, however long the history is.
    const groups: { count: number; newest: SlotHistory }[] = []
    for (const entry of this.history.toReversed()) {
      const last = groups.at(-1)
      if (last?.newest.message === entry.message) last.count++
      else if (groups.push({ count: 1, newest: entry }) === longestSummary) break
    }
    return groups
      .map(({ count, newest: { timestamp, message } }) => {
        return `${count > 1 ? `(${count}) ` : ''}[${formatTimeAgo(timestamp)}] ${message}\n`
      })
      .join('')
  }

  /** A track's own failure goes along once. */
  #reportFailure(error: TransportError): void {
    const track = this.target?.track
    // The failure on the track belongs to this error only if it carries the same one; otherwise
    // the report goes out without details.
    const failure = track?.failure?.errorCode === error ? track.failure : undefined
    PlaybackAnalytics.reportPlaybackFailure(this.trackFormat?.contentSource, this.#core, error.id, failure)
    // Removed once reported, so that a second error of the same kind doesn't send the same details
    // again.
    if (track && failure) track.failure = undefined
  }

  #log(type: SlotEventType, message: string): void {
    // Takes the time from the shared clock, the one tests can move, so that ages in the summary
    // follow it.
    this.history.push({ message, timestamp: new Date(clock.now()), type })
  }
}
