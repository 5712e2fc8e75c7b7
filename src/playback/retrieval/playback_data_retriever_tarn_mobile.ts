/*
 * Finds the address and the session data for one track. A timer and the end of each request both
 * lead to the same update, which looks at what is known so far and takes the next step: ask for
 * the playback info, ask for the media address once there is an id for it, then resolve the two
 * into a final address. A downloaded file is used at once if it is there at the start, or later
 * when the answers are slow. Every outcome passes through one method, which reports only the
 * first.
 */
import { clock, type Timer } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import type { JsonObject } from '#common/json_records.ts'
import { FailedToFetchNugsHlsPlaylistException, NugsProxy } from '#src/connectivity/streaming/nugs_proxy.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import { trackFilePath } from '#src/database/track_files.ts'
import { pdrlog } from '#src/engine/transport_loggers.ts'
import { DeveloperInfo } from '#src/logging/developer_info.ts'
import type { PlaybackInfo } from '#src/records/playback_info.ts'
import { PlaybackSessionData } from '#src/records/playback_session_data.ts'
import type { StreamingQualityLevel } from '#src/records/streaming_quality_level.ts'
import type { DeviceTakeover } from '#src/server_answers/playback_addresses.ts'
import type { PlaybackCore } from '#src/transport/playback_core.ts'
import type { TransportTrack } from '#src/transport/tracks/transport_track.ts'
import { TransportError } from '#src/transport/transport_errors.ts'
import { describe, type PlaybackDataRequest } from './playback_data_request.ts'
import { RequestTarnMobileMediaUri } from './request_tarn_mobile_media_uri.ts'
import { RequestTarnMobilePlaybackInfo } from './request_tarn_mobile_playback_info.ts'

/**
 * The limits below are checked on updates, so they take effect at the next one: a time limit of
 * 30,000 ms, which has to be exceeded, usually strikes at about 30,500.
 */
const updateInterval = 500
const repeatAfter = 1000
const fileInsteadAfter = 1500
const timeLimit = 30_000

/**
 * Stands in a playlist wherever the media address belongs, possibly several times.
 */
const addressMark = '__PLAYBACK_URI__'

/** One for all tracks: the cookies of one playlist hold for the next. */
const nugs = new NugsProxy()

/** What a retrieval ends with, and how long its steps took. */
export type RetrievalResult = { readonly info: JsonObject } & (
  | { readonly psd: PlaybackSessionData }
  | { readonly error: TransportError }
)

/** Finds out how one track is played: by what the server and the cloud say of it, or from its file. */
export class PlaybackDataRetrieverTarnMobile {
  readonly #core: PlaybackCore
  readonly #track: TransportTrack
  readonly #onDone: (result: RetrievalResult) => void
  /**
   * Read once, so that the requests and the session data agree even if the setting changes
   * meanwhile.
   */
  readonly #quality: StreamingQualityLevel
  readonly #deviceTakeover: DeviceTakeover
  /**
   * Failed and unanswered requests stay in the list: their age decides when the next one starts,
   * and an old one may still succeed.
   */
  readonly #playbackInfoRequests: RequestTarnMobilePlaybackInfo[] = []
  readonly #mediaUriRequests: RequestTarnMobileMediaUri[] = []
  readonly #startedAt = clock.elapsed()
  #timer: Timer | undefined
  /**
   * True while an address is being resolved, or the updates in the meantime would start the same
   * work again.
   */
  #isResolving = false
  #isDone = false

  constructor(
    core: PlaybackCore,
    track: TransportTrack,
    onDone: (result: RetrievalResult) => void,
    mayTakeOver: boolean,
  ) {
    this.#core = core
    this.#track = track
    this.#onDone = onDone
    this.#quality = core.streamingQualityManager.getQuality()
    // Taken once per retrieval, so repeated requests all send the same value.
    this.#deviceTakeover = mayTakeOver ? core.api.takeDeviceTakeover() : 'ask'
  }

