import { clock } from '#common/clock.ts'
import type { PlaybackSessionData } from '#src/records/playback_session_data.ts'
import type { SignalPath } from '#src/transport/playback_services.ts'
import type { TransportTrack } from '#src/transport/tracks/transport_track.ts'

/** A step forward of more milliseconds is a jump. */
const longestStep = 1000
/** So much more must have been heard before it is worth storing. */
const storedStep = 2000

export interface ResumedPlay {
  readonly startedAt: Date | undefined
  readonly sessionData: PlaybackSessionData | undefined
  readonly signalPath: SignalPath | undefined
}

/** One play of a track: how long it was really heard, and which parts. Positions and times are in milliseconds. */
export class TrackPlay {
  readonly track: TransportTrack
  readonly startedAt: Date
  playTimeMs: number
  lastPositionMs: number
  /** Heard before the last jump, in seconds. */
  readonly ranges: { readonly start: number; readonly end: number }[] = []
  rangeStartSeconds: number
  durationMs: number | undefined
  sessionData: PlaybackSessionData | undefined
  signalPath: SignalPath | undefined
  /** The engine had the sound in its own cache. */
  playedFromCache = false
  #storedPlayTimeMs: number

  /** `resumed` is what is known of its beginning, before a restart. */
  constructor(track: TransportTrack, position: number, resumed: ResumedPlay | undefined) {
    this.track = track
    this.startedAt = resumed?.startedAt ?? new Date(clock.now())
    this.sessionData = resumed?.sessionData
    this.signalPath = resumed?.signalPath
    this.playTimeMs = track.apt
    this.#storedPlayTimeMs = track.apt
    this.lastPositionMs = position
    this.rangeStartSeconds = position / 1000
  }

  /** Somebody has gone back to the beginning, and hears the track another time. */
  isRestartedAt(position: number): boolean {
    const { durationMs = 0 } = this
    const beginning = durationMs < 1 ? 5000 : Math.round(durationMs * 0.05)
    return position <= beginning && this.lastPositionMs > beginning
  }

  /** Only what passes by in steps was heard. True when what is stored of the play is out of date. */
  moveTo(position: number): boolean {
    const step = position - this.lastPositionMs
    const isJump = step > longestStep
    if (isJump) {
      this.closeRange()
      this.rangeStartSeconds = position / 1000
    } else if (step > 0) this.playTimeMs += step
    this.lastPositionMs = position
    const isLonger = this.playTimeMs - this.#storedPlayTimeMs > storedStep
    if (isLonger) this.#storedPlayTimeMs = this.playTimeMs
    return isJump || isLonger
  }

  closeRange(): void {
    const end = this.lastPositionMs / 1000
    if (this.rangeStartSeconds < end) this.ranges.push({ start: this.rangeStartSeconds, end })
  }
}
