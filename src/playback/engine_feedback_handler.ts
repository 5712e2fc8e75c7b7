/*
 * Turns the engine's messages into changes of the two slots and into news for the rest of the
 * player. `handle` matches a message to a slot by its request id, the playing slot first, and a
 * queued track that starts to sound is moved over and then treated as playing. Some failures only
 * mark the slot, so that the next pass tries again; the others pause and go out as an error
 * through `#fail` or `loadFailed`. Two fields remember which retries have been used until
 * `forgetRetries`. A lost output is only noted at first, and waits in the slots for
 * `settleLostEndpoint`.
 */
import * as z from 'zod'
import { clock } from '#common/clock.ts'
import { fromJsonText, orElse } from '#common/json_records.ts'
import type { PlayFeedback } from '#src/engine/play_feedback.ts'
import { pbmlog } from '#src/engine/transport_loggers.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { mediaSourceFromId } from '#src/records/media_source.ts'
import type { Playable } from '#src/transport/playable.ts'
import { TransportError } from '#src/transport/transport_errors.ts'
import type { EngineSlots } from './engine_slots.ts'
import type { PlaybackNews } from './playback_news.ts'
import {
  isLoadProblem,
  isOutputChangedByPerson,
  isPlaybackProblem,
  readLossReason,
} from './review_problems.ts'
import type { SlotData } from './slot_data.ts'

const nugsRetryAfter = 200
/** A corrupt file that gets no further than this, in milliseconds, is given up. */
const leastProgress = 1000

/**
 * Stands in with 0 where the engine gives no usable number, so one bad field doesn't cost the
 * whole measurement. The two below do the same with false and "?".
 */
const milliseconds = orElse(z.number(), () => 0)
const flag = orElse(z.boolean(), () => false)
const word = orElse(z.string(), () => '?')
const ProfilingInfo = z.object({
  media_source: word,
  media_format: word,
  sample_format: word,
  vosk_initialised: flag,
  resuming: flag,
  init_decoder_time: milliseconds,
  buffering_time: milliseconds,
})
const ProfilingTimeInfo = z.object({ measurement: z.string(), time: milliseconds })

/** Brings what the engine reports into the slots, and makes its failures the play queue's errors. */
export class EngineFeedbackHandler {
  readonly #slots: EngineSlots
  readonly #news: PlaybackNews
  readonly #goOn: () => void
  /**
   * Not tied to a track: one such retry is allowed until the queue asks anew.
   */
  #nugsOpenRetried = false
  /** Restarted since its file was corrupt somewhere. */
  #corrupt: Playable | undefined

  /** `goOn` is called when a pause between two tries is over. */
  constructor(slots: EngineSlots, news: PlaybackNews, goOn: () => void) {
    this.#slots = slots
    this.#news = news
    this.#goOn = goOn
  }

  /** The queue has asked anew. */
  forgetRetries(): void {
    this.#nugsOpenRetried = false
    this.#corrupt = undefined
  }