  /**
   * For a downloaded track the result is reported before this returns, and no timer is started.
   */
  start(): void {
    const what = describe(this.#track.track)
    if (this.#isDownloaded) return this.#completeDownloaded()
    if (this.#playbackTrackId === undefined) {
      pdrlog.warning(
        'taking slow path in track.mediaUrl, this track probably was cached before we added playbackUri',
      )
      DeveloperInfo.writeDup(`pq slowpath get mediaurl: ${what}`)
    } else DeveloperInfo.writeDup(`pq get mediaurl: ${what}`)
    this.#timer = clock.every(updateInterval, () => {
      if (this.#core.disposer.disposed) return this.#fail(TransportError.playbackUriCancel)
      // The update comes before the time limit, so a file taken in this very pass still counts;
      // the failure after it is then ignored.
      this.#update()
      if (this.#elapsed > timeLimit) this.#fail(TransportError.metadataGeneralTimeout)
    })
    this.#update()
  }

  /** Asked anew: the queue's answer may be some seconds old, and the file gone since. */
  get #isDownloaded(): boolean {
    return this.#track.track.isDownloadedSync
  }

  get #elapsed(): number {
    return clock.elapsed() - this.#startedAt
  }

  get #playbackTrackId(): string | undefined {
    // The track's own id goes first. Without one this stays undefined until the playback info has
    // arrived, which holds back the request for the address.
    return (
      this.#track.track.state.playbackTrackId ??
      successful(this.#playbackInfoRequests)?.result?.playbackTrackId
    )
  }

