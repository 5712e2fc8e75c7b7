/*
 * Fetches the playback info of one track in a given quality and turns failures into the error and
 * permanent pair of a RequestFailure. A good answer is returned as it came. Failures that
 * layerFailureOf recognises keep its verdict, and the others become a soft error.
 */
import { isFailure } from '#src/connectivity/services/api_response.ts'
import { pdrlog } from '#src/engine/transport_loggers.ts'
import type { Track } from '#src/library/objects/track.ts'
import { DeveloperInfo } from '#src/logging/developer_info.ts'
import type { PlaybackInfo } from '#src/records/playback_info.ts'
import type { StreamingQualityLevel } from '#src/records/streaming_quality_level.ts'
import type { PlaybackCore } from '#src/transport/playback_core.ts'
import type { RequestFailure } from '#src/transport/request_failures.ts'
import { TransportError } from '#src/transport/transport_errors.ts'
import { PlaybackDataRequest } from './playback_data_request.ts'

/** Asks the server for a track's loudness, its playlist and what its sound went through. */
export class RequestTarnMobilePlaybackInfo extends PlaybackDataRequest<PlaybackInfo> {
  protected override readonly kind = 'playbackinfo'
  protected override readonly logName = 'rm pb info - '
  readonly #core: Pick<PlaybackCore, 'api'>
  readonly #quality: StreamingQualityLevel

  constructor(core: Pick<PlaybackCore, 'api'>, track: Track, quality: StreamingQualityLevel) {
    super(track)
    this.#core = core
    this.#quality = quality
  }

  protected override async ask(): Promise<PlaybackInfo | RequestFailure> {
    const answer = await this.#core.api.getPlaybackInfo(this.#quality, this.track.id)
    if (!isFailure(answer)) return answer.data
    // The inherited check goes first, so that only failures it doesn't know are reported to
    // DeveloperInfo as unidentified.
    const known = this.layerFailureOf(answer.error)
    if (known) return known
    const error = TransportError.playbackInfoSoftServerError
    pdrlog.fine(`${this.track} getPlaybackInfo => ${error} ${answer.error}`)
    DeveloperInfo.writeDup('pq not got playback info: unidentified failure')
    // Not permanent, since an unknown failure from the server may pass. There is no table of
    // refusals here as there is for addresses.
    return { error, permanent: false }
  }

  /**
   * What was thrown is kept only in the log; the caller gets a fixed internal error that is
   * permanent.
   */
  protected override failureOf(thrown: unknown): RequestFailure {
    const error = TransportError.playbackInfoInternalError2
    pdrlog.fine(`${this.track}\nerror: ${error} ${thrown}`)
    return { error, permanent: true }
  }
}
