/*
 * Brings the playing and the queued slot from a wanted target to a request sent to the engine, a
 * step per call. A track with a payload goes by ReadyToLoad to SentToPBE; one without is first
 * tried from the cache, or has its address requested if it is downloaded or the cache try failed.
 * Address answers come later, are dropped if the slot has moved on, and otherwise end in goOn,
 * which is to start the next pass. All progress is kept in the slots' load states.
 */
import { clock } from '#common/clock.ts'
import { PlayFeedback } from '#src/engine/play_feedback.ts'
import { PlayParameters } from '#src/engine/play_parameters.ts'
import { pbmlog } from '#src/engine/transport_loggers.ts'
import type { PlaybackSessionData } from '#src/records/playback_session_data.ts'
import type { TrackPlayer } from '#src/transport/tracks/track_parameters.ts'
import { isTransportError, TransportError } from '#src/transport/transport_errors.ts'
import type { EngineSlots } from './engine_slots.ts'
import type { PlaybackNews } from './playback_news.ts'
import type { PlaybackDataRetrieverCache } from './retrieval/playback_data_retriever_cache.ts'
import { noRequest, type SlotData } from './slot_data.ts'

/** Nobody vouches for an address that is older. */
const addressHolds = 30_000
/** No track begins closer to its end. */
const shortestPlay = 3000

interface Loading {
  /** For whom tracks play. */
  readonly player: TrackPlayer
  readonly cache: PlaybackDataRetrieverCache
  /**
   * Once this is aborted, address answers that still arrive change nothing.
   */
  readonly ending: AbortSignal
  onFeedback(feedback: PlayFeedback): void
  /** Called when an answer has come. */
  goOn(): void
}

/** Takes the next step towards playing what is wanted in a slot: finds out where its sound is, and sends it to the engine. */
export class SlotLoader {
  readonly #slots: EngineSlots
  readonly #news: PlaybackNews
  readonly #loading: Loading
  #lastSeek = 0
  /** When they were found out. */
  readonly #ages = new WeakMap<PlaybackSessionData, number>()

  constructor(slots: EngineSlots, news: PlaybackNews, loading: Loading) {
    this.#slots = slots
    this.#news = news
    this.#loading = loading
  }

  managePlayingSlot(): void {
    const { playing, engine } = this.#slots
    this.#restartAfterError(playing)
    if (playing.isStable || playing.isHeld) return
    // A slot with neither target nor current is stable and has returned already, so here the
    // engine still has something nobody wants.
    if (!playing.target) return engine.clearBothSlots()
    this.#handleSeek(playing)
    // A seek that is with the engine must be answered first. Its callback resets the state and
    // calls goOn.
    if (playing.seekState !== 'None') return
    if (this.#isHeardWhilePaused(playing)) this.#slots.clearCurrentOf(playing)
    if (playing.isRadio) this.#playRadio(playing)
    else this.#loadTrack(playing)
  }

  /** It may follow only what is really heard. */
  manageQueuedSlot(): void {
    const { playing, queued } = this.#slots
    this.#restartAfterError(queued)
    if (queued.isStable) return
    // Target and current are compared by identity, which holds once the engine has taken this very
    // target. A seek clears playingConfirmed, so nothing is queued until playing is confirmed
    // again.
    const isSettled =
      playing.target !== undefined &&
      playing.target === playing.current &&
      playing.currentLoadState === 'ready' &&
      playing.targetLoadState === 'SentToPBE' &&
      playing.playingConfirmed
    if (!queued.target || !isSettled) this.#slots.clearCurrentOf(queued)
    else if (!queued.targetRetryHeld) this.#loadTrack(queued)
  }

  #restartAfterError(slot: SlotData): void {
    const { current, currentFeedbackType } = slot
    if (!current || slot.currentLoadState !== 'error') return
    const ledNowhere =
      currentFeedbackType === 'StoppedOpenFailed' || currentFeedbackType === 'StoppedCorruptMedia'
    if (ledNowhere) this.#loading.cache.forget(current.track?.payload)
    // CachePlaybackFailed is kept, because it makes #loadTrack request an address; None would lead
    // to the same cache test again.
    if (slot.targetLoadState !== 'CachePlaybackFailed') slot.targetLoadState = 'None'
    slot.targetRequestId = noRequest
  }

