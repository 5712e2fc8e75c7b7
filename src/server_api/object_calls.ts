/*
 * Looks up single objects by id, estimates download sizes, opens files that lie beside the music
 * and sends voice searches. Metadata, playback and download questions are handed to StaticAPI
 * together with the connectivity of the core, while lyrics, folder locations and stations are
 * fetched by a small private helper. Failures reach the caller as part of the answer, except for
 * files, where the promise rejects.
 */
import type { Readable } from 'node:stream'
import type * as z from 'zod'
import type { ApiResponse } from '#src/connectivity/services/api_response.ts'
import { inPath } from '#src/connectivity/services/content_calls.ts'
import type { ClassOf } from '#src/library/objects/model_object.ts'
import type { BrowseSettings } from '#src/preferences/browse_settings.ts'
import type { DownloadQualityLevel } from '#src/records/downloads/download_quality_level.ts'
import type { EstimatedDownloadSize } from '#src/records/downloads/download_records.ts'
import { FolderContentLocation } from '#src/records/folder_content_location.ts'
import { StationInfo } from '#src/records/live_radio.ts'
import type { MetadataType } from '#src/records/metadata.ts'
import type { ObjectType } from '#src/records/object_id.ts'
import type { PlaybackInfo } from '#src/records/playback_info.ts'
import type { StreamingQualityLevel } from '#src/records/streaming_quality_level.ts'
import { LRC, Lyrics } from '#src/records/text_records.ts'
import { VoiceSearchResponse } from '#src/server_answers/search_records.ts'
import { StaticAPI } from '#src/server_answers/static_api.ts'
import type { ApiBase } from './api_base.ts'
import { apiLogger } from './api_pages.ts'

type Answer<T> = Promise<ApiResponse<T>>

/** A spoken request, as the assistant has taken it apart. */
export interface VoiceSearchRequest {
  readonly mediaName: string
  readonly mediaType: string | undefined
  readonly artistName: string | undefined
  readonly albumName: string | undefined
  /**
   * Must be a list even when no genre was named, while the mood names may be missing and are then
   * sent as null.
   */
  readonly genreNames: readonly string[]
  readonly moodNames: readonly string[] | undefined
  readonly sortOrder?: string | undefined
  /** As it was heard. */
  readonly rawQuery: string | undefined
  /**
   * Goes to the server as it stands and into the log.
   */
  readonly assistant: 'siri' | 'android_auto'
}

/**
 * The number of results asked for; the log line and the request both use it, so they can't
 * disagree.
 */
const mostVoiceResults = 5

/** What the server knows of single objects, and what it finds for a voice. */
export function ObjectCalls<Base extends ClassOf<ApiBase>>(base: Base) {
  abstract class WithObjectCalls extends base {
    getMetadataObject(
      type: MetadataType,
      objectId: string,
      browseSettings: BrowseSettings,
    ): Answer<Record<string, unknown>> {
      return StaticAPI.getMetadataObject(type, objectId, browseSettings, this.core.connectivity)
    }

    getPlaybackInfo(quality: StreamingQualityLevel, trackId: string): Answer<PlaybackInfo> {
      return StaticAPI.getPlaybackInfo(this.core.connectivity, quality, trackId)
    }

    getEstimatedDownloadSize(
      objectType: ObjectType,
      objectId: string,
      quality: DownloadQualityLevel,
    ): Answer<EstimatedDownloadSize> {
      // Mind the order: StaticAPI wants the id before the type, the reverse of this method, and
      // its functions don't agree on where the connectivity goes.
      return StaticAPI.getEstimatedDownloadSize(this.core.connectivity, objectId, objectType, quality)
    }

    getEstimatedDownloadSizesForAlbums(albumIds: readonly string[]): Answer<Record<string, number>> {
      return StaticAPI.getEstimatedDownloadSizesForAlbums(albumIds, this.core.connectivity)
    }

    getLyricsForTrack(trackId: string): Answer<Lyrics> {
      return this.#of('tracks', trackId, Lyrics, '/lyrics')
    }

    getLRCForTrack(trackId: string): Answer<LRC> {
      return this.#of('tracks', trackId, LRC, '/lrc')
    }

    getFolderLocationForAlbum(albumId: string): Answer<FolderContentLocation> {
      // The kind may span two path segments, since the helper escapes the id alone. For the id 42
      // the path is /contentlocation/album/42.
      return this.#of('contentlocation/album', albumId, FolderContentLocation)
    }

    getFolderLocationForTrack(trackId: string): Answer<FolderContentLocation> {
      return this.#of('contentlocation/track', trackId, FolderContentLocation)
    }

    getStationInfo(stationId: string): Answer<StationInfo> {
      return this.#of('stations', stationId, StationInfo)
    }

    /** The bytes of a file beside the music, as they come. Fails by rejecting. */
    async getFile(fileKey: string, locationId: string): Promise<Readable> {
      const path = `/files/${inPath(locationId)}/${inPath(fileKey)}`
      // Waits until the request is open and hands over the body unread. Nothing here closes the
      // stream, so the caller has to read it to the end or destroy it.
      return (await this.core.connectivity.requests.open(path)).body
    }

    voiceSearch(request: VoiceSearchRequest): Answer<VoiceSearchResponse> {
      const { mediaName, mediaType, assistant } = request
      // Logs the length of the spoken name instead of its words.
      apiLogger.info(
        `voice search request: len=${mediaName.length} type=${mediaType} count=${mostVoiceResults} assistant=${assistant}`,
      )
      // Each optional part is written as null when it is missing, because JSON would drop an
      // undefined key. The server thus gets the same set of keys for every voice request.
      const body = {
        mediaName,
        mediaType: mediaType ?? null,
        artistName: request.artistName ?? null,
        albumName: request.albumName ?? null,
        genreNames: request.genreNames,
        moodNames: request.moodNames ?? null,
        sortOrder: request.sortOrder ?? null,
        rawQuery: request.rawQuery ?? null,
        count: mostVoiceResults,
        assistant,
        profileId: this.profileId,
      }
      return this.post('/search/voice', body, VoiceSearchResponse)
    }

    /**
     * Joins kind, id and an optional ending: 'tracks', '42' and '/lyrics' give /tracks/42/lyrics.
     * The ending has to bring its own slash.
     */
    #of<T>(kind: string, id: string, record: z.ZodType<T>, what = ''): Answer<T> {
      return this.get(`/${kind}/${inPath(id)}${what}`, record)
    }
  }
  return WithObjectCalls
}
