import { ChangeNotifier, ValueNotifier } from '#common/change_notifier.ts'
import { DurationDisplayFormatter } from '#src/library/display/duration_display_formatter.ts'
import type { TransportTrack } from '#src/transport/tracks/transport_track.ts'
import type { Transport } from '#src/transport/transport.ts'

const textOf = (milliseconds: number) => new DurationDisplayFormatter(milliseconds).numericDurationString()

/** Where the playing track is, for a slider: the player says it, unless a finger is on its way to another place. */
export class SeekPosition extends ChangeNotifier {
  /** From 0 to 1. */
  readonly fraction = new ValueNotifier(0)
  readonly elapsed = new ValueNotifier(textOf(0))
  readonly #transport: Transport
  #total = textOf(0)
  /** What played when the finger came; none while there is none. */
  #sought: { readonly track: TransportTrack | undefined } | undefined

  constructor(transport: Transport) {
    super()
    this.#transport = transport
    this.follow()
    // Also while it waits there for more to come.
    this.#showPlace()
  }

  /** Of the whole track; listeners hear of its changes. */
  get total(): string {
    return this.#total
  }

  /** The player has something new to tell. */
  readonly follow = (): void => {
    const total = textOf(this.#transport.currentTrackDuration)
    if (total !== this.#total) {
      this.#total = total
      this.notifyListeners()
    }
    if (this.#sought || this.#transport.playQueue.state === 'loading') return
    this.#showPlace()
  }

  /** Another track begins. */
  readonly restart = (): void => {
    if (!this.#sought) this.#show(0, 0)
  }

  #showPlace(): void {
    const { currentTrackDuration: duration, currentTrackPosition: position } = this.#transport
    this.#show(duration > 0 ? Math.min(1, Math.max(0, position / duration)) : 0, position)
  }

  #show(fraction: number, milliseconds: number): void {
    this.fraction.value = fraction
    this.elapsed.value = textOf(milliseconds)
  }

  startSeeking(): void {
    this.#sought = { track: this.#transport.playQueue.currentlyPlaying }
  }

  /** Gives where the thumb may go. */
  move(fraction: number): number {
    if (!this.#transport.playQueue.currentlyPlaying) return this.fraction.value
    this.elapsed.value = textOf(this.millisecondsAt(fraction))
    return fraction
  }

  /** A place in a track that is over by now means nothing in the next one. */
  endSeeking(fraction: number): void {
    const isOver = this.#sought && this.#sought.track !== this.#transport.playQueue.currentlyPlaying
    this.#sought = undefined
    if (isOver) {
      this.restart()
      return this.follow()
    }
    const milliseconds = this.millisecondsAt(fraction)
    this.#show(fraction, milliseconds)
    this.#transport.seek(Math.trunc(milliseconds))
  }

  millisecondsAt(fraction: number): number {
    return this.#transport.currentTrackDuration * fraction
  }
}
