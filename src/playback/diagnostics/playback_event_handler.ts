/*
 * Takes the bus events about playing and hands each to the slot it concerns, to analytics, or to
 * the record of the play queue's state. Events whose type names a slot go straight there, while
 * most engine events carry a track id and go to the slot that holds that track. Engine payloads
 * are parsed and throw if they don't fit; the others are taken as they come. Listening and the
 * regular status line begin in the constructor and go on until `dispose`.
 */
import * as z from 'zod'
import { clock, type Timer } from '#common/clock.ts'
import type { PlayFeedbackType } from '#src/engine/play_feedback_type.ts'
import { bus, type Event } from '#src/events/event_bus.ts'
import { Logger } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PlaybackAnalytics, type ReportingCore } from '#src/transport/analytics/playback_analytics.ts'
import type { Playable, TargetLoadState } from '#src/transport/playable.ts'
import type { PlayQueueState } from '#src/transport/queue/play_queue_state.ts'
import type { TransportError } from '#src/transport/transport_errors.ts'
import {
  BufferingEvent,
  CacheTestEvent,
  isEngineIdOf,
  TrackFormatEvent,
  TrackStateEvent,
} from './engine_events.ts'
import { SlotInfo } from './slot_info.ts'

/**
 * Whatever begins with one of these reaches `#handle`, so a new event under them needs a case
 * there, or it is logged as unhandled.
 */
const prefixes = ['playback.', 'metering.mqa.']
const statusIntervalMs = 15_000

/**
 * The small part of the core that is needed here, so a plain object will do in a test.
 */
export interface PlayingCore extends ReportingCore {
  readonly transport: { readonly playQueue: { readonly state: PlayQueueState } }
}

/** Follows what is announced of playing, for diagnostics and analytics. */
export class PlaybackEventHandler {
  readonly playSlot: SlotInfo
  readonly queueSlot: SlotInfo
  /** Of the play queue. */
  state: PlayQueueState
  /**
   * Undefined until the state changes for the first time.
   */
  previousState: PlayQueueState | undefined
  /**
   * Counts from construction until the first change.
   */
  #stateChangedAt = clock.now()
  readonly #logger = Logger.named('PlaybackEventHandler')
  readonly #ticker: Timer

  constructor(core: PlayingCore) {
    this.playSlot = new SlotInfo(core, 'play')
    this.queueSlot = new SlotInfo(core, 'queued')
    this.state = core.transport.playQueue.state
    // Both slots exist by now, as an event may arrive as soon as the handler is added.
    for (const prefix of prefixes) bus.addEventHandler(prefix, this.#handle)
    // Writes the line whether or not anything has changed since the last one.
    this.#ticker = clock.every(statusIntervalMs, () => Loggers.playback.info(this.playSlot.status))
  }

  /** In milliseconds. */
  get timeSinceStateChange(): number {
    return clock.now() - this.#stateChangedAt
  }

  dispose(): void {
    for (const prefix of prefixes) bus.removeEventHandler(prefix, this.#handle)
    this.#ticker.cancel()
  }

  /**
   * A field rather than a method, so that `this` holds when the bus calls it and `dispose` removes
   * the very function that was added.
   */
  readonly #handle = ({ type, payload }: Event): void => {
    switch (type) {
      case 'playback.playqueue.state':
        return this.#setState(payload as PlayQueueState)
      case 'playback.pslot.target':
        return this.#setPlayTarget(payload as Playable | undefined)
      case 'playback.qslot.target':
        return this.queueSlot.setTarget(payload as Playable | undefined)
      case 'playback.pslot.tstate':
      case 'playback.qslot.tstate':
        return this.#announcingSlot(type).setState(
          (payload as { targetLoadState: TargetLoadState }).targetLoadState,
        )
      case 'playback.pslot.pbe':
      case 'playback.qslot.pbe':
        return this.#announcingSlot(type).setPlayFeedback(payload as PlayFeedbackType)
      case 'playback.error':
        return this.playSlot.logError(payload as TransportError)
      case 'playback.engine.trackState': {
        const event = TrackStateEvent.parse(payload)
        // This engine event names its slot itself, so no track id has to be matched.
        return (event.slot === 'play' ? this.playSlot : this.queueSlot).setTrackState(event)
      }
      case 'playback.engine.voskoutput':
        return this.playSlot.logVoskOutputState(z.object({ state: z.string() }).parse(payload).state)
      case 'playback.engine.cacheTest': {
        const event = CacheTestEvent.parse(payload)
        // An event for a track that is in neither slot is dropped.
        return this.#slotHolding(event.trackId)?.logCacheTest(event)
      }
      case 'playback.engine.buffering': {
        const event = BufferingEvent.parse(payload)
        return this.#slotHolding(event.trackId)?.handleBufferingEvent(event)
      }
      case 'playback.engine.trackFormat': {
        const event = TrackFormatEvent.parse(payload)
        return this.#slotHolding(event.trackId)?.setTrackFormat(event)
      }
      // Known, but nothing here needs them; without these cases they would end up in the warning
      // below.
      case 'playback.user_paused':
      case 'playback.trackRequest.failure':
        return
      case 'metering.mqa.core_decoder_usage':
        return PlaybackAnalytics.reportMqaDecoderUsage(
          z.object({ seconds: z.number() }).parse(payload).seconds,
        )
      default:
        this.#logger.warning(`unhandled playback event: ${type} ${JSON.stringify(payload)}`)
    }
  }

  #setState(state: PlayQueueState): void {
    // A repeated state would otherwise overwrite `previousState` with the same value and restart
    // the time.
    if (state === this.state) return
    this.previousState = this.state
    this.state = state
    this.#stateChangedAt = clock.now()
  }

  /** When the queued track begins to play, what is known of it comes along. */
  #setPlayTarget(target: Playable | undefined): void {
    // The queued slot's format serves as proof, since it holds the engine's id of the track. If no
    // format has arrived, or it is another track's, the play slot starts empty.
    const format = this.queueSlot.trackFormat
    const isQueued = format && target?.track && isEngineIdOf(format.trackId, target.track.track.state.trackId)
    this.playSlot.setTarget(target, isQueued ? this.queueSlot : undefined)
  }

  #announcingSlot(type: string): SlotInfo {
    // The letter after the dot decides: "playback.pslot.pbe" is the play slot's,
    // "playback.qslot.pbe" the queued one's.
    return type.startsWith('playback.p') ? this.playSlot : this.queueSlot
  }

  #slotHolding(engineId: string): SlotInfo | undefined {
    // The play slot is asked first, so it gets the event when both hold the same track.
    return [this.playSlot, this.queueSlot].find(slot => slot.holds(engineId))
  }
}
