import { delay } from '#common/clock.ts'
import { di } from '#common/service_locator.ts'
import { isFailure } from '#src/connectivity/services/api_response.ts'
import { rrlog } from '#src/engine/transport_loggers.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { TarnRadioDescription, TarnRadioItem } from '#src/preferences/radio_session_records.ts'
import { answeredNotFound } from '../request_failures.ts'
import { TransportItem } from '../tracks/transport_item.ts'
import { TransportTrack } from '../tracks/transport_track.ts'
import type { TransportCore } from '../transport_core.ts'

/** Items that are kept ahead, asked for at once, and below which more are asked for. */
const mostItems = 100
const itemsAtOnce = 20
const fewItems = 80
const mostUnplayableBatches = 3
const pauseMs = 3000

interface RadioSessionFields {
  /** None when the server has none to offer. */
  readonly id: string | undefined
  readonly profileId: string
  readonly supportsFeedback: boolean
  readonly description: TarnRadioDescription | undefined
  readonly items?: readonly TransportItem[]
}

/** One session of the server's radio, with those of its tracks that the play queue hasn't got yet. */
export class RadioSession {
  readonly id: string | undefined
  readonly profileId: string
  readonly supportsFeedback: boolean
  /** What it plays, for display. */
  readonly description: TarnRadioDescription | undefined
  /** The server has given all that it has. */
  noMoreTracks: boolean
  readonly #core: TransportCore
  #items: TransportItem[]
  #unreadTexts: readonly string[] = []
  #unplayableBatches = 0
  #isRequesting = false
  #hasEnded = false

  constructor(core: TransportCore, { items = [], ...fields }: RadioSessionFields) {
    this.#core = core
    this.id = fields.id
    this.profileId = fields.profileId
    this.supportsFeedback = fields.supportsFeedback
    this.description = fields.description
    this.#items = [...items]
    // Without an id there is nobody to ask.
    this.noMoreTracks = fields.id === undefined
  }

  get items(): readonly TransportItem[] {
    return this.#items
  }

  /** The first that can be played now and that the play queue doesn't have yet. */
  get next(): TransportItem | undefined {
    return this.#items.find(item => item.queuePosition === 'None' && item.hasAvailableTracks)
  }

  /** Whether or not it can be played now. */
  after(item: TransportItem | undefined): TransportItem | undefined {
    return item && this.#items[this.#items.indexOf(item) + 1]
  }

  /** What the play queue has taken isn't offered again, nor what was passed over for that. */
  dropTaken(): void {
    const last = this.#items.findLastIndex(({ queuePosition }) => queuePosition !== 'None')
    this.#items.splice(0, last + 1)
  }

  /** For after a restart. */
  get itemTexts(): readonly string[] {
    return [...this.#items.map(({ jsonText }) => jsonText), ...this.#unreadTexts]
  }

  /** It was turned down. */
  remove(item: TransportItem): void {
    this.#items = this.#items.filter(other => other !== item)
  }

  /** Answers that are still to come go nowhere. */
  end(): void {
    this.#hasEnded = true
  }

  async add(items: readonly TarnRadioItem[]): Promise<void> {
    for (const { tracks } of items) {
      const entry = new TransportItem()
      for (const metadata of tracks) {
        const { trackId, title, album } = metadata
        rrlog.fine(`track ${trackId} '${title}' album:'${album.title}' artist:'${album.albumArtist}'`)
        const track = await Promise.try(() =>
          this.#core.objects.readObject('track', trackId, { metadata }),
        ).catch(() => undefined)
        if (track) entry.append(this.#queued(track))
        else rrlog.severe(`failed to get track from id ${trackId}`)
      }
      if (this.#hasEnded) return
      this.#items.push(entry)
    }
  }

  #queued(track: TransportTrack['track']): TransportTrack {
    const { profileId } = this
    return new TransportTrack({
      track,
      profileId,
      sourceId: track.id,
      sourceObjectType: 'track',
      agent: 'radio',
    })
  }

  /** Those of before a restart; no others are asked for meanwhile. One that can't be read is left out. */
  async addStored(stored: readonly string[]): Promise<void> {
    const { objects } = this.#core
    const readTrack = (id: string) => objects.readObject('track', id, { fetchOnDemand: true })
    this.#isRequesting = true
    for (const [index, text] of stored.entries()) {
      this.#unreadTexts = stored.slice(index)
      const item = await TransportItem.fromJson(parsed(text), readTrack)
      if (item) this.#items.push(item)
    }
    this.#unreadTexts = []
    this.#isRequesting = false
  }

  /** Resolves, after a while if need be, when it is time to look at the session again; at once if there was no need. */
  async requestMoreTracks(): Promise<'more' | 'lost' | undefined> {
    if (this.#isRequesting || this.noMoreTracks) return undefined
    // What can't be played makes room for what can.
    if (!this.next) this.#items = []
    if (this.#items.length > fewItems) return undefined
    this.#isRequesting = true
    try {
      const answer = await this.#core.api.tarnRadioSessionNext(this.id!, {
        flushTrackIds: [],
        itemCount: Math.min(itemsAtOnce, mostItems - this.#items.length),
        browseSettings: di.get(PreferencesManager).browseSettings,
      })
      if (isFailure(answer)) {
        const isLost = answeredNotFound(answer.error)
        rrlog.fine(
          `_requestMoreTracks resp ${answer.error}; sessionLost:${isLost} tracks:${this.#items.length}`,
        )
        await delay(pauseMs)
        if (isLost && !this.next) return 'lost'
      } else await this.#take(answer.data.items)
      return 'more'
    } finally {
      this.#isRequesting = false
    }
  }

  async #take(items: readonly TarnRadioItem[]): Promise<void> {
    if (items.length === 0) {
      this.noMoreTracks = true
      return rrlog.info('received empty item list; session has ended')
    }
    await this.add(items)
    rrlog.info(`received item count: ${items.length}; items now in radio queue: ${this.#items.length}`)
    this.#unplayableBatches = this.next ? 0 : this.#unplayableBatches + 1
    if (this.#unplayableBatches === 0) return
    // Some servers would go on for ever with what this phone can't play.
    this.noMoreTracks = this.#unplayableBatches >= mostUnplayableBatches
    const then = this.noMoreTracks ? 'asking for no more tracks' : 'asking again later'
    rrlog.info(`received no track that can play; ${then}`)
    if (!this.noMoreTracks) await delay(pauseMs)
  }
}

/** None for a text that is damaged. */
function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}