  /** The engine still plays what was wanted before the pause, and can't be paused for what is wanted now. */
  #isHeardWhilePaused({ currentLoadState, targetLoadState }: SlotData): boolean {
    const { desiredPause, isPaused } = this.#slots
    return desiredPause && !isPaused && targetLoadState === 'None' && currentLoadState !== 'error'
  }

  /**
   * Only a track that is ready, sent and not to be paused is moved within the engine. Otherwise
   * the seek state is dropped and the target is played anew, beginning at targetSeekP.
   */
  #handleSeek(slot: SlotData): void {
    if (slot.seekState === 'None') return
    const { desiredPause, seekTiming } = this.#slots
    if (!desiredPause && slot.currentLoadState === 'ready' && slot.targetLoadState === 'SentToPBE') {
      if (slot.seekState === 'SeekReceived') this.#seek(slot)
      return
    }
    slot.seekState = 'None'
    seekTiming.drop()
    // The play request that is still to come begins at the new position anyway.
    if (desiredPause || slot.targetLoadState !== 'RequestingMediaUrl') slot.restartTarget()
  }

  #seek(slot: SlotData): void {
    const { engine, seekTiming } = this.#slots
    const { targetRequestId, targetSeekP } = slot
    // If a second seek starts before the first is answered, the first answer carries 1 while the
    // counter is at 2, so the slot keeps waiting for the second.
    const seek = ++this.#lastSeek
    slot.seekState = 'SeekRequested'
    pbmlog.fine(`seek ${targetSeekP} ${slot.currentPosition}`)
    slot.playingConfirmed = false
    seekTiming.open(targetRequestId)
    engine.seek(targetRequestId, targetSeekP, isDone => {
      pbmlog.fine('_handleSeekResponse')
      if (seek === this.#lastSeek) slot.seekState = 'None'
      if (!isDone) seekTiming.drop(targetRequestId)
      // Until now the engine couldn't be asked to go on.
      this.#loading.goOn()
    })
  }

  #playRadio(slot: SlotData): void {
    const { desiredPause, engine } = this.#slots
    const { onFeedback } = this.#loading
    const { radioStream } = slot.target ?? {}
    // A station brings its address with it, so it needs neither a cache test nor a request, and
    // once sent it is not sent again.
    if (desiredPause || !radioStream || slot.targetLoadState === 'SentToPBE') return
    const requestId = this.#slots.newRequestId()
    const parameters = new PlayParameters({ requestId, mediaUrl: radioStream.uri, isRadioStream: true })
    slot.targetRequestId = requestId
    slot.lastPlayParams = parameters
    slot.hasOldAddress = false
    slot.targetLoadState = 'SentToPBE'
    onFeedback(new PlayFeedback({ type: 'Loading', id: requestId }))
    engine.play('Play', parameters, onFeedback)
  }

  #loadTrack(slot: SlotData): void {
    if (this.#slots.desiredPause) return
    // A state that is ready after this is played in the same pass. RequestingMediaUrl is not, so
    // #play returns and the answer brings the next pass.
    if (slot.targetLoadState === 'None') this.#begin(slot)
    else if (slot.targetLoadState === 'CachePlaybackFailed') {
      this.#slots.clearCurrentOf(slot)
      this.#requestMediaUrl(slot)
    }
    // What the queue was told may have changed everything.
    if (!this.#slots.desiredPause) this.#play(slot)
  }

  #begin(slot: SlotData): void {
    this.#slots.clearCurrentOf(slot)
    const track = slot.target?.track
    if (!track) return
    // Only the playing slot reports an unavailable track. Its target state stays None, so #play
    // has nothing to send.
    if (this.#isPlaying(slot) && !track.isAvailableForPlayback) {
      slot.currentLoadState = 'error'
      this.#news.loadFailed(TransportError.notAvailableForStreaming)
    } else if (track.payload) slot.targetLoadState = 'ReadyToLoad'
    else if (track.isDownloadedSync) this.#requestMediaUrl(slot)
    else slot.targetLoadState = 'ReadyToTestCache'
  }

  #isPlaying(slot: SlotData): boolean {
    return slot === this.#slots.playing
  }

  // — Where the sound is —

  #requestMediaUrl(slot: SlotData): void {
    const track = slot.target?.track
    if (!track) return
    const { cache, ending } = this.#loading
    // Decided when the request starts: an address for the queued slot is fetched without leave to
    // take over, and its failure doesn't pause the music.
    const mayTakeOver = this.#isPlaying(slot)
    if (mayTakeOver) this.#news.startupProfiler.reportMetadataRequestStart()
    slot.targetLoadState = 'RequestingMediaUrl'
    const answered = (error?: TransportError) => {
      // The answer for a track that isn't wanted any more.
      if (ending.aborted || slot.target?.track !== track || slot.targetLoadState !== 'RequestingMediaUrl')
        return
      if (mayTakeOver) this.#handlePlayingMediaUrl(slot, error)
      else this.#handleQueuedMediaUrl(slot, error)
      this.#loading.goOn()
    }
    // Both handlers go to a single then, so an error thrown while handling a good answer is not
    // mistaken for a failed fetch.
    track.fetchMediaURL(cache, { mayTakeOver }).then(
      () => {
        // The age counts from the arrival of the answer and belongs to this payload object, so a
        // new payload starts afresh.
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
      this.#slots.changePause(true)
      this.#news.loadFailed(error)
    }
    pbmlog.fine(
      () => `handleMediaUrl response pslot ${slot} -> ${error}; info: ${JSON.stringify(track?.info)}`,
    )
    // The queue may have gone on to another track.
    if (slot.target !== target) return
    // Without a payload the next pass that isn't paused requests the address again and skips the
    // cache test.
    slot.targetLoadState = track?.payload ? 'ReadyToLoad' : 'CachePlaybackFailed'
    this.#news.startupProfiler.reportMetadataRequestEnd(track?.info)
  }

  #handleQueuedMediaUrl(slot: SlotData, error: TransportError | undefined): void {
    const track = slot.target?.track
    pbmlog.fine(
      () => `handleMediaUrl response qslot ${slot} -> ${error}; info: ${JSON.stringify(track?.info)}`,
    )
    // A new id makes each failed answer count, as noteTargetFailure ignores an id it has just
    // seen. The first failure holds the slot for 1000 ms, the second for 2000 ms, and the third
    // until the count is reset.
    if (error) slot.noteTargetFailure(this.#slots.newRequestId())
    slot.targetLoadState = track?.payload ? 'ReadyToLoad' : 'None'
  }

  // — To the engine —

  #play(slot: SlotData): void {
    const { target, targetLoadState, targetSeekP, targetDuration } = slot
    const isCacheTest = targetLoadState === 'ReadyToTestCache'
    if (!target?.track || (!isCacheTest && targetLoadState !== 'ReadyToLoad')) return
    const { player, onFeedback } = this.#loading
    const { startupProfiler } = this.#news
    const isPlaying = this.#isPlaying(slot)
    pbmlog.fine(() => `----- about to play ${slot.slotName}slot\n${this.#slots}`)
    const requestId = this.#slots.newRequestId()
    const parameters = new PlayParameters({ requestId, seekMs: targetSeekP })
    if (isCacheTest) parameters.mediaUrl = 'cache'
    if (isPlaying && isCacheTest) startupProfiler.reportTestCacheStart()
    // With a duration of 200000 a seek to 199000 becomes 197000. A track of 2000 would give a
    // negative limit, so it begins at 0. An unknown duration is -1 and leaves the seek as it is.
    if (isPlaying && targetDuration >= 0)
      parameters.seekMs = Math.max(0, Math.min(targetSeekP, targetDuration - shortestPlay))
    slot.targetRequestId = requestId
    slot.lastPlayParams = parameters
    slot.hasOldAddress = !isCacheTest && this.#isOld(target.track.payload)
    slot.targetLoadState = isCacheTest ? 'TestingCachePlayback' : 'SentToPBE'
    target.track.play(player, isPlaying ? 'Play' : 'Queue', parameters, onFeedback)
  }

  #isOld(data: PlaybackSessionData | undefined): boolean {
    const since = data && this.#ages.get(data)
    // Exactly 30 seconds is not yet old, and neither is a payload whose arrival was not noted
    // here.
    return since !== undefined && clock.elapsed() - since > addressHolds
  }
}
