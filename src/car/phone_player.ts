import { merge, Observable } from 'rxjs'
import type { Core } from '#src/core/core.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { LoopMode } from '#src/transport/queue/play_queue_state.ts'
import type { TransportItem } from '#src/transport/tracks/transport_item.ts'
import type { TransportTrack } from '#src/transport/tracks/transport_track.ts'

export type PlayerCore = Pick<Core, 'favoriteManager' | 'libraryManager' | 'transport'>

/**
 * What has changed: what plays or follows, how far it has come (a station: what it says it plays), or what the user thinks of
 * it and of radios.
 */
export type PlayerNews = 'queue' | 'progress' | 'marks'

const loopModes = { off: 'off', one: 'loopOne', all: 'loop' } as const satisfies Record<string, LoopMode>
export type RepeatMode = keyof typeof loopModes
const repeatModes: Readonly<Record<LoopMode, RepeatMode>> = { off: 'off', loopOne: 'one', loop: 'all' }

/** What plays on the phone, as a car shows and commands it. */
export class PhonePlayer {
  readonly #core: PlayerCore

  constructor(core: PlayerCore) {
    this.#core = core
  }

  get news(): Observable<PlayerNews> {
    const { transport, favoriteManager, libraryManager } = this.#core
    return new Observable(listener => {
      let watched: Track | undefined
      const onMarks = () => listener.next('marks')
      const watch = (track: Track | undefined) => {
        if (track === watched) return
        watched?.removeListener(onMarks)
        track?.addListener(onMarks)
        watched = track
      }
      const onChange = () => {
        watch(this.track)
        listener.next('queue')
      }
      const onProgress = () => listener.next('progress')
      transport.subscribeOnChange(onChange)
      transport.subscribeOnMetadata(onProgress)
      transport.subscribeOnSeekChange(onProgress)
      transport.tarnRadio.addListener(onMarks)
      watch(this.track)
      const marks = merge(favoriteManager.changes, libraryManager.changes).subscribe(onMarks)
      return () => {
        marks.unsubscribe()
        watch(undefined)
        transport.tarnRadio.removeListener(onMarks)
        transport.unsubscribeOnSeekChange(onProgress)
        transport.unsubscribeOnMetadata(onProgress)
        transport.unsubscribeOnChange(onChange)
      }
    })
  }

  /** The one that plays; none for a station. */
  get track(): Track | undefined {
    return this.#core.transport.playQueue.currentlyPlaying?.track
  }

  /** Only what is in the library can be a favourite. */
  get favorite(): 'unavailable' | 'notFavorite' | 'favorite' {
    const { track } = this
    if (!track?.isInLibrary) return 'unavailable'
    return track.isFavorite ? 'favorite' : 'notFavorite'
  }

  setFavorite(isFavorite: boolean): void {
    const { track } = this
    if (!track?.isInLibrary || track.isFavorite === isFavorite) return
    if (isFavorite) track.markAsFavorite()
    else track.unMarkAsFavorite()
  }

  get repeat(): RepeatMode {
    return repeatModes[this.#core.transport.loopMode]
  }

  set repeat(mode: RepeatMode) {
    this.#core.transport.loopMode = loopModes[mode]
  }

  /** The current entry of the queue and those that follow, each with the track that plays when its turn comes. */
  *upcoming(): Generator<{ readonly item: TransportItem; readonly track: TransportTrack }> {
    const { transport } = this.#core
    const { queue } = transport.playQueue
    for (let index = queue.currentIndex; index < queue.length; index++) {
      const item = transport.getItem(index)
      if (item?.currentTrack) yield { item, track: item.currentTrack }
    }
  }

  /** False when the queue has no such entry any more. */
  playQueueItem(itemId: string): boolean {
    const item = this.#core.transport.findTransportItemById(itemId)
    if (item) this.#core.transport.playFromHere(item)
    return item !== undefined
  }
}
