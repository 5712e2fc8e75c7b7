import { pq2log } from '#src/engine/transport_loggers.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { PlaybackControl, SetTrackOptions } from '../playback_services.ts'
import type { TransportTrack } from '../tracks/transport_track.ts'
import type { PlayOrder } from './play_order.ts'
import type { PlayQueueState } from './play_queue_state.ts'

/** Listens to one track at a time for whether it can be played. Tracks tell of much else: that they are favourites, for one. */
class AvailabilityWatch {
  readonly #onChange: () => void
  #track: Track | undefined
  #isAvailable: boolean | undefined

  constructor(onChange: () => void) {
    this.#onChange = onChange
  }

  follow(track: Track | undefined): void {
    if (track === this.#track) return
    this.#track?.removeListener(this.#onNews)
    this.#track = track
    this.#isAvailable = track?.isAvailableForPlayback
    track?.addListener(this.#onNews)
  }

  readonly #onNews = () => {
    const before = this.#isAvailable
    this.#isAvailable = this.#track?.isAvailableForPlayback
    // In a tunnel, tracks hear one after the other that they can't be had: those that follow this one don't know it yet.
    if (this.#isAvailable !== before) queueMicrotask(this.#onChange)
  }
}

/** Has the playback manager play what the order says, and tells the rest of the application whether it does. */
export class QueuePlayer {
  readonly order: PlayOrder
  readonly manager: PlaybackControl
  readonly #playingWatch: AvailabilityWatch
  readonly #queuedWatch: AvailabilityWatch
  #pausedDueToInterruption = false

  /** `onTrackChange` hears when the playing track, or else the prepared one, can or can't be played any more. */
  constructor(order: PlayOrder, manager: PlaybackControl, onTrackChange: (isPlaying: boolean) => void) {
    this.order = order
    this.manager = manager
    this.#playingWatch = new AvailabilityWatch(() => onTrackChange(true))
    this.#queuedWatch = new AvailabilityWatch(() => onTrackChange(false))
  }

  destroy(): void {
    this.manager.destroy()
    this.#playingWatch.follow(undefined)
    this.#queuedWatch.follow(undefined)
  }

  get isPlayingRadioStream(): boolean {
    return this.manager.current?.radioStream !== undefined
  }

  // — Its state —

  /** What was asked for last, and how far the manager has come with it. */
  get state(): PlayQueueState {
    const { current, currentLoadState, desiredPause } = this.manager
    if (!current && !this.order.queue.current) return 'stopped'
    if (desiredPause) return 'paused'
    return currentLoadState === 'ready' ? 'playing' : 'loading'
  }

  /** Also when it is the same. */
  tellState(): void {
    bus.emit(new Event('playback.playqueue.state', this.state))
  }

  get pausedDueToInterruption(): boolean {
    return this.#pausedDueToInterruption
  }

  set pausedDueToInterruption(isPaused: boolean) {
    this.#pausedDueToInterruption = isPaused
    pq2log.info(`pausedDueToInterruption set to ${isPaused}`)
  }

  // — What it plays —

  /** Gives the current track to the playback manager, which plays it unless paused. False when there is none. */
  load(options: Omit<SetTrackOptions, 'nextTrack'> = {}): boolean {
    const { track } = this.order
    this.order.forgetNext()
    if (track) this.manager.setTrack(track, { ...options, nextTrack: this.order.next })
    return track !== undefined
  }

  /** After a move: what the queue is at now or, when it has run out, what the radio offers. */
  goOn(): void {
    this.order.goOnWithRadio()
    if (!this.load()) this.stop()
  }

  stop(options?: { forceStop: boolean }): void {
    this.manager.clearTracks(options)
    this.tellState()
  }

  /** What follows now. Stations are followed by nothing. */
  get next(): TransportTrack | undefined {
    return this.isPlayingRadioStream ? undefined : this.order.next
  }

  /**
   * The manager has ready what follows, and nobody misses when that can't be played any more. What was ready when a tunnel
   * began is still heard in it.
   */
  prepareNext({ isOffline }: { readonly isOffline: boolean }): void {
    this.order.forgetNext()
    const { manager } = this
    const { queued, ready } = manager
    const next = isOffline && this.order.isNextInOrder(ready) ? ready : this.next
    if (next !== queued?.track) {
      pq2log.fine(`Set new queued: prevq:${queued?.track} newq:${next}`)
      manager.setQueued(next)
    }
    this.#queuedWatch.follow(next?.track)
    if (!manager.desiredPause) this.#playingWatch.follow(manager.current?.track?.track)
  }
}
