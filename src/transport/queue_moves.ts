import type { PauseMode } from '#src/engine/engine_types.ts'
import { pq2log } from '#src/engine/transport_loggers.ts'
import type { VOSKConfig } from '#src/engine/vosk_config.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import type { Track } from '#src/library/objects/track.ts'
import { PlayQueueBase } from './play_queue_base.ts'
import type { LoopMode } from './play_queue_state.ts'
import type { PlaybackStartTrigger } from './playback_services.ts'
import type { TransportItem } from './transport_item.ts'

/** `previous` goes back only while less than this has played, in milliseconds. */
const restartsAfter = 5000
/** A seek closer to the end, in milliseconds, means the next track. */
const seekMargin = 3000

/** Listens to one track at a time for whether it can be played. */
class AvailabilityWatch {
  readonly #onChange: () => void
  #track: Track | undefined

  constructor(onChange: () => void) {
    this.#onChange = onChange
  }

  follow(track: Track | undefined): void {
    if (track === this.#track) return
    this.#track?.removeListener(this.#onChange)
    this.#track = track
    track?.addListener(this.#onChange)
  }
}

/** How the play queue goes from track to track, and in which order. */
export abstract class QueueMoves extends PlayQueueBase {
  readonly #playingWatch = new AvailabilityWatch(() => this.onTrackChange(true))
  readonly #queuedWatch = new AvailabilityWatch(() => this.onTrackChange(false))

  override destroy(): void {
    super.destroy()
    this.#playingWatch.follow(undefined)
    this.#queuedWatch.follow(undefined)
  }

  // — Next —

  next(): void {
    this.run('next', '', () => {
      if (this.isPlayingRadioStream) return pq2log.severe('next called when isPlayingRadioStream=true')
      if (!this.nextAllowed) return
      this.playNext()
      this.notifyChangeAndSeek()
      this.updateTransportStatus()
    })
  }

  get nextAllowed(): boolean {
    const { current, upcomingLength } = this.queue
    if (!current) return false
    if (this.loopMode === 'loopOne') return !current.cursorInLastTrack || upcomingLength > 0
    if (this.loopMode === 'loop' && upcomingLength === 0 && current.tracks.length === 1) return false
    return this.nextTrack !== undefined || this.transport.tarnRadio.autoRadio
  }

  protected playNext(options?: { repeats: boolean }): void {
    const { queue, playbackManager } = this
    const { currentlyPlaying, currentSignalPath } = this
    this.advance(options)
    this.goOnWithRadio()
    if (queue.current) this.setStateWhileLoading()
    if (!this.loadCurrentTrack()) {
      playbackManager.clearTracks()
      this.setState('stopped')
    }
    this.notifyNext('user', currentlyPlaying, currentSignalPath)
  }

  /** When the queue has run out, what the radio offers is the next entry. */
  protected goOnWithRadio(): void {
    if (this.queue.current || !this.radioNext) return
    this.queue.addFirstUpcoming([this.radioNext])
    this.radioNext = undefined
    this.queue.shiftOneToHistory()
  }

  /**
   * To the next track that can be played; without one there is no current entry in the end. With `repeats`, an entry
   * that has ended comes again at the end of the queue.
   */
  protected advance({ repeats = this.loopMode === 'loop' } = {}): void {
    const { queue } = this
    const repeated: TransportItem[] = []
    // Repeated entries never run out, but after all have had their turn the first of them come again.
    let entriesLeft = queue.upcomingLength + 1
    do {
      const { current } = queue
      if (current && !current.cursorInLastTrack) {
        current.currentTrackIndex++
        queue.dirty = true
        continue
      }
      if (current && entriesLeft-- === 0) return queue.removeAll(new Set(repeated))
      if (current && repeats) {
        repeated.push(current.clone())
        queue.addLastUpcoming(repeated.slice(-1))
      }
      queue.shiftOneToHistory()
      if (queue.current) queue.current.currentTrackIndex = 0
    } while (queue.current && !queue.current.currentTrack?.isAvailableForPlayback)
  }

  /** Gives it to the playback manager, which plays it unless paused. False when there is none. */
  protected loadCurrentTrack(): boolean {
    const track = this.queue.current?.currentTrack
    this.invalidateNextTrackCache()
    if (track) this.playbackManager.setTrack(track, { nextTrack: this.nextTrack })
    return track !== undefined
  }

  // — Previous —

  previous(): void {
    this.run('previous', `currentSeekPosition:${this.currentTrackPosition}`, () => {
      if (this.isPlayingRadioStream) return pq2log.severe('previous called when isPlayingRadioStream=true')
      if (!this.#restartsOnPrevious && this.#goBack()) this.noteListenerCommand('previous')
      else if (this.currentlyPlaying) this.playbackManager.seek(0)
      if (this.queue.current) this.setStateWhileLoading()
      this.notifyChangeAndSeek()
      this.updateTransportStatus()
    })
  }

  get prevAllowed(): boolean {
    const { current, historyLength } = this.queue
    return historyLength > 0 || (current !== undefined && current.currentTrackIndex > 0)
  }

  get #restartsOnPrevious(): boolean {
    const { currentlyPlaying } = this
    if (!currentlyPlaying) return false
    const isAtStart = this.queue.historyLength === 0 && currentlyPlaying.index === 0
    return isAtStart || this.currentTrackPosition >= restartsAfter
  }

  /** To the track before that can be played. False when there is none, and the queue is where it was. */
  #goBack(): boolean {
    const { queue } = this
    const { historyLength, current } = queue
    const trackIndex = current?.currentTrackIndex
    if (!current && queue.upcomingLength > 0) return false
    do {
      if (queue.current && queue.current.currentTrackIndex > 0) {
        queue.current.currentTrackIndex--
        queue.dirty = true
      } else if (queue.historyLength > 0) queue.goTo(queue.historyLength - 1)
      else {
        queue.goTo(historyLength)
        if (current && trackIndex !== undefined) current.currentTrackIndex = trackIndex
        return false
      }
    } while (!queue.current?.currentTrack?.isAvailableForPlayback)
    return this.loadCurrentTrack()
  }

  // — Order —

  get loopMode(): LoopMode {
    return this.currentLoopMode
  }

  set loopMode(mode: LoopMode) {
    this.run('setLoopMode', `LoopMode.${mode}`, () => {
      if (mode === this.currentLoopMode) return
      this.currentLoopMode = mode
      this.#orderChanged()
    })
  }

  setShuffleMode(isOn: boolean): void {
    this.run('setShuffleMode', `(${isOn}) prev:${this.shuffleModeActive}`, () => {
      this.queue.shuffleActive = isOn
      this.#orderChanged()
    })
  }

  /** What is to come plays on in its present order, while later moves change only the shuffled one. */
  setShuffleKeepingOrder(): void {
    this.run('setShuffleKeepingOrder', `prev:${this.shuffleModeActive}`, () => {
      this.queue.shuffleKeepingOrder()
      this.#orderChanged()
    })
  }

  #orderChanged(): void {
    this.requeue()
    this.notifyChange()
    this.updateTransportStatus()
  }

