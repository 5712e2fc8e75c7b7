/*
 * Asks the server for metadata, playback information, download sizes and the tracks of an album.
 * Each call builds a path, picks the schema of the answer and hands both to `getRecord` or
 * `postForRecord`. No state is kept: the connection comes with every call as a `ServerReader`, so
 * the same functions work in any thread that has one. Failures are returned as values, except by
 * `getAlbumTrackIds`, which throws them.
 */
import * as z from 'zod'
import { jsonObject } from '#common/json_records.ts'
import { type ApiResponse, isFailure } from '#src/connectivity/services/api_response.ts'
import { getRecord, inPath, postForRecord } from '#src/connectivity/services/content_calls.ts'
import type { ServerRequests } from '#src/connectivity/services/server_requests.ts'
import type { BrowseSettings } from '#src/preferences/browse_settings.ts'
import type { DownloadQualityLevel } from '#src/records/downloads/download_quality_level.ts'
import {
  EstimatedDownloadSize,
  type SmartDownloadRequest,
  SmartDownloadResponse,
} from '#src/records/downloads/download_records.ts'
import type { MetadataType } from '#src/records/metadata.ts'
import { type ObjectType, TrackId } from '#src/records/object_id.ts'
import { PlaybackInfo } from '#src/records/playback_info.ts'
import type { StreamingQualityLevel } from '#src/records/streaming_quality_level.ts'

/** Whoever can ask the server, in whatever thread. */
export interface ServerReader {
  readonly requests: ServerRequests
}

/**
 * The union admits any object, so settings that reached a worker as plain data, without their
 * methods, fit as well.
 */
type Settings = Pick<BrowseSettings, 'toJSON'> | object
/**
 * A failure arrives in the resolved value, so callers have to test it with `isFailure` before they
 * use `data`.
 */
type Answer<T> = Promise<ApiResponse<T>>

/**
 * Goes as `limit` with every playback request, for streaming and for downloads alike.
 */
const playbackInfoLimit = 5000

/** By the names of the quality levels. */
const Sizes = z.record(z.string(), z.number())

/** Content calls that need no `Core`, for workers too. */
export const StaticAPI = {
  /** The object's metadata as it comes. Performances have none of their own. */
  async getMetadataObject(
    type: MetadataType,
    objectId: string,
    browseSettings: Settings,
    { requests }: ServerReader,
  ): Answer<Record<string, unknown>> {
    // Returned and not thrown, in keeping with the other calls. It comes first so that no request
    // for a performance is ever sent.
    if (type === 'performance')
      return { error: new Error(`cant get metadata object for ${type} (${objectId})`) }
    // The plural is made by adding an "s", so 'album' leads to `/albums/` and the ID. A new
    // metadata type must fit this pattern or be handled before.
    const path = `/${type}s/${inPath(objectId)}`
    // Only compositions are fetched without the browse settings; for the other types these travel
    // in the body, which is why they are posted.
    return type === 'composition'
      ? getRecord(requests, path, jsonObject)
      : postForRecord(requests, path, { browseSettings }, jsonObject)
  },

  getPlaybackInfo(
    reader: ServerReader,
    quality: StreamingQualityLevel,
    trackId: string,
  ): Answer<PlaybackInfo> {
    return playbackInfoOf(reader, quality, trackId)
  },

  getDownloadPlaybackInfo(
    reader: ServerReader,
    quality: DownloadQualityLevel,
    trackId: string,
  ): Answer<PlaybackInfo> {
    // The mode is appended to a query that already has `quality`, so it must begin with "&".
    return playbackInfoOf(reader, quality, trackId, '&mode=download')
  },

  getEstimatedDownloadSize(
    { requests }: ServerReader,
    objectId: string,
    objectType: ObjectType,
    quality: DownloadQualityLevel,
  ): Answer<EstimatedDownloadSize> {
    // Both parts pass through `inPath`, the type as well as the ID, since both come from the
    // caller.
    const path = `/download/${inPath(objectType)}/${inPath(objectId)}/info`
    return getRecord(requests, path, EstimatedDownloadSize, { query: { quality } })
  },

  /** In bytes, for each quality. */
  getEstimatedDownloadSizesForAlbums(
    albumIds: readonly string[],
    { requests }: ServerReader,
  ): Answer<Record<string, number>> {
    // One request covers all the albums, and the answer is a single set of sizes, not one for each
    // album.
    return postForRecord(requests, '/download/album/all/info', { albumIds }, Sizes)
  },

  /** Bytes for each second of the profile's library, for each quality. */
  getEstimatedLibraryDownloadSize(
    { requests }: ServerReader,
    profileId: string,
  ): Answer<Record<string, number>> {
    return postForRecord(requests, '/download/library/estimatedsize', { profileId }, Sizes)
  },

  getSmartDownloadInfo(
    { requests }: ServerReader,
    request: SmartDownloadRequest,
  ): Answer<SmartDownloadResponse> {
    return postForRecord(requests, '/download/smart', request, SmartDownloadResponse)
  },

  /** Unlike the others it fails by rejecting. */
  async getAlbumTrackIds(
    albumId: string,
    browseSettings: Settings,
    { requests }: ServerReader,
  ): Promise<string[]> {
    const answer = z.object({ tracks: z.array(TrackId) })
    const path = `/albums/${inPath(albumId)}/tracks`
    const response = await postForRecord(requests, path, { browseSettings }, answer)
    // Turns the failure into a rejection, as this method promises a bare list. The check also
    // narrows the type, without which `data` couldn't be read below.
    if (isFailure(response)) throw response.error
    // Keeps the order in which the server lists the tracks.
    return response.data.tracks.map(({ trackId }) => trackId)
  },
}

/**
 * Shared by streaming and downloads, whose quality types differ; hence `quality` is a plain string
 * here, and only the two public methods restrict it.
 */
function playbackInfoOf(
  { requests }: ServerReader,
  quality: string,
  trackId: string,
  mode = '',
): Answer<PlaybackInfo> {
  // For a track 't' and a quality 'q' this gives `/playback/info/t?quality=q`, and for a download
  // `&mode=download` after it. Only the ID passes through `inPath`; `quality` and `mode` are
  // inserted as they are and must already suit a query.
  const path = `/playback/info/${inPath(trackId)}?quality=${quality}${mode}`
  return getRecord(requests, path, PlaybackInfo, { limit: playbackInfoLimit })
}