  /**
   * A message whose id fits neither slot is from a request that has been given up, and is ignored.
   */
  handle(feedback: PlayFeedback): void {
    if (isOf(this.#slots.playing, feedback)) this.#handlePlaying(feedback)
    else if (isOf(this.#slots.queued, feedback)) this.#handleQueued(feedback)
  }

  // — The playing slot —

  #handlePlaying(feedback: PlayFeedback): void {
    const news = this.#news
    const slot = this.#slots.playing
    const { type, id, ms } = feedback
    // Current is what the engine is working on, target is what is wanted. If 4 plays and 5 has
    // been sent, a 'Time' of 4 still moves the position, while a failure of 4 must not be blamed
    // on 5. Both are settled before the switch, as the cases below change the slot's ids.
    const isCurrent = id === slot.currentRequestId
    const isTarget = id === slot.targetRequestId
    if (isCurrent) {
      slot.currentFeedbackType = type
      if (feedback.isLastMessage) news.tellClipping(false)
    }
    // The diagnostics add a line to their history for each of these, and 'Time' would fill it with
    // positions.
    if (type !== 'Time') bus.emit(new Event('playback.pslot.pbe', type))
    switch (type) {
      case 'Loading':
        // From here the wanted request is also the current one. The load state below is set for
        // either.
        if (isTarget) accept(slot, type)
        slot.currentLoadState = 'loading'
        return news.tellPositionAgain()
      case 'StartPaused':
        if (!isCurrent) return
        news.tellClipping(false)
        confirmCache(slot)
        // The engine has the track ready but holds it, so the slots have to show the pause.
        this.#slots.isPaused = true
        slot.currentLoadState = 'ready'
        return
      case 'Playing':
        return isCurrent ? this.#handleStart(id) : undefined
      case 'Duration':
        return isCurrent ? setDuration(slot, ms, isTarget) : undefined
      case 'Time':
        return isCurrent ? this.#handleTime(id, ms) : undefined
      case 'Info':
        // Details about a track that was being tried from the cache show that it was found there.
        if (isCurrent && isTarget) confirmCache(slot)
        return isCurrent ? this.#handleInfo(feedback) : undefined
      case 'StoppedUser':
      case 'StoppedNaturally':
        return this.#handleEnd(type, isCurrent, isTarget)
      case 'OnToNext':
        news.tellClipping(false)
        // The engine has already gone on to the queued track by itself, and the slots follow.
        return this.#slots.moveOn()
      case 'StoppedUnderrun':
      case 'StoppedMissingCodec':
      case 'StoppedLoggedOut':
      case 'ResumeRequired':
      case 'RequestSuspend':
        news.completeStartup(false, type)
        return this.#fail(feedback, TransportError.playbackFailedOther, isTarget)
      case 'StoppedError':
        news.completeStartup(false, type)
        return this.#fail(
          feedback,
          isUnavailable(slot) ? TransportError.notAvailableForStreaming : TransportError.playbackFailedError,
          isTarget,
        )
      case 'StoppedDeviceInitFailed':
        news.completeStartup(false, type)
        return this.#fail(feedback, TransportError.playbackFailedDevice, isTarget)
      case 'StoppedDeviceInUse':
        // Reported once for each attempt; a second message finds the error already set.
        if (slot.currentLoadState === 'error') return
        slot.currentLoadState = 'error'
        // Whoever hears of it pauses, or the next pass would try again at once.
        if (isTarget) news.completeStartup(false, type)
        return
      case 'StoppedMediaTooSlow':
      case 'StoppedDeviceOpenFailed':
        if (isCurrent) slot.currentLoadState = 'error'
        // It has been heard, and gets as long as any other to begin again.
        if (isTarget && type === 'StoppedMediaTooSlow') slot.resetTargetTimestamp()
        // A station is not started again from here, only a track.
        return isTarget && slot.isTrack ? this.#retry(feedback) : undefined
      case 'StoppedOpenFailed':
        return isTarget ? this.#handleOpenFailure(feedback) : undefined
      case 'StoppedCorruptMedia':
        return this.#handleCorruptMedia(feedback, isTarget)
      case 'StoppedLostEndpoint':
        return this.#handleLostEndpoint(feedback, isCurrent)
      case 'QueueSlotCleared':
      case 'QueueSlotSet':
        // These concern the queued slot alone, so they are logged and change nothing.
        return pbmlog.severe(`PlayFeedbackType.${type} received in pSlot`)
    }
  }

  #handleStart(id: number): void {
    const news = this.#news
    const slot = this.#slots.playing
    this.#closeSeekTiming(id)
    news.completeStartup(true, 'Playing')
    pbmlog.fine('!!! Playing')
    news.tellClipping(false)
    confirmCache(slot)
    // Stable or not, the rest is done just the same; only the confirmation is withheld.
    if (slot.isStable) slot.playingConfirmed = true
    else {
      pbmlog.severe('!!!WARNING, PlayFeedbackType.Playing but slot not stable')
      pbmlog.info(() => String(this.#slots))
    }
    this.#slots.isPaused = false
    slot.currentLoadState = 'ready'
    // Counts from where this start was asked to begin until the first 'Time' arrives.
    slot.currentPosition = slot.currentStartPosition
    news.tellPositionAgain()
  }

  #handleTime(id: number, ms: number): void {
    const slot = this.#slots.playing
    this.#closeSeekTiming(id)
    // The current position follows every report, the target position only while no seek is open.
    // If someone has just asked for 90,000 ms and a late report says 30,000, the target must stay
    // at 90,000.
    slot.currentPosition = ms
    if (slot.isStable && slot.seekState === 'None') slot.targetSeekP = ms
    else pbmlog.fine(`current time not updated (stable:${slot.isStable} seekState:${slot.seekState})`)
  }

  #handleInfo({ key, value }: PlayFeedback): void {
    const { callbacks, startupProfiler } = this.#news
    const slot = this.#slots.playing
    switch (key) {
      case 'subtitle':
        // Kept in any case, but told only when the slot is stable.
        slot.subtitle = value
        return slot.isStable ? callbacks.onMetadataString(key, value) : undefined
      case 'waiting':
        // Any value other than "0" means waiting.
        slot.isWaiting = value !== '0'
        return
      case 'signal_path':
        slot.signalPathJson = value
        // Put off until the present message has been dealt with, so that the listener finds the
        // slot complete.
        return queueMicrotask(() => callbacks.onSignalPathUpdated())
      case 'profiling_info': {
        const info = fromJsonText(ProfilingInfo, value)
        // The formats are put in lower case before the replacement, so "AQM" becomes "mqa" too.
        return startupProfiler.reportPlaybackEngineData({
          mediaSource: mediaSourceFromId(info.media_source),
          mediaFormat: info.media_format.toLowerCase(),
          sampleFormat: info.sample_format.toLowerCase().replaceAll('aqm', 'mqa'),
          voskInitialised: info.vosk_initialised,
          resuming: info.resuming,
          initDecoderTime: info.init_decoder_time,
          bufferingTime: info.buffering_time,
        })
      }
      case 'profiling_time_info': {
        const { measurement, time } = fromJsonText(ProfilingTimeInfo, value)
        return startupProfiler.reportPlaybackEngineTimeMeasurement(measurement, time)
      }
    }
  }

  #handleEnd(type: 'StoppedUser' | 'StoppedNaturally', isCurrent: boolean, isTarget: boolean): void {
    const slot = this.#slots.playing
    const queued = this.#slots.queued
    // The end of the music only if a track played and nothing is queued. Otherwise the reason is
    // 'transition', whether the person or the track's own end stopped it.
    const isDrained = slot.isTrack && queued.isEmpty
    const drained = type === 'StoppedUser' ? 'userStopped' : 'queueDrained'
    const reason = isDrained ? drained : 'transition'
    if (isCurrent) slot.clearCurrent({ reason })
    // The target goes only when all is over; in a transition it stays, as it may already be the
    // next thing wanted.
    if (isTarget && isDrained) slot.clearTarget({ reason })
    else if (isTarget && slot.isRadio) {
      this.#slots.changePause(true)
      // Whoever wants music would tune in again at once.
      this.#news.failureEvent.trigger({ type, problem: false })
    }
    // After a stop by the person, the queued track stays where it is. At a natural end it moves
    // up.
    if (type === 'StoppedUser' || queued.isEmpty) return
    // Copied before the queued slot is emptied. A slot still asking for an address is set to
    // 'CachePlaybackFailed', from where the address is asked for again.
    slot.copyCurrentFrom(queued, true)
    // The answer would come to the queued slot.
    if (slot.targetLoadState === 'RequestingMediaUrl') slot.targetLoadState = 'CachePlaybackFailed'
    // Emptied without notice, as the track hasn't been dropped but lives on in the playing slot.
    queued.clearCurrent({ notify: false })
    queued.clearTarget({ notify: false })
  }

