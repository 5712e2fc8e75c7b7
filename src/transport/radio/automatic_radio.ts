import type { TarnRadioType } from '#src/preferences/radio_session_records.ts'
import type { TransportTrack } from '../tracks/transport_track.ts'
import type { ContinueAfter } from './continue_after.ts'
import { type RadioSeed, radioSeedOf } from './radio_seed.ts'

/** Which radio begins by itself when the play queue ends. */
export class AutomaticRadio {
  /** Whatever the options say. */
  #wish: ContinueAfter | undefined
  #hasNewWish = false
  #endedDuringItemId = ''

  get wish(): ContinueAfter | undefined {
    return this.#wish
  }

  /** The transport item id of the entry during which the user ended a radio; empty when there is none. */
  get endedDuringItemId(): string {
    return this.#endedDuringItemId
  }

  /** Unless somebody has wished for something since the start. */
  restore(wish: ContinueAfter | undefined, endedDuringItemId: string): void {
    if (!this.#hasNewWish) this.#wish = wish
    this.#endedDuringItemId = endedDuringItemId
  }

  /** Wants a radio once one of these tracks has ended the queue. */
  wishFor(
    artistName: string | undefined,
    objectId: string,
    trackIds: ReadonlySet<string>,
    type: TarnRadioType,
  ): ContinueAfter {
    this.#hasNewWish = true
    this.#wish = { trackIds: new Set(trackIds), type, objectId, artistName }
    return this.#wish
  }

  forgetWish(): void {
    this.#hasNewWish = true
    this.#wish = undefined
  }

  /** The user wants no radio after this. */
  endedDuring(playing: TransportTrack | undefined): void {
    this.forgetWish()
    this.#endedDuringItemId = playing?.item.transportItemId ?? ''
  }

  /** Something else plays. */
  notePlaying(playing: TransportTrack | undefined): void {
    if (playing?.item.transportItemId !== this.#endedDuringItemId) this.#endedDuringItemId = ''
  }

  /** What is to follow the queue's last track: what was wished for or, with the option, more like it. */
  after(
    track: TransportTrack,
    { isOn }: { isOn: boolean },
  ): { readonly seed: RadioSeed; readonly isContinuation: boolean } | undefined {
    const wish = this.#wish?.trackIds.has(track.trackId) ? this.#wish : undefined
    if (track.item.transportItemId === this.#endedDuringItemId || !(wish || isOn)) return undefined
    const seed = wish ?? radioSeedOf(track)
    return seed && { seed, isContinuation: wish !== undefined }
  }
}
