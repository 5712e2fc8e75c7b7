import { clock } from '#common/clock.ts'
import type { TransportItem } from '#src/transport/tracks/transport_item.ts'
import type { Transport } from '#src/transport/transport.ts'
import { isPlaying } from './car_start_hold.ts'

/** Milliseconds between the car's coming and the music, whichever is first. */
const longestGap = 10_000

/** Knows whether what plays was started by a car that has connected, and by nobody else. */
export class ContinueListeningCarResume {
  readonly #transport: Transport
  #connectedAt: number | undefined
  /** What was current while the queue was last silent. */
  #pausedItem: TransportItem | undefined
  #deviceResumesAtPause = 0
  /** Of the item that was paused. */
  #startedAt: number | undefined
  #startedByDevice = false
  /** As they were when the car started the music; anything that is done about it afterwards makes it the listener's. */
  #counts: { readonly commands: number; readonly pauses: number } | undefined

  constructor(transport: Transport, isInCar: boolean) {
    this.#transport = transport
    if (isInCar) this.#connectedAt = clock.now()
    this.notePlayback()
  }

  get playsCarResume(): boolean {
    const { listenerCommands, keptPauses } = this.#transport
    return (
      this.#counts !== undefined &&
      isPlaying(this.#transport) &&
      this.#counts.commands === listenerCommands &&
      this.#counts.pauses === keptPauses
    )
  }

  /** To be called whenever the queue's state has changed. */
  notePlayback(): void {
    const item = this.#transport.playQueue.queue.current
    if (!isPlaying(this.#transport)) {
      // The stored queue has only now come: until then the car couldn't start anything.
      if (!this.#pausedItem && item && this.#connectedAt !== undefined) this.#connectedAt = clock.now()
      this.#pausedItem = item
      this.#deviceResumesAtPause = this.#transport.audioDeviceResumes
      this.#startedAt = undefined
    } else if (this.#startedAt === undefined && item && item === this.#pausedItem) {
      this.#startedAt = clock.now()
      this.#startedByDevice = this.#transport.audioDeviceResumes !== this.#deviceResumesAtPause
      this.#holdIfCarStarted()
    }
  }

  carConnectionChanged(isConnected: boolean): void {
    if (isConnected) {
      this.#connectedAt = clock.now()
      this.#holdIfCarStarted()
      return
    }
    this.#connectedAt = undefined
    this.#counts = undefined
    if (!isPlaying(this.#transport)) return
    this.#startedAt = undefined
    this.#pausedItem = undefined
  }

  #holdIfCarStarted(): void {
    if (this.#connectedAt === undefined || this.#startedAt === undefined || this.#startedByDevice) return
    if (Math.abs(this.#startedAt - this.#connectedAt) > longestGap) return
    const { listenerCommands: commands, keptPauses: pauses } = this.#transport
    this.#counts = { commands, pauses }
    this.#connectedAt = undefined
  }
}
