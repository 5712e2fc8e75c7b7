import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { imageMimeTypeOf } from '#common/image_mime_type.ts'
import type { JsonObject } from '#common/json_records.ts'
import { artistSummaryString } from '#src/library/display/track_texts.ts'
import type { PlayQueue } from './queue/play_queue.ts'
import type { TransportTrack } from './tracks/transport_track.ts'
import type { Transport } from './transport.ts'

export interface TransportStatusChange {
  readonly transport: Transport
  /** As the system's player was told. */
  readonly transportStatus: JsonObject
  /** What plays has no picture. */
  readonly clearArtwork: boolean
  /** New pictures only. */
  readonly artworkMimeType: string | undefined
  readonly artworkBytes: Uint8Array | undefined
}

interface Artwork {
  readonly mimeType: string
  readonly bytes: Uint8Array
}

const loopWords = { loop: 'loop', loopOne: 'loopone', off: 'disabled' } as const

/** Milliseconds until a picture that couldn't be had is looked for again. */
const artworkRetryTime = 10_000

/** In whole seconds; none below a millisecond. */
const secondsOf = (milliseconds: number) => (milliseconds < 1 ? null : Math.round(milliseconds / 1000))

/** The texts that players show, in one, two or three lines. */
const linesOf = (title: string, subtitle: string | null, subsubtitle: string | null) => ({
  one_line: title,
  two_line_title: title,
  two_line_subtitle: subtitle,
  three_line_title: title,
  three_line_subtitle: subtitle,
  three_line_subsubtitle: subsubtitle,
})

/** Tells the system's player, by way of the engine, what plays and which buttons make sense. */
export class MediaSession {
  /** The last "subtitle" that the playing stream has sent. */
  radioSubtitle: string | undefined
  readonly #queue: PlayQueue
  /** Of the picture that the system's player has; empty when it has none. */
  #shownArtwork: string | undefined
  /** Of the picture of what plays, which is looked for once, and again from `#wantedAgainAt` on while it plays. */
  #wantedArtwork: string | undefined
  #wantedAgainAt = Number.POSITIVE_INFINITY
  /** Not told of yet. */
  #newArtwork: Artwork | undefined
  #toldStatus: string | undefined

  constructor(queue: PlayQueue) {
    this.#queue = queue
  }

  /** The picture is sent once more. */
  forgetArtwork(): void {
    this.#shownArtwork = undefined
    this.#wantedArtwork = undefined
  }

  /** One that couldn't be had is looked for again. */
  retryArtwork(): void {
    this.#wantedArtwork = undefined
  }

  update(): void {
    const { currentlyPlaying: track, isPlayingRadioStream, playbackEngine } = this.#queue
    const status = {
      ...(isPlayingRadioStream ? this.#radioStatus() : this.#trackStatus(track)),
      client_type: 'tarn lumo',
    }
    playbackEngine.updateStatus(JSON.stringify(status))
    this.#updateArtwork()
    this.#tell(status)
  }

  #tell(status: JsonObject): void {
    const { now_playing, state, shuffle, loop, seek } = status
    // The position itself changes all the time.
    const hasPosition = seek !== undefined && seek !== null
    const key = `${JSON.stringify(now_playing)}/${state}/${shuffle}/${loop}/${hasPosition} / ${this.#shownArtwork}`
    if (key === this.#toldStatus) return
    this.#toldStatus = key
    const artwork = this.#newArtwork
    this.#newArtwork = undefined
    this.#queue.transportStatusEvent.trigger({
      transport: this.#queue.transport,
      transportStatus: status,
      clearArtwork: this.#shownArtwork === '',
      artworkMimeType: artwork?.mimeType,
      artworkBytes: artwork?.bytes,
    })
  }

  // — What plays —

  #trackStatus(track: TransportTrack | undefined): JsonObject {
    const { state, loopMode, shuffleModeActive, nextAllowed, prevAllowed } = this.#queue
    const isActive = state === 'playing' || state === 'loading'
    return {
      ...(track && { now_playing: this.#trackLines(track) }),
      loop: loopWords[loopMode],
      shuffle: shuffleModeActive,
      state,
      is_previous_allowed: prevAllowed,
      is_next_allowed: nextAllowed,
      is_play_allowed: !!track && !isActive,
      is_pause_allowed: !!track && isActive,
      is_seek_allowed: true,
      seek: state === 'stopped' ? null : (secondsOf(this.#queue.currentTrackPosition) ?? 0),
    }
  }

  #trackLines({ track }: TransportTrack): JsonObject {
    const { title, album } = track.state
    return {
      ...linesOf(title, artistSummaryString(track.state), album.title),
      length: secondsOf(this.#queue.currentTrackDuration),
    }
  }

  #radioStatus(): JsonObject {
    const { currentStationInfo: info, shuffleModeActive, playbackManager } = this.#queue
    const isPaused = playbackManager.desiredPause
    return {
      now_playing: {
        ...linesOf(info?.station.name ?? '', this.radioSubtitle ?? null, info?.description ?? null),
        length: null,
        seek: null,
      },
      loop: 'disabled',
      shuffle: shuffleModeActive,
      state: isPaused ? 'stopped' : 'playing',
      is_previous_allowed: false,
      is_next_allowed: false,
      is_play_allowed: isPaused,
      is_pause_allowed: !isPaused,
      is_seek_allowed: false,
    }
  }

  // — Its picture —

  #updateArtwork(): void {
    const { currentlyPlaying, currentStationInfo, core, state } = this.#queue
    const image = currentlyPlaying?.track.state.album.imageUri ?? currentStationInfo?.station.imageUri
    const key = image === undefined ? '' : `${core.connectivity.cacheScope}:::${image}`
    const isDueAgain = state === 'playing' && clock.elapsed() >= this.#wantedAgainAt
    const isAsked = key === this.#wantedArtwork && !isDueAgain
    this.#wantedArtwork = key
    if (key === this.#shownArtwork) return
    if (image === undefined) this.#showArtwork('', undefined)
    else if (!isAsked) unawaited(this.#loadArtwork(key, image), 'showing a picture in the system’s player')
  }

  async #loadArtwork(key: string, image: string): Promise<void> {
    this.#wantedAgainAt = Number.POSITIVE_INFINITY
    const bytes = await this.#queue.core.cache.artworkCache.getImageData(image)
    // Something else may play by now.
    if (this.#queue.destroying || this.#wantedArtwork !== key) return
    if (!bytes) this.#wantedAgainAt = clock.elapsed() + artworkRetryTime
    if (this.#showArtwork(key, bytes && { mimeType: imageMimeTypeOf(bytes) ?? '', bytes })) this.update()
  }

  /** One that the engine doesn't take is sent again with the next status. */
  #showArtwork(key: string, artwork: Artwork | undefined): boolean {
    const isShown = this.#queue.playbackEngine.updateArtwork(artwork?.mimeType ?? '', artwork?.bytes)
    this.#newArtwork = artwork
    this.#shownArtwork = artwork ? key : ''
    if (!isShown) this.forgetArtwork()
    return isShown
  }
}
