import { clock } from '#common/clock.ts'
import type { Transport } from '#src/transport/transport.ts'

/** `untouched`: the listener hasn't commanded anything since the car came. */
type Hold =
  { readonly type: 'untouched' | 'afterShortDrive'; readonly commands: number } | { type: 'touched' }

export const isPlaying = ({ playQueue: { state } }: Pick<Transport, 'playQueue'>): boolean =>
  state === 'playing' || state === 'loading'

/**
 * A car may start the music without anybody having asked for it. That isn't reported until somebody touches the queue or
 * has listened for a while.
 */
export class CarStartHold {
  readonly #transport: Transport
  /** How long a drive must play until it counts, in milliseconds. */
  readonly #playToCount: () => number
  #hold: Hold | undefined
  /** Milliseconds of the drive, up to the stretch that plays. */
  #playTime = 0
  #playsSince: number | undefined
  #stoppedAt: number | undefined

  constructor(transport: Transport, playToCount: () => number) {
    this.#transport = transport
    this.#playToCount = playToCount
  }

  get isOn(): boolean {
    return this.#hold !== undefined
  }

  get #isPlayingTrack(): boolean {
    return this.#transport.playQueue.currentlyPlaying !== undefined && isPlaying(this.#transport)
  }

  /** Whether what plays now isn't to be reported. */
  check(): boolean {
    const hold = this.#hold
    if (!hold || hold.type === 'touched') return hold !== undefined
    const isTouched = hold.commands !== this.#transport.listenerCommands
    if (hold.type === 'untouched') {
      if (isTouched) this.#hold = { type: 'touched' }
      return true
    }
    if (!isTouched && this.#isPlayingTrack) return true
    this.#hold = undefined
    return false
  }

  /** `goesOn`: with what a drive before has started. None when the car changes nothing. */
  carConnected(): 'silent' | 'goesOn' | undefined {
    const goesOn = this.#hold?.type === 'afterShortDrive' && isPlaying(this.#transport)
    if (!goesOn && (this.#hold ? this.#hold.type !== 'afterShortDrive' : isPlaying(this.#transport)))
      return undefined
    this.#hold = { type: 'untouched', commands: this.#transport.listenerCommands }
    this.#playTime = 0
    this.#playsSince = goesOn ? clock.now() : undefined
    this.#stoppedAt = undefined
    return goesOn ? 'goesOn' : 'silent'
  }

  countPlayTime(isPlaying: boolean): void {
    if (!this.#hold) return
    if (isPlaying) this.#playsSince ??= clock.now()
    else if (this.#playsSince !== undefined) {
      this.#stoppedAt = clock.now()
      this.#playTime += this.#stoppedAt - this.#playsSince
      this.#playsSince = undefined
    }
  }

  /** The time for which the drive is to be reported, if it is. */
  carDisconnected(): number | undefined {
    const hold = this.#hold
    if (!hold || hold.type === 'afterShortDrive') return undefined
    const commands = this.#transport.listenerCommands
    const now = clock.now()
    const playTime = this.#playTime + (this.#playsSince === undefined ? 0 : now - this.#playsSince)
    this.#hold = undefined
    if (hold.type === 'touched' || hold.commands !== commands || playTime >= this.#playToCount())
      return this.#playsSince === undefined ? (this.#stoppedAt ?? now) : now
    if (this.#isPlayingTrack) this.#hold = { type: 'afterShortDrive', commands }
    return undefined
  }
}
