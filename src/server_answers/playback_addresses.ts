/*
 * Asks the service where a track can be played from, and rewrites those addresses for downloads
 * when asked. Playback and download requests both go through findPlaybackUris, which posts one
 * signed call and narrows the answer; getDownloadUris then works on its result address by address.
 * Nothing is kept between calls. Foreseen failures come back as an ApiResponse, so each step
 * checks isFailure before it reads data.
 */
import * as z from 'zod'
import { orNone } from '#common/json_records.ts'
import { phone } from '#platform/phone.ts'
import { shownAddress } from '#src/connectivity/http/http_error.ts'
import type { ConnectivityReader } from '#src/connectivity/port/connectivity_reader.ts'
import { type ApiResponse, apiResponseOf, isFailure } from '#src/connectivity/services/api_response.ts'
import { inPath } from '#src/connectivity/services/content_calls.ts'
import { type CloudSource, SignedCalls } from '#src/connectivity/signed_calls.ts'
import { Logger } from '#src/logging/logger.ts'
import type { DownloadQualityLevel } from '#src/records/downloads/download_quality_level.ts'
import type { StreamingQualityLevel } from '#src/records/streaming_quality_level.ts'

/** What finding a track's addresses takes. */
export interface PlaybackAddressSource extends CloudSource {
  readonly serverId: string | undefined
}

/** Whether playing here may end playing on another device: yes, or the user must be asked first. */
export type DeviceTakeover = 'allow' | 'ask'

const PlaybackUriResponse = z.object({ status: z.string(), playbackUris: orNone(z.array(z.string())) })

const isOfServer = (address: string) => address.startsWith('api:')

/** Fails when the phone has none. */
async function deviceMobileId(): Promise<string> {
  const id = await phone.device.id()
  // findPlaybackUris runs this through apiResponseOf and checks the outcome, so no request goes
  // out without an id.
  if (id === undefined) throw new Error('the platform gives no device id')
  return id
}

/**
 * Where a track can be played from, best first: by way of the server where that is possible. A refusal fails with the
 * service's own word for it.
 */
export async function findPlaybackUris(
  source: PlaybackAddressSource,
  quality: StreamingQualityLevel,
  trackId: string,
  { deviceTakeover = 'ask' as DeviceTakeover, mobileId = deviceMobileId } = {},
): Promise<ApiResponse<string[]>> {
  if (source.serverId === undefined) return { error: new Error('no server is bound') }
  const id = await apiResponseOf(mobileId)
  if (isFailure(id)) return id
  const path = `lumo/${inPath(source.serverId)}/playbackuri`
  const value = { mobileId: id.data, trackId, quality, deviceTakeover }
  const calls = new SignedCalls(source, 'mobileService', 'playback URIs')
  const answer = await calls.ask({ method: 'post', path, value }, PlaybackUriResponse)
  if (isFailure(answer)) return answer
  const { status, playbackUris } = answer.data
  // The status comes before the addresses, so that a refusal without any is reported by its own
  // word. That error is a plain string, while the branches around it give an Error: callers have
  // to cope with both.
  if (status !== 'Success') return { error: status }
  if (!playbackUris) return { error: new Error('the answer has no URIs') }
  // One server address is enough to drop all others: of [https A, api B, api C], B and C remain,
  // in that order. Without any the list is returned unchanged, and an empty list counts as a
  // success.
  return { data: playbackUris.some(isOfServer) ? playbackUris.filter(isOfServer) : playbackUris }
}

interface DownloadUrisRequest {
  readonly connectivity: PlaybackAddressSource
  readonly mobileId?: () => Promise<string>
  readonly playbackTrackId: string
  readonly quality: DownloadQualityLevel
}

/** Addresses of tracks and pictures for code without a `Core`. */
export const StaticTarnMobileService = {
  getPlaybackUris(
    connectivity: PlaybackAddressSource,
    trackId: string,
    mobileId?: () => Promise<string>,
  ): Promise<ApiResponse<string[]>> {
    // Without a mobileId the last argument is undefined, so the defaults apply: the phone's own
    // id, and 'ask' for the takeover.
    return findPlaybackUris(connectivity, 'original', trackId, mobileId && { mobileId })
  },

  /** The server makes the files in the quality that their addresses name. */
  async getDownloadUris({
    connectivity,
    mobileId,
    playbackTrackId,
    quality,
  }: DownloadUrisRequest): Promise<ApiResponse<string[]>> {
    const found = await StaticTarnMobileService.getPlaybackUris(connectivity, playbackTrackId, mobileId)
    if (isFailure(found)) return found
    const logger = Logger.named('TarnMobileService')
    logger.fine(`fetching download URIs for track ${playbackTrackId} with quality ${quality}`)
    // The rewriting happens in here because new URL throws on an address that it can't parse.
    return apiResponseOf(async () => {
      const addresses = found.data.map(address => downloadAddress(address, quality))
      for (const address of addresses) logger.fine(`> ${shownAddress(address)}`)
      return addresses
    })
  },

  transformImageUri(
    connectivity: Pick<ConnectivityReader, 'imageUrlOf'>,
    imageUri: string | undefined,
  ): string | undefined {
    return imageUri === undefined ? undefined : connectivity.imageUrlOf(imageUri)
  },
}

function downloadAddress(address: string, quality: DownloadQualityLevel): string {
  if (!isOfServer(address)) return address
  const url = new URL(address)
  // Replaces a mode that is already there instead of adding a second: ?mode=a&x=1#b becomes
  // ?mode=download&x=1&quality= with the quality at its end, and the fragment goes.
  url.searchParams.set('mode', 'download')
  url.searchParams.set('quality', quality)
  url.hash = ''
  return url.href
}
