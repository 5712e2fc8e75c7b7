/*
 * Fetches one address per request and sorts what goes wrong by whether asking again can help. A
 * failed answer is offered first to layerFailureOf, inherited from PlaybackDataRequest, and then
 * to the table of refusals, whose entries are permanent. What neither of them knows becomes a soft
 * failure with permanent set to false. The quality, the playback id and the takeover choice are
 * fixed when the request is made, so a changed wish needs a new request.
 */
import { isFailure } from '#src/connectivity/services/api_response.ts'
import { pdrlog } from '#src/engine/transport_loggers.ts'
import type { Track } from '#src/library/objects/track.ts'
import { DeveloperInfo } from '#src/logging/developer_info.ts'
import { withoutAccess } from '#src/records/playback_session_data.ts'
import type { StreamingQualityLevel } from '#src/records/streaming_quality_level.ts'
import type { DeviceTakeover } from '#src/server_answers/playback_addresses.ts'
import type { PlaybackCore } from '#src/transport/playback_core.ts'
import type { RequestFailure } from '#src/transport/request_failures.ts'
import { TransportError } from '#src/transport/transport_errors.ts'
import { PlaybackDataRequest } from './playback_data_request.ts'

/** By the cloud's words for why a service doesn't play a track, in small letters. Asking again doesn't help. */
const refusals: Readonly<
  Record<string, readonly [log: 'warning' | 'fine', message: string, TransportError]>
> = {
  tidalnotloggedin: ['warning', 'Tidal: not logged in', TransportError.playbackUriNotLoggedInTidal],
  qobuznotloggedin: ['warning', 'Qobuz: not logged in', TransportError.playbackUriNotLoggedInQobuz],
  tidalerror: ['fine', 'Tidal: playback error', TransportError.playbackUriErrorTidal],
  qobuzerror: ['fine', 'Qobuz: playback error', TransportError.playbackUriErrorQobuz],
  qobuznotavailableforstreaming: [
    'warning',
    'Qobuz: track not available for streaming',
    TransportError.playbackUriNotAvailableForStreamingQobuz,
  ],
  tidalnotavailableforstreaming: [
    'warning',
    'Tidal: track not available for streaming',
    TransportError.playbackUriNotAvailableForStreamingTidal,
  ],
  kkboxplayingonanotherdevice: [
    'warning',
    'KKBOX: playing on another device',
    TransportError.playbackUriKKBoxPlayingOnAnotherDevice,
  ],
}

/** Asks the cloud for the address of a track's sound. */
export class RequestTarnMobileMediaUri extends PlaybackDataRequest<string> {
  protected override readonly kind = 'mediaurl'
  protected override readonly logName = 'rm media uri - '
  readonly #core: Pick<PlaybackCore, 'api'>
  readonly #quality: StreamingQualityLevel
  readonly #playbackTrackId: string
  readonly #deviceTakeover: DeviceTakeover

  constructor(
    core: Pick<PlaybackCore, 'api'>,
    track: Track,
    quality: StreamingQualityLevel,
    playbackTrackId: string,
    deviceTakeover: DeviceTakeover,
  ) {
    super(track)
    this.#core = core
    this.#quality = quality
    this.#playbackTrackId = playbackTrackId
    this.#deviceTakeover = deviceTakeover
  }

  protected override async ask(): Promise<string | RequestFailure> {
    const answer = await this.#core.api.getPlaybackUris(
      this.#quality,
      this.#playbackTrackId,
      this.#deviceTakeover,
    )
    if (isFailure(answer)) {
      pdrlog.fine(`getPlaybackUris(${this.#quality}) => failure ${answer.error}`)
      pdrlog.fine(`getPlaybackUris error => ${typeof answer.error} ${answer.error}`)
      return this.layerFailureOf(answer.error) ?? this.#refusalOf(answer.error)
    }
    pdrlog.fine(() => `getPlaybackUris(${this.#quality}) => success ${answer.data.map(withoutAccess)}`)
    // Only the first address is used. An empty list gives undefined here, which ends as a soft
    // failure, so a track without an address is not given up for good.
    return answer.data[0] || this.#softFailure('no address')
  }

  /**
   * Unlike an unknown answer from the server, something thrown counts as permanent. The thrown
   * value itself goes only into the log.
   */
  protected override failureOf(thrown: unknown): RequestFailure {
    const error = TransportError.playbackUriInternalError2
    pdrlog.fine(`${this.track} error: ${error} ${thrown}`)
    return { error, permanent: true }
  }

  /**
   * Case is ignored: 'TidalError' becomes 'tidalerror', is found in the table and is permanent.
   * 'KKBOXBusy' is not in the table but contains 'kkbox', so it is logged as a warning and stays
   * soft.
   */
  #refusalOf(failure: unknown): RequestFailure {
    const word = typeof failure === 'string' ? failure.toLowerCase() : undefined
    // A plain object also inherits members, so without hasOwn a word such as 'constructor' would
    // find a function, and taking it apart as a list would throw.
    const refusal = word !== undefined && Object.hasOwn(refusals, word) ? refusals[word] : undefined
    if (refusal) {
      const [level, message, error] = refusal
      pdrlog[level](message)
      return { error, permanent: true }
    }
    if (word === undefined) DeveloperInfo.writeDup('pq not got mediaurl: unidentified failure')
    // A failure that isn't a string has no word, so the optional call gives undefined and it
    // leaves here as a soft failure too.
    if (!word?.includes('kkbox')) return this.#softFailure(failure)
    pdrlog.warning(`KKBOX: playback error (${failure})`)
    return { error: TransportError.playbackUriSoftServerError, permanent: false }
  }

  /** One that may well pass. */
  #softFailure(why: unknown): RequestFailure {
    pdrlog.fine(`${this.track} getPlaybackUris => ${typeof why} ${why}`)
    return { error: TransportError.playbackUriSoftServerError, permanent: false }
  }
}
