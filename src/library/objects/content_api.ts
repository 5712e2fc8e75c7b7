import type { Observable } from 'rxjs'
import type { JsonObject } from '#common/json_records.ts'
import type { ApiResponse } from '#src/connectivity/services/api_response.ts'
import type { BrowseSettings } from '#src/preferences/browse_settings.ts'
import type { DownloadQualityLevel } from '#src/records/downloads/download_quality_level.ts'
import type { EstimatedDownloadSize } from '#src/records/downloads/download_records.ts'
import type { FolderContentLocation } from '#src/records/folder_content_location.ts'
import type { StationInfo } from '#src/records/live_radio.ts'
import type { MetadataType } from '#src/records/metadata.ts'
import type { ObjectType } from '#src/records/object_id.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import type { Track } from './track.ts'

/** What library objects ask the server for, by way of the `API`. */
export interface ContentApi {
  getMetadataObject(
    type: MetadataType,
    objectId: string,
    settings: BrowseSettings,
  ): Promise<ApiResponse<JsonObject>>
  getAlbumTracks(
    albumId: string,
    settings: BrowseSettings,
    signal?: AbortSignal,
  ): Promise<ApiResponse<Track[]>>
  /** For the selected profile. What the phone has stored of it may be another one's, where it is said whose. */
  getAlbumPage(albumId: string, settings: BrowseSettings, storedFor?: string): Observable<ResponseFragment>
  getPlaylistTracks(playlistId: string, settings: BrowseSettings): Promise<ApiResponse<Track[]>>
  /** The service's track for each id; no text where it has none. */
  matchTracks(
    service: 'tidal' | 'qobuz' | 'kkbox',
    trackIds: readonly string[],
  ): Promise<ApiResponse<Record<string, unknown>>>
  getMixTracks(mixId: string, settings: BrowseSettings): Promise<ApiResponse<Track[]>>
  getFolderTracks(
    settings: BrowseSettings,
    contentLocation: FolderContentLocation,
    textFilter: string | undefined,
    options?: { shuffle?: boolean },
  ): Promise<ApiResponse<Track[]>>
  getEstimatedDownloadSize(
    objectType: ObjectType,
    objectId: string,
    quality: DownloadQualityLevel,
  ): Promise<ApiResponse<EstimatedDownloadSize>>
  getStationInfo(stationId: string): Promise<ApiResponse<StationInfo>>
}
