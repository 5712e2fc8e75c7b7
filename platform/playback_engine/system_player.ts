import { type ValueListenable, ValueNotifier } from '#common/change_notifier.ts'
import { clock } from '#common/clock.ts'
import type { MediaButton } from '#common/sound.ts'
import { type MediaStatus, nothingPlays, readMediaStatus } from './media_session.ts'
import { KnownBytes } from './sound_bytes.ts'
import type { SoundOutput } from './sound_output.ts'
import type { SoundRelay } from './sound_relay.ts'

const picture = /^image\/(jpeg|png|gif|webp|bmp)$/

/** Milliseconds by which a position may be off before it is told anew. It is only known to the second. */
const tolerance = 1500

export interface SystemPlaying extends MediaStatus {
  /** When the position was true, on the clock's `now`. */
  readonly toldAt: number
  /** The cover itself, for those who can't load it from its address. */
  readonly artwork: Uint8Array | undefined
}

/** The system's own player. The page shows it where a phone has its lock screen; cars have it, too. */
export class SystemPlayer {
  readonly #output: SoundOutput
  readonly #relay: SoundRelay
  readonly #playing = new ValueNotifier<SystemPlaying>({ ...nothingPlays, toldAt: 0, artwork: undefined })
  #lastArtwork = 0
  #sentSession = ''

  constructor(output: SoundOutput, relay: SoundRelay) {
    this.#output = output
    this.#relay = relay
  }

  get playing(): ValueListenable<SystemPlaying> {
    return this.#playing
  }

  press(button: MediaButton): void {
    this.#output.reports.next({ type: 'button', button })
  }

  /** To a place in milliseconds. */
  seek(at: number): void {
    this.#output.reports.next({ type: 'seekButton', at })
  }

  /** False when the text makes no sense. */
  showStatus(json: string): boolean {
    const status = readMediaStatus(json)
    if (!status) return false
    const { artwork, session } = this.#playing.value
    this.#show({
      ...status,
      session: { ...status.session, artwork: session.artwork },
      // Of a station, the application only says that it plays.
      isLoading: status.isLoading || (status.session.state === 'playing' && this.#output.isWaiting),
      toldAt: clock.now(),
      artwork,
    })
    return true
  }

  /** False when it is no picture. */
  showArtwork(mimeType: string, bytes: Uint8Array | undefined): boolean {
    const isPicture = bytes !== undefined && bytes.length > 0 && picture.test(mimeType)
    this.#relay.withdraw(`artwork-${this.#lastArtwork}`)
    const address = isPicture
      ? this.#relay.offer(`artwork-${++this.#lastArtwork}`, new KnownBytes(bytes, mimeType))
      : undefined
    const { session, ...playing } = this.#playing.value
    this.#show({
      ...playing,
      session: { ...session, artwork: address === undefined ? undefined : { address, mimeType } },
      artwork: isPicture ? bytes : undefined,
    })
    return isPicture || !bytes?.length
  }

  /** The application tells its status twice a second, changed or not. */
  #show(playing: SystemPlaying): void {
    const { session, isLoading, position, length, toldAt } = playing
    const text = JSON.stringify(session)
    const before = this.#playing.value
    const passed = before.session.state === 'playing' && !before.isLoading ? toldAt - before.toldAt : 0
    const isMoved = Math.abs(before.position + passed - position) > tolerance
    const isOther = text !== this.#sentSession
    if (isOther || isMoved || isLoading !== before.isLoading || length !== before.length)
      this.#playing.value = playing
    if (!isOther) return
    this.#sentSession = text
    this.#output.send({ type: 'session', session })
  }
}
