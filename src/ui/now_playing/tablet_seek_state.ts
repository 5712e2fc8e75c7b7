import { ChangeNotifier } from '#common/change_notifier.ts'
import type { TransportTrack } from '#src/transport/tracks/transport_track.ts'
import type { Transport } from '#src/transport/transport.ts'
import { playedFraction } from './now_playing_bar_rules.ts'

/** A line that shows how far the playing track has come, and is dragged to go elsewhere in it. */
export class TabletSeekState extends ChangeNotifier {
  readonly #transport: Transport
  /** Where the finger is, and after that where it was until the player is there too. */
  #heldFraction: number | undefined
  /** What played when the drag began; none while nobody drags. */
  #dragged: { readonly track: TransportTrack | undefined } | undefined
  /** What the fingers on it do means nothing any more, since another track plays by now. */
  #isBlocked = false
  readonly #pointers = new Set<number>()

  constructor(transport: Transport) {
    super()
    this.#transport = transport
  }

  get isSeekable(): boolean {
    const { playQueue, mode, currentTrackDuration } = this.#transport
    return mode === 'Track' && playQueue.currentlyPlaying !== undefined && currentTrackDuration >= 1
  }

  get fraction(): number {
    return (this.isSeekable ? this.#heldFraction : undefined) ?? playedFraction(this.#transport)
  }

  /** The player says where it is. */
  follow(track: TransportTrack): void {
    if (this.#dragged && this.#dragged.track !== track) {
      this.#isBlocked = true
      this.#drop()
    }
    if (!this.#dragged) this.#heldFraction = undefined
    this.notifyListeners()
  }

  touch(pointer: number): void {
    if (this.#pointers.size === 0) this.#isBlocked = false
    this.#pointers.add(pointer)
  }

  leave(pointer: number): void {
    this.#pointers.delete(pointer)
  }

  interrupt(pointer: number): void {
    this.leave(pointer)
    this.#isBlocked = true
  }

  dragTo(fraction: number): void {
    if (this.#isBlocked || !this.isSeekable) return
    this.#dragged ??= { track: this.#transport.playQueue.currentlyPlaying }
    this.#heldFraction = Math.min(1, Math.max(0, fraction))
    this.notifyListeners()
  }

  endDrag(): void {
    if (this.#isBlocked) return this.cancelDrag()
    const { playQueue, currentTrackDuration } = this.#transport
    const isSameTrack = this.#dragged?.track === playQueue.currentlyPlaying
    const held = this.#heldFraction
    if (this.#dragged && isSameTrack && held !== undefined && currentTrackDuration > 0)
      this.#transport.seek(Math.round(held * currentTrackDuration))
    this.#dragged = undefined
    this.notifyListeners()
  }

  cancelDrag(): void {
    this.#drop()
    this.notifyListeners()
  }

  #drop(): void {
    this.#dragged = undefined
    this.#heldFraction = undefined
  }
}
