import { clock } from '#common/clock.ts'
import type { AppConnectivityPort } from '#src/connectivity/launch/app_connectivity_port.ts'
import type { ConnectivityAppStart } from '#src/connectivity/launch/connectivity_app_start.ts'
import { serverPlaybackUrlOf } from '#src/connectivity/port/server_addresses.ts'
import type { ApiResponse } from '#src/connectivity/services/api_response.ts'
import { Logger } from '#src/logging/logger.ts'
import type { StreamingQualityLevel } from '#src/records/streaming_quality_level.ts'
import { type DeviceTakeover, findPlaybackUris } from '#src/server_answers/playback_addresses.ts'
import { API } from './api.ts'
import type { ApiCore } from './api_base.ts'

const consentLasts = 30_000

interface MobileServiceCore extends ApiCore {
  readonly connectivity: ApiCore['connectivity'] & Pick<AppConnectivityPort, 'server' | 'read'>
  readonly connectivityAppStart: Pick<ConnectivityAppStart, 'cloudServices'>
}

/** The `API` of the application: it also knows where tracks and pictures are to be had. */
export class TarnMobileService extends API {
  readonly #core: MobileServiceCore
  #consentUntil: number | undefined

  constructor(core: MobileServiceCore) {
    super(core)
    this.#core = core
  }

  /** The addresses of a track, the best first. */
  getPlaybackUris(
    quality: StreamingQualityLevel,
    trackId: string,
    deviceTakeover: DeviceTakeover,
  ): Promise<ApiResponse<string[]>> {
    Logger.named('TarnMobileService').fine(
      `fetching playback URIs for track ${trackId} with quality ${quality}`,
    )
    const { connectivity, connectivityAppStart } = this.#core
    const { cloudEndpoints, send } = connectivityAppStart.cloudServices
    const source = { serverId: connectivity.server?.coreId, cloudEndpoints, send }
    return findPlaybackUris(source, quality, trackId, { deviceTakeover })
  }

  /** None while only kept pictures are to be had. */
  transformImageUri(address: string): string | undefined {
    return this.#core.connectivity.imageUrlOf(address)
  }

  /** Fails when the track is the server's and that can't be reached. */
  async transformPlaybackUri(address: string): Promise<string> {
    return this.#core.connectivity.read(facts => serverPlaybackUrlOf(address, facts))
  }

  /** The user agrees that the next track takes the playback over from another device. */
  confirmDeviceTakeover(): void {
    this.#consentUntil = clock.elapsed() + consentLasts
  }

  dropDeviceTakeover(): void {
    this.#consentUntil = undefined
  }

  /** A consent holds for one request. */
  takeDeviceTakeover(): DeviceTakeover {
    const isAllowed = this.#consentUntil !== undefined && clock.elapsed() < this.#consentUntil
    this.#consentUntil = undefined
    return isAllowed ? 'allow' : 'ask'
  }
}