  // — Within the track —

  seek(ms: number): void {
    this.run('seek', '', () => {
      const duration = this.currentTrackDuration
      if (this.isPlayingRadioStream) pq2log.severe('seek called when isPlayingRadioStream=true')
      else if (duration > 0 && duration - ms < seekMargin) this.next()
      else {
        this.playbackManager.seek(ms)
        this.updateTransportStatus()
      }
    })
  }

  /** False when there is nothing to play. */
  setPause(
    mode: PauseMode,
    { reason, trigger = 'initial' }: { reason?: string | undefined; trigger?: PlaybackStartTrigger } = {},
  ): boolean {
    return this.run('setPause', `PauseMode.${mode} reason:${reason ?? null}`, () => {
      const canPlay =
        this.isPlayingRadioStream || this.queue.current?.currentTrack?.isAvailableForPlayback === true
      if (mode === 'Unpause' && !canPlay) return false
      const pause = mode === 'TogglePause' ? !this.playbackManager.desiredPause : mode === 'Pause'
      bus.emit(new Event('playback.user_paused', pause))
      this.pausedDueToInterruption = false
      this.playbackManager.setPause(pause, { trigger })
      this.notifyChangeAndSeek()
      this.updateTransportStatus()
      return true
    })
  }

  /** Where the sound goes changes; what plays goes on there. */
  async reconfigureVOSK(config: VOSKConfig, avoidResumingPlayback: boolean): Promise<void> {
    const { currentlyPlaying: track, currentTrackPosition: seekP, currentTrackDuration: duration } = this
    const resumes = this.state === 'loading' || (track !== undefined && this.state === 'playing')
    pq2log.info(`reconfigureVOSK track: ${track} seekp: ${seekP} duration: ${duration} resume:${resumes}`)
    const { playbackManager } = this
    playbackManager.setPause(true)
    playbackManager.prepareForVOSKReconfiguration()
    await this.playbackEngine.reconfigureVOSK(config)
    if (this.destroying) return
    // Somebody may have chosen another one meanwhile.
    if (track && track === this.currentlyPlaying)
      playbackManager.setTrack(track, { seekP, duration, nextTrack: this.nextTrack })
    if (resumes && !avoidResumingPlayback) playbackManager.setPause(false)
  }

  // — What can be played —

  /** False when the queue has moved on, since the playing track can't be played any more. */
  onTrackChange(playingChanged: boolean): boolean {
    this.invalidateNextTrackCache()
    return this.updateTracksDueToAvailability({ currentChanged: playingChanged })
  }

  protected updateTracksDueToAvailability({ currentChanged = false } = {}): boolean {
    if (this.destroying) return true
    const { currentlyPlaying: playing, currentlyQueued: queued, playbackManager } = this
    this.#queuedWatch.follow(queued?.track)
    if (!playbackManager.desiredPause) this.#playingWatch.follow(playing?.track)
    const { nextTrack } = this
    if (nextTrack !== queued) {
      pq2log.fine(`Set new queued due to changes in availability: prevq:${queued} newq:${nextTrack}`)
      playbackManager.setQueued(nextTrack)
    }
    const isStuck = playing && !playing.isAvailableForPlayback && this.state !== 'playing'
    if (!currentChanged || !isStuck || playbackManager.desiredPause) return true
    pq2log.fine('_updateTracksDueToAvailability result in next()')
    this.next()
    return false
  }
}