  /**
   * An arrow function, because requests get it as a bare callback and it must keep its object.
   */
  readonly #update = (): void => {
    if (this.#isDone) return
    // Asked for even if the track has its own id, since the session data needs the answer too. In
    // that case both requests run side by side.
    const playbackInfo = this.#manage(this.#playbackInfoRequests, () => {
      return new RequestTarnMobilePlaybackInfo(this.#core, this.#track.track, this.#quality)
    })
    const playbackTrackId = this.#playbackTrackId
    const mediaUri =
      playbackTrackId === undefined
        ? undefined
        : this.#manage(this.#mediaUriRequests, () => {
            const { track } = this.#track
            const takeover = this.#deviceTakeover
            return new RequestTarnMobileMediaUri(this.#core, track, this.#quality, playbackTrackId, takeover)
          })
    if (this.#isDone) return
    if (!playbackInfo?.result || !mediaUri?.result) return this.#takeFileWhenLate()
    if (this.#isResolving) return
    this.#isResolving = true
    unawaited(this.#resolve(playbackInfo.result, mediaUri.result), 'Resolving the address of a track')
  }

  /** The request that has succeeded. Until there is one, a new one joins every second. */
  #manage<Kind extends PlaybackDataRequest<unknown>>(requests: Kind[], create: () => Kind): Kind | undefined {
    // Success is looked for first, so a refusal of one request doesn't spoil the answer of
    // another.
    const done = successful(requests)
    if (done || this.#isDone) return done
    const refused = requests.find(({ failure }) => failure?.permanent)?.failure
    if (refused) this.#fail(refused.error)
    else if (!requests.some(({ age }) => age < repeatAfter)) {
      // Whether the youngest request has failed or is still waiting makes no difference. With no
      // answer at all, requests start at about 0, 1000 and 2000 ms, and the earlier ones may still
      // win.
      const request = create()
      requests.push(request)
      request.start(this.#update)
    }
    return undefined
  }

  /**
   * The time limit or the file may end the retrieval while this waits; its result is then dropped.
   */
  async #resolve(playbackInfo: PlaybackInfo, mediaUri: string): Promise<void> {
    try {
      const address = await this.#finalAddress(playbackInfo, mediaUri)
      const psd = PlaybackSessionData.tarnMobile(address, playbackInfo, this.#quality)
      this.#done({
        psd,
        info: {
          type: 'http',
          playback_info_time: successful(this.#playbackInfoRequests)?.duration ?? 0,
          media_url_time: successful(this.#mediaUriRequests)?.duration ?? 0,
        },
      })
    } catch (error) {
      // A playlist that can't be fetched is final and isn't tried again.
      if (error instanceof FailedToFetchNugsHlsPlaylistException) return this.#failPlaylist(error)
      // Such as a moment without a way to the server: the next update tries again.
      pdrlog.severe(`resolving the address of ${this.#track}: ${error}`)
      // The answers of both requests are kept, so the next try repeats only the resolving.
      this.#isResolving = false
      this.#takeFileWhenLate()
    }
  }

  /**
   * The result is either a plain address or "hls:" followed by the text of a playlist. A playlist
   * from the playback info is transformed as a whole after its marks are filled in; one fetched
   * from Nugs is used as it comes.
   */
  async #finalAddress({ hlsPlaylist }: PlaybackInfo, mediaUri: string): Promise<string> {
    const { api } = this.#core
    // Without a function, "$" in the address would have a meaning.
    if (hlsPlaylist)
      return `hls:${await api.transformPlaybackUri(hlsPlaylist.replaceAll(addressMark, () => mediaUri))}`
    if (this.#track.track.fromNugs && nugs.isHls(mediaUri))
      return `hls:${await nugs.getHlsPlaylist(mediaUri)}`
    return api.transformPlaybackUri(mediaUri)
  }

  /**
   * Status 403 is told as a geo-block; any other, such as 404, as corrupt media.
   */
  #failPlaylist({ status }: FailedToFetchNugsHlsPlaylistException): void {
    const isBlocked = status === 403
    pdrlog.severe(
      isBlocked
        ? 'Nugs geo-block: HTTP 403 fetching HLS playlist'
        : `Nugs HLS playlist fetch failed: HTTP ${status}`,
    )
    this.#fail(isBlocked ? TransportError.nugsContentGeoBlocked : TransportError.playbackFailedCorruptMedia)
  }

  /**
   * Called whenever an update lacks an answer, and after a failed resolving. With updates every
   * 500 ms, the one at 1500 is still too early and the one at 2000 takes the file.
   */
  #takeFileWhenLate(): void {
    if (this.#isDone || this.#elapsed <= fileInsteadAfter || !this.#isDownloaded) return
    pdrlog.info('!!! abort streaming downloaded file due to timeout contacting the core')
    this.#completeDownloaded()
  }

  #completeDownloaded(): void {
    const { store, mediaDirectory } = this.#core
    const { trackId } = this.#track
    try {
      // There may be no record of the download; the file is then played without playback info.
      const download = store.box(TrackDownloadEntity).query({ trackId }).findFirst()
      const path = trackFilePath(mediaDirectory, trackId)
      const psd = PlaybackSessionData.tarnMobile(path, download?.playbackInfo, this.#quality, {
        isDownloaded: true,
      })
      this.#done({ psd, info: { type: 'downloaded' } })
    } catch (error) {
      pdrlog.severe(`reading the download of ${this.#track}: ${error}`)
      this.#fail(TransportError.metadataUnknownError)
    }
  }

  #fail(error: TransportError): void {
    this.#done({ error, info: {} })
  }

  #done(result: RetrievalResult): void {
    if (this.#isDone) return
    // Set before the callback runs, so nothing that happens in it can report a second result.
    this.#isDone = true
    this.#timer?.cancel()
    this.#onDone({ ...result, info: { ...result.info, 'overall time': Math.round(this.#elapsed) } })
  }
}

/**
 * In the order of asking: if several have succeeded, the earliest request wins.
 */
const successful = <Kind extends PlaybackDataRequest<unknown>>(requests: readonly Kind[]): Kind | undefined =>
  requests.find(({ result }) => result !== undefined)
