import { clock } from '#common/clock.ts'
import { PlayFeedback } from '#src/engine/play_feedback.ts'
import { PlayParameters } from '#src/engine/play_parameters.ts'
import { pbmlog } from '#src/engine/transport_loggers.ts'
import type { PlaybackSessionData } from '#src/records/playback_session_data.ts'
import { isTransportError, TransportError } from '#src/transport/transport_errors.ts'
import type { PlaybackManager } from './playback_manager.ts'
import { noRequest, type SlotData } from './slot_data.ts'

/** Nobody vouches for an address that is older. */
const addressHolds = 30_000
/** No track begins closer to its end. */
const shortestPlay = 3000

/** Takes the next step towards playing what is wanted in a slot: finds out where its sound is, and sends it to the engine. */
export class SlotLoader {
  readonly #manager: PlaybackManager
  #lastSeek = 0
  /** When they were found out. */
  readonly #ages = new WeakMap<PlaybackSessionData, number>()

  constructor(manager: PlaybackManager) {
    this.#manager = manager
  }

  managePlayingSlot(): void {
    const { pSlot, engine } = this.#manager
    restartAfterError(pSlot)
    if (pSlot.isStable || pSlot.isHeld) return
    if (!pSlot.target) return engine.clearBothSlots()
    this.#handleSeek(pSlot)
    if (pSlot.seekState !== 'None') return
    if (this.#isHeardWhilePaused(pSlot)) this.#clearCurrent(pSlot)
    if (pSlot.isRadio) this.#playRadio(pSlot)
    else this.#loadTrack(pSlot)
  }

  /** It may follow only what is really heard. */
  manageQueuedSlot(): void {
    const { pSlot, qSlot, engine } = this.#manager
    restartAfterError(qSlot)
    if (qSlot.isStable) return
    const isSettled =
      pSlot.target !== undefined &&
      pSlot.target === pSlot.current &&
      pSlot.currentLoadState === 'ready' &&
      pSlot.targetLoadState === 'SentToPBE' &&
      pSlot.playingConfirmed
    if (qSlot.target && isSettled) {
      if (!qSlot.targetRetryHeld) this.#loadTrack(qSlot)
    } else if (qSlot.current) {
      qSlot.clearCurrent()
      engine.clearQueuedMedia()
    }
  }

  /** The engine still plays what was wanted before the pause, and can't be paused for what is wanted now. */
  #isHeardWhilePaused({ currentLoadState, targetLoadState }: SlotData): boolean {
    const { desiredPause, currentPause } = this.#manager
    return desiredPause && !currentPause && targetLoadState === 'None' && currentLoadState !== 'error'
  }

