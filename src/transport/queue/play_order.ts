import { pq2log } from '#src/engine/transport_loggers.ts'
import type { TransportItem } from '../tracks/transport_item.ts'
import type { TransportTrack } from '../tracks/transport_track.ts'
import type { LoopMode } from './play_queue_state.ts'
import { TarnQueue } from './tarn_queue.ts'

/** Where the play queue is, and what follows. Nothing here makes a sound. */
export class PlayOrder {
  readonly queue = new TarnQueue()
  loopMode: LoopMode = 'off'
  /** What the radio offers to play when the queue has run out. It is no entry of the queue until then. */
  radioNext: TransportItem | undefined
  #found: { readonly track: TransportTrack | undefined } | undefined

  get track(): TransportTrack | undefined {
    return this.queue.current?.currentTrack
  }

  get canPlay(): boolean {
    return this.track?.isAvailableForPlayback === true
  }

  // — What follows —

  get next(): TransportTrack | undefined {
    return this.#nextInQueue ?? this.radioNext?.currentTrack
  }

  /** The queue ends with the current track; the radio may go on. */
  get isLastTrack(): boolean {
    return this.loopMode === 'off' && !this.#nextInQueue
  }

  /** The current track comes again for ever, and nothing else. */
  get isLoopOfOne(): boolean {
    const { current, upcomingLength } = this.queue
    if (!current || upcomingLength > 0) return false
    return this.loopMode === 'loopOne'
      ? current.cursorInLastTrack
      : this.loopMode === 'loop' && current.tracks.length === 1
  }