  /** Something is heard of this request. */
  #closeSeekTiming(id: number): void {
    // While a seek is open, the message may still be from before it, so the timing goes on.
    if (this.#slots.playing.seekState === 'None') this.#slots.seekTiming.close(id)
  }

  // — Failures of the playing slot —

  /** A station that has failed is paused by now, and its request forgotten: `isTarget` is what held before. */
  #fail({ type, reason, id }: PlayFeedback, error: TransportError, isTarget = true): void {
    const slot = this.#slots.playing
    // A failure can be reported by more than one message; the first one counts.
    if (slot.currentLoadState === 'error') return
    slot.currentLoadState = 'error'
    if (!isTarget) return
    // Pausing keeps the next pass from starting the same failure again. A track that isn't
    // available for streaming is excepted.
    if (error !== TransportError.notAvailableForStreaming) this.#slots.changePause(true)
    // A problem only if both the engine's message and the resulting error count as one.
    const problem = isPlaybackProblem(type, reason) && isLoadProblem(error)
    this.#news.loadFailed(error, { requestId: id, problem })
  }

  /** The next pass starts the track again. */
  #retry(feedback: PlayFeedback): void {
    const slot = this.#slots.playing
    this.#news.completeStartup(false, feedback.type)
    if (isUnavailable(slot)) this.#fail(feedback, TransportError.notAvailableForStreaming)
  }

  #handleOpenFailure(feedback: PlayFeedback): void {
    const slot = this.#slots.playing
    // The order matters: a miss in the cache and an expired address are ordinary and must be ruled
    // out before anything is called a failure.
    if (this.#failCacheTest()) return
    if (slot.hasOldAddress) {
      pbmlog.info('the address has expired; asking for a new one')
      // Marked without pausing or telling an error. The startup isn't completed either, so its
      // measurement runs on into the next try.
      slot.currentLoadState = 'error'
      return
    }
    bus.emit(new Event('playback_performance_testing.open_failed'))
    const isFromNugs = slot.target?.track?.track.fromNugs === true
    // The first failure to open such a track is tried again; the second is taken to mean that it
    // is blocked in this region.
    if (isFromNugs && !this.#nugsOpenRetried) return this.#retryNugs()
    this.#news.completeStartup(false, feedback.type)
    this.#fail(
      feedback,
      isFromNugs ? TransportError.nugsContentGeoBlocked : TransportError.playbackFailedOpen,
    )
  }

  /** That something isn't in the cache is no failure: its address is asked for next. */
  #failCacheTest(): boolean {
    // The answer tells the caller whether the message has been dealt with. In any other state
    // nothing is touched.
    if (this.#slots.playing.targetLoadState !== 'TestingCachePlayback') return false
    this.#slots.playing.targetLoadState = 'CachePlaybackFailed'
    this.#news.startupProfiler.reportTestCacheEnd()
    return true
  }

  #retryNugs(): void {
    const slot = this.#slots.playing
    this.#nugsOpenRetried = true
    pbmlog.info(`Nugs StoppedOpenFailed, retrying once after ${nugsRetryAfter}ms`)
    slot.currentLoadState = 'error'
    // Keeps the slot waiting although it is marked as failed. If the hold has been lifted by the
    // time the 200 ms are over, something else has taken charge and `goOn` must not be called.
    slot.isHeld = true
    clock.after(nugsRetryAfter, () => {
      if (!slot.isHeld) return
      slot.isHeld = false
      this.#goOn()
    })
  }

  #handleCorruptMedia(feedback: PlayFeedback, isTarget: boolean): void {
    const slot = this.#slots.playing
    if (this.#failCacheTest()) return
    const { target, currentPosition, currentDuration, currentStartPosition } = slot
    // A negative position or duration means that none has been reported, so the track never got
    // going.
    const wasHeard = currentPosition >= 0 && currentDuration >= 0
    // Stuck means the same target has been restarted before and hardly moved since. Started at
    // 42,000 ms and broken off at 42,300, it got 300 ms further and is given up; broken off at
    // 50,000, it is tried once more.
    const isStuck =
      this.#corrupt === target && Math.abs(currentPosition - currentStartPosition) < leastProgress
    if (wasHeard && !isStuck) {
      pbmlog.severe('PlayFeedbackType.StoppedCorruptMedia not implemented (pSlot); retrying')
      // Remembered so that the next break can be compared with this one.
      this.#corrupt = target
      slot.currentLoadState = 'error'
      // It gets as long as any other to begin again.
      slot.resetTargetTimestamp()
      return
    }
    slot.currentLoadState = 'error'
    if (!isTarget) return
    const isFromNugs = target?.track?.track.fromNugs === true
    const error = isFromNugs
      ? TransportError.nugsContentGeoBlocked
      : TransportError.playbackFailedCorruptMedia
    // Paused before the error is told, so that the queue finds the player at rest.
    this.#slots.changePause(true)
    this.#news.loadFailed(error, { requestId: feedback.id })
  }

  #handleLostEndpoint({ type, reason: text }: PlayFeedback, isCurrent: boolean): void {
    const slot = this.#slots.playing
    slot.currentLoadState = 'error'
    slot.targetLoadState = 'None'
    const info = readLossReason(text)
    // An explicit `resume` decides. Without it, the music goes on only if the reason is 'lost': `{
    // resume: false, reason: 'lost' }` stops, `{ reason: 'lost' }` alone resumes.
    const resuming = typeof info.resume === 'boolean' ? info.resume : info.reason === 'lost'
    // Only noted here. `settleLostEndpoint` later clears the slots or lets the music go on.
    this.#slots.lostEndpoint = { resuming, info }
    this.#news.failureEvent.trigger({ type, problem: isCurrent && isPlaybackProblem(type, text) })
    if (isOutputChangedByPerson(text)) this.#slots.engine.notifyAudioDeviceChange()
  }

  /** Lets the queue know of a lost output, and whether the music goes on by itself. */
  settleLostEndpoint(): void {
    const { playing, queued, lostEndpoint: lost } = this.#slots
    if (!lost) return
    // Taken away before anything is told, so that one loss is settled once, even if a callback
    // leads back here.
    this.#slots.lostEndpoint = undefined
    // If the music is to stop, both slots are cleared and the pause is set before the callback,
    // which then sees the final state.
    if (!lost.resuming) {
      playing.clearCurrent({ reason: 'interruption' })
      queued.clearCurrent()
      this.#slots.changePause(true)
    }
    this.#news.callbacks.onEndpointLost(lost.resuming, lost.info)
    // Begins the wait anew, so the time lost with the output doesn't count against the track.
    if (lost.resuming) playing.resetTargetTimestamp()
  }

  // — The queued slot —

  /** Its failures are nobody's affair yet: they are counted, and the track is tried again after a while. */
  #handleQueued(feedback: PlayFeedback): void {
    const slot = this.#slots.queued
    const { type, id, ms } = feedback
    const isCurrent = id === slot.currentRequestId
    const isTarget = id === slot.targetRequestId
    // Marks the slot only if the failed request is the one the engine has there; a late failure of
    // an older request leaves it alone.
    const failCurrent = () => {
      if (isCurrent) slot.currentLoadState = 'error'
    }
    if (isCurrent) slot.currentFeedbackType = type
    if (type !== 'Time') bus.emit(new Event('playback.qslot.pbe', type))
    switch (type) {
      case 'Loading':
        if (isTarget) accept(slot, type)
        slot.currentLoadState = 'loading'
        return
      case 'QueueSlotSet':
        // Accepted like 'Loading', but the load state stays as it is.
        return isTarget ? accept(slot, type) : undefined
      case 'StartPaused':
      case 'Playing':
        // The track sounds, so it leaves the queue. The move has to come before `#handlePlaying`,
        // which reads the ids of the playing slot. The bus hears the message twice, once for each
        // slot.
        confirmCache(slot)
        this.#slots.moveOn()
        return this.#handlePlaying(feedback)
      case 'Duration':
        return isCurrent ? setDuration(slot, ms, isTarget) : undefined
      case 'Info':
        if (isCurrent && isTarget) confirmCache(slot)
        // Stored without telling anyone, as the track isn't heard yet.
        if (feedback.key === 'signal_path') slot.signalPathJson = feedback.value
        return
      case 'QueueSlotCleared':
        // Compares the ids before `clearCurrent` changes the slot. A different target that is
        // already under way keeps its state.
        if (slot.targetRequestId === slot.currentRequestId || isTarget) slot.targetLoadState = 'None'
        return slot.clearCurrent()
      case 'StoppedLostEndpoint':
        slot.clearCurrent()
        return slot.clearTarget()
      case 'StoppedOpenFailed':
        failCurrent()
        if (!isTarget) return
        // A miss in the cache isn't counted as a failure; the address comes next.
        if (slot.targetLoadState === 'TestingCachePlayback') slot.targetLoadState = 'CachePlaybackFailed'
        else slot.noteTargetFailure(id)
        return
      case 'StoppedError':
        failCurrent()
        return isTarget ? slot.noteTargetFailure(id) : undefined
      case 'StoppedUnderrun':
      case 'StoppedCorruptMedia':
      case 'StoppedMissingCodec':
      case 'StoppedDeviceOpenFailed':
      case 'StoppedDeviceInUse':
      case 'StoppedDeviceInitFailed':
        failCurrent()
        if (!isTarget) return
        // Counted like the error above, but the load state is reset as well.
        slot.targetLoadState = 'None'
        return slot.noteTargetFailure(id)
      case 'StoppedLoggedOut':
      case 'ResumeRequired':
      case 'RequestSuspend':
        failCurrent()
        // Reset without being counted, so these don't weigh against the track.
        if (isTarget) slot.targetLoadState = 'None'
        return
      default:
        pbmlog.severe(`PlayFeedbackType.${type} received in qSlot`)
        // A message that has no place in this slot is treated as a failure of the request, but not
        // counted.
        failCurrent()
        if (isTarget) slot.targetLoadState = 'None'
    }
  }
}

/**
 * A negative id stands for no request, and must not match a slot whose own ids are negative.
 */
const isOf = ({ currentRequestId, targetRequestId }: SlotData, { id }: PlayFeedback): boolean =>
  id >= 0 && (id === currentRequestId || id === targetRequestId)

/**
 * Only an explicit false counts. An empty slot, a station without a track or an unknown
 * availability is not unavailable.
 */
const isUnavailable = ({ target }: SlotData): boolean => target?.track?.isAvailableForPlayback === false

function accept(slot: SlotData, type: PlayFeedback['type']): void {
  // The type is set here because the caller's own check ran while the request was not yet current.
  slot.targetIsNowCurrent()
  slot.currentFeedbackType = type
}

/** The engine plays it from its cache. */
function confirmCache(slot: SlotData): void {
  // Any other state is left alone, so this may be called for whatever shows that the track was
  // found.
  if (slot.targetLoadState === 'TestingCachePlayback') slot.targetLoadState = 'SentToPBE'
}

function setDuration(slot: SlotData, ms: number, isTarget: boolean): void {
  slot.currentDuration = ms
  // While another request is wanted, its duration must not be overwritten with that of the one
  // still playing.
  if (!isTarget) return
  slot.targetDuration = ms
  confirmCache(slot)
}