  #handleSeek(slot: SlotData): void {
    if (slot.seekState === 'None') return
    const manager = this.#manager
    if (!manager.desiredPause && slot.currentLoadState === 'ready' && slot.targetLoadState === 'SentToPBE') {
      if (slot.seekState === 'SeekReceived') this.#seek(slot)
      return
    }
    slot.seekState = 'None'
    manager.dropSeekTiming()
    // The play request that is still to come begins at the new position anyway.
    if (manager.desiredPause || slot.targetLoadState !== 'RequestingMediaUrl') slot.restartTarget()
  }

  #seek(slot: SlotData): void {
    const manager = this.#manager
    const { targetRequestId, targetSeekP } = slot
    const seek = ++this.#lastSeek
    slot.seekState = 'SeekRequested'
    pbmlog.fine(`seek ${targetSeekP} ${slot.currentPosition}`)
    slot.playingConfirmed = false
    manager.openSeekTiming(targetRequestId)
    manager.engine.seek(targetRequestId, targetSeekP, isDone => {
      pbmlog.fine('_handleSeekResponse')
      if (seek === this.#lastSeek) slot.seekState = 'None'
      if (!isDone) manager.dropSeekTiming(targetRequestId)
      // Until now the engine couldn't be asked to go on.
      manager.manage()
    })
  }

  #playRadio(slot: SlotData): void {
    const { desiredPause, engine, onPlayFeedback } = this.#manager
    const { radioStream } = slot.target ?? {}
    if (desiredPause || !radioStream || slot.targetLoadState === 'SentToPBE') return
    const requestId = this.#manager.takeRequestId()
    const parameters = new PlayParameters({ requestId, mediaUrl: radioStream.uri, isRadioStream: true })
    slot.targetRequestId = requestId
    slot.lastPlayParams = parameters
    slot.targetLoadState = 'SentToPBE'
    onPlayFeedback(new PlayFeedback({ type: 'Loading', id: requestId }))
    engine.play('Play', parameters, onPlayFeedback)
  }

  #loadTrack(slot: SlotData): void {
    if (this.#manager.desiredPause) return
    if (slot.targetLoadState === 'None') this.#begin(slot)
    else if (slot.targetLoadState === 'CachePlaybackFailed') {
      this.#clearCurrent(slot)
      this.#requestMediaUrl(slot)
    }
    // What the queue was told may have changed everything.
    if (!this.#manager.desiredPause) this.#play(slot)
  }

  #begin(slot: SlotData): void {
    this.#clearCurrent(slot)
    const track = slot.target?.track
    if (!track) return
    if (this.#isPlaying(slot) && !track.isAvailableForPlayback) {
      slot.currentLoadState = 'error'
      this.#manager.loadFailed(TransportError.notAvailableForStreaming)
    } else if (track.payload) slot.targetLoadState = 'ReadyToLoad'
    else if (track.isDownloadedSync) this.#requestMediaUrl(slot)
    else slot.targetLoadState = 'ReadyToTestCache'
  }

  #isPlaying(slot: SlotData): boolean {
    return slot === this.#manager.pSlot
  }

  #clearCurrent(slot: SlotData): void {
    if (!slot.current) return
    const { pSlot, qSlot, engine } = this.#manager
    if (slot === pSlot) {
      pSlot.clearCurrent()
      qSlot.clearCurrent()
      engine.clearBothSlots()
    } else {
      qSlot.clearCurrent()
      engine.clearQueuedMedia()
    }
  }

  // — Where the sound is —

  #requestMediaUrl(slot: SlotData): void {
    const track = slot.target?.track
    if (!track) return
    const { cache, startupProfiler } = this.#manager
    const mayTakeOver = this.#isPlaying(slot)
    if (mayTakeOver) startupProfiler.reportMetadataRequestStart()
    slot.targetLoadState = 'RequestingMediaUrl'
    const answered = (error?: TransportError) => {
      // The answer for a track that isn't wanted any more.
      if (
        this.#manager.isDestroyed ||
        slot.target?.track !== track ||
        slot.targetLoadState !== 'RequestingMediaUrl'
      )
        return
      if (mayTakeOver) this.#handlePlayingMediaUrl(slot, error)
      else this.#handleQueuedMediaUrl(slot, error)
      this.#manager.manage()
    }
    track.fetchMediaURL(cache, { mayTakeOver }).then(
      () => {
        if (track.payload) this.#ages.set(track.payload, clock.elapsed())
        answered()
      },
      error => answered(isTransportError(error) ? error : TransportError.metadataUnknownError),
    )
  }

  #handlePlayingMediaUrl(slot: SlotData, error: TransportError | undefined): void {
    const { target } = slot
    const track = target?.track
    if (error) {
      this.#manager.changePause(true)
      this.#manager.loadFailed(error)
    }
    pbmlog.fine(
      () => `handleMediaUrl response pslot ${slot} -> ${error}; info: ${JSON.stringify(track?.info)}`,
    )
    // The queue may have gone on to another track.
    if (slot.target !== target) return
    slot.targetLoadState = track?.payload ? 'ReadyToLoad' : 'CachePlaybackFailed'
    this.#manager.startupProfiler.reportMetadataRequestEnd(track?.info)
  }

  #handleQueuedMediaUrl(slot: SlotData, error: TransportError | undefined): void {
    const track = slot.target?.track
    pbmlog.fine(
      () => `handleMediaUrl response qslot ${slot} -> ${error}; info: ${JSON.stringify(track?.info)}`,
    )
    if (error) slot.noteTargetFailure(this.#manager.takeRequestId())
    slot.targetLoadState = track?.payload ? 'ReadyToLoad' : 'None'
  }

  // — To the engine —

  #play(slot: SlotData): void {
    const { target, targetLoadState, targetSeekP, targetDuration } = slot
    const isCacheTest = targetLoadState === 'ReadyToTestCache'
    if (!target?.track || (!isCacheTest && targetLoadState !== 'ReadyToLoad')) return
    const manager = this.#manager
    const isPlaying = this.#isPlaying(slot)
    manager.logState(`----- about to play ${slot.slotName}slot`)
    const requestId = manager.takeRequestId()
    const parameters = new PlayParameters({ requestId, seekMs: targetSeekP })
    if (isCacheTest) parameters.mediaUrl = 'cache'
    if (isPlaying && isCacheTest) manager.startupProfiler.reportTestCacheStart()
    if (isPlaying && targetDuration >= 0)
      parameters.seekMs = Math.max(0, Math.min(targetSeekP, targetDuration - shortestPlay))
    slot.targetRequestId = requestId
    slot.lastPlayParams = parameters
    slot.hasOldAddress = !isCacheTest && this.#isOld(target.track.payload)
    slot.targetLoadState = isCacheTest ? 'TestingCachePlayback' : 'SentToPBE'
    target.track.play(manager, isPlaying ? 'Play' : 'Queue', parameters, manager.onPlayFeedback)
  }

  #isOld(data: PlaybackSessionData | undefined): boolean {
    const since = data && this.#ages.get(data)
    return since !== undefined && clock.elapsed() - since > addressHolds
  }
}

function restartAfterError(slot: SlotData): void {
  if (!slot.current || slot.currentLoadState !== 'error') return
  if (slot.targetLoadState !== 'CachePlaybackFailed') slot.targetLoadState = 'None'
  slot.targetRequestId = noRequest
}