  get #nextInQueue(): TransportTrack | undefined {
    return this.loopMode === 'loopOne' ? this.track : this.#nextOther
  }

  /** The queue goes on after the current track, though perhaps with nothing that can be played now. */
  get hasMore(): boolean {
    return this.#nextInOrder !== undefined
  }

  /** Whether this follows the current track, though perhaps it can't be had now. */
  isNextInOrder(track: TransportTrack | undefined): boolean {
    return track !== undefined && track === (this.loopMode === 'loopOne' ? this.track : this.#nextInOrder)
  }

  /** Something else in the queue can be played now. */
  get canGoOn(): boolean {
    return this.#nextOther !== undefined
  }

  /** What follows is remembered until something happens, since finding it may take a walk through all of the queue. */
  forgetNext(): void {
    this.#found = undefined
  }

  get #nextOther(): TransportTrack | undefined {
    this.#found ??= { track: this.#findNext() }
    return this.#found.track
  }

  #findNext(): TransportTrack | undefined {
    const next = this.#nextInOrder
    if (!next || next.isAvailableForPlayback) return next
    const { nextAvailable } = this
    // A loop ends where nothing else of it can be played.
    return nextAvailable === this.track ? undefined : nextAvailable
  }

  get #nextInOrder(): TransportTrack | undefined {
    const { track, loopMode } = this
    const { current, upcomingFirst } = this.queue
    if (loopMode !== 'loop') return track?.nextSibling ?? upcomingFirst?.tracks[0]
    // An entry of several tracks repeats by itself.
    if (current && current.tracks.length > 1) return track?.nextSibling ?? current.tracks[0]
    return current && (upcomingFirst ?? current).tracks[0]
  }

  /** The nearest track that can be played now: in a loop perhaps the current one. */
  get nextAvailable(): TransportTrack | undefined {
    return this.#nextAvailableInOrder ?? this.#firstOfLoop
  }

  get #nextAvailableInOrder(): TransportTrack | undefined {
    const { currentIndex, current } = this.queue
    return this.#firstAvailable(currentIndex, (current?.currentTrackIndex ?? 0) + 1)
  }

  /** With which the queue begins again, if it repeats. */
  get #firstOfLoop(): TransportTrack | undefined {
    return this.loopMode === 'loop' ? this.#firstAvailable(0, 0) : undefined
  }

  #firstAvailable(index: number, trackIndex: number): TransportTrack | undefined {
    const { queue } = this
    for (let first = trackIndex; index < queue.length; index++, first = 0) {
      const found = queue
        .at(index)
        ?.tracks.find((track, place) => place >= first && track.isAvailableForPlayback)
      if (found) return found
    }
    return undefined
  }

  // — Moving —

  /**
   * To the next track that can be played; without one there is no current entry in the end. With `repeats`, an entry
   * that has ended comes again at the end of the queue.
   */
  advance({ repeats = this.loopMode === 'loop' } = {}): void {
    const { queue } = this
    this.forgetNext()
    if (repeats && queue.upcomingLength > 0 && !this.#nextAvailableInOrder) {
      const first = this.#firstOfLoop
      if (first) return this.#goTo(first)
    }
    const repeated: TransportItem[] = []
    // Repeated entries never run out, but after all have had their turn the first of them come again.
    let entriesLeft = queue.upcomingLength + 1
    do {
      const { current } = queue
      if (current && !current.cursorInLastTrack) {
        this.#setTrackIndex(current, current.currentTrackIndex + 1)
        continue
      }
      if (current && entriesLeft-- === 0) return queue.removeAll(new Set(repeated))
      if (current && repeats) {
        repeated.push(current.clone())
        queue.addLastUpcoming(repeated.slice(-1))
      }
      queue.shiftOneToHistory()
      if (queue.current) queue.current.currentTrackIndex = 0
    } while (queue.current && !this.canPlay)
  }

  /** To the next track, also when it can't be played now. */
  step(): void {
    const { track, queue } = this
    this.forgetNext()
    if (track?.nextSibling) this.#setTrackIndex(track.item, track.index + 1)
    else queue.shiftOneToHistory()
  }

  /** When the queue has run out, what the radio offers is the next entry. */
  goOnWithRadio(): void {
    if (this.queue.current || !this.radioNext) return
    this.#takeRadioNext(this.radioNext)
    this.queue.shiftOneToHistory()
  }

  #takeRadioNext(item: TransportItem): void {
    this.radioNext = undefined
    this.queue.addFirstUpcoming([item])
  }

  /** To the track before that can be played. False when there is none, and the queue is where it was. */
  goBack(): boolean {
    const { queue } = this
    const { historyLength, current } = queue
    const trackIndex = current?.currentTrackIndex ?? 0
    if (!current && queue.upcomingLength > 0) return false
    this.forgetNext()
    do {
      if (queue.current && queue.current.currentTrackIndex > 0)
        this.#setTrackIndex(queue.current, queue.current.currentTrackIndex - 1)
      else if (queue.historyLength > 0) queue.goTo(queue.historyLength - 1)
      else {
        queue.goTo(historyLength)
        if (current) current.currentTrackIndex = trackIndex
        else queue.shiftOneToHistory()
        return false
      }
    } while (!this.canPlay)
    return true
  }

  /** The engine has gone on to this track by itself. True when that is another entry. */
  follow(track: TransportTrack): boolean {
    const { queue, loopMode } = this
    const { item } = track
    const { current } = queue
    this.forgetNext()
    if (item === current) {
      this.#setTrackIndex(item, track.index)
      return false
    }
    if (loopMode !== 'off' && !current) {
      pq2log.severe(`_onStatusChangeCallback error LoopMode.${loopMode} ct:${track} _queue.current=null`)
      return false
    }
    if (loopMode === 'loopOne') return false
    if (item === this.radioNext) this.#takeRadioNext(item)
    else if (loopMode === 'loop' && item.queuePosition === 'Upcoming') this.#repeatUntil(item)
    if (queue.findIndex(item) === undefined) {
      pq2log.severe('_onStatusChangeCallback could not reconcile queue status')
      queue.goTo(queue.length - 1)
    } else this.#goTo(track)
    return queue.current !== current
  }

  /** Also those that are passed over now come again. */
  #repeatUntil(item: TransportItem): void {
    const { queue } = this
    const passed: TransportItem[] = []
    for (let index = queue.currentIndex; queue.at(index) !== item; index++)
      passed.push(queue.at(index)!.clone())
    queue.addLastUpcoming(passed)
  }

  #goTo({ item, index }: TransportTrack): void {
    const place = this.queue.findIndex(item)
    if (place === undefined) return
    this.queue.goTo(place)
    this.#setTrackIndex(item, index)
  }

  #setTrackIndex(item: TransportItem, index: number): void {
    if (item.currentTrackIndex === index) return
    item.currentTrackIndex = index
    this.queue.dirty = true
  }
}
