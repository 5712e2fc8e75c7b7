import type { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import type { DownloadableFormatInfo } from '#src/library/downloadable_format_info.ts'
import type { PlayAllOutcome } from '#src/library/play_requests/play_shuffle_all_helper.ts'
import type { PlaylistItem } from '#src/records/collection_items.ts'
import type { DownloadQualityLevel } from '#src/records/downloads/download_quality_level.ts'
import type { DownloadStatus } from '#src/records/downloads/download_status.ts'
import type { ListenLaterStatus } from '#src/records/listen_later_status.ts'
import type { RadioStream, StationInfo } from '#src/records/live_radio.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import type { PlaybackReport } from '#src/records/playback_report.ts'
import type { ModelObject } from './model_object.ts'
import type { Track } from './track.ts'

/** The marks of the selected profile. Each change shows at once, and reaches the server with a synchronisation. */
export interface Markable {
  readonly isFavorite: boolean
  readonly isBanned: boolean
  readonly isInLibrary: boolean
  markAsFavorite(): void
  unMarkAsFavorite(options?: EditOptions): void
  markAsBanned(): void
  unMarkAsBanned(options?: EditOptions): void
  addToLibrary(): void
  removeFromLibrary(): void
}

export interface EditOptions {
  /** Whether a synchronisation follows at once; it does unless this is false. */
  sync?: boolean
}

export interface Ratable {
  readonly rating: number | undefined
}

export interface ListenLaterObject {
  getStatus(): ListenLaterStatus | undefined
  /** With where the user was. */
  addToListenLater(routeName: string | undefined, routeTargetId: string | undefined): void
  removeFromListenLater(options?: EditOptions): void
  markAsUnplayed(sync: boolean): void
}

/** What the user pointed at when asking to play: a banned track plays when it was chosen itself. */
export type PlayRequestContextHint =
  'explicit' | 'explicitGrouped' | 'leadingExplicit' | 'leadingExplicitGrouped'

export interface PlayOptions {
  playRequestContextHint?: PlayRequestContextHint | undefined
  /** Of the only track, when that was taken from a playlist. */
  sourcePlaylistItemId?: string | undefined
  voiceAssistant?: boolean
}

/** What can be played: albums, tracks, artists, playlists, and genres, stations and mixes with their `Core`. */
export interface Playable extends ModelObject {
  readonly isAvailableForPlayback: boolean
  play(action: PlayAction, tracks: readonly Track[], options?: PlayOptions): void
  /** Of playlists, without having all the tracks. Resolves when music is about to play. */
  playAll(
    action: PlayAction,
    trackIds: readonly string[],
    items?: readonly PlaylistItem[],
    options?: Omit<PlayOptions, 'sourcePlaylistItemId'>,
  ): Promise<PlayAllOutcome>
  /** Of artists. */
  playArtist(): void
  /** Of albums, tracks, artists and genres; others fail. */
  startRadio(): void
  /** Of stations. */
  startLiveRadio(stationInfo: StationInfo, options?: { radioStream?: RadioStream | undefined }): void
}

/** Its tracks come from the server where its items aren't stored. */
export interface PlayablePlaylist extends Playable {
  readonly objectType: 'playlist'
  readonly items: readonly PlaylistItem[]
  getTracks(): Promise<Track[]>
}

/** The share of 1 that is there, and how many tracks are complete. */
export type DownloadStatusListener = (
  status: DownloadStatus | undefined,
  progress: number,
  count: number,
) => void

/** An album or a playlist that can be kept on the phone. */
export interface Downloadable {
  readonly downloadStatus: DownloadStatus | undefined
  readonly isDownloaded: boolean
  readonly formatInfo: Promise<DownloadableFormatInfo | undefined>
  /** That of most of its tracks. */
  readonly downloadQualityLevel: Promise<DownloadQualityLevel | undefined>
  addDownloadStatusListener(listener: DownloadStatusListener): void
  removeDownloadStatusListener(listener: DownloadStatusListener): void
  notifyDownloadStatus(status: DownloadStatus | undefined, count: number, progress: number): void
  download(): Promise<void>
  cancelDownload(): Promise<boolean>
  /** In bytes; 0 when the server doesn't say. */
  getEstimatedDownloadSize(quality: DownloadQualityLevel): Promise<number>
  /** By the tracks' ids. */
  getEstimatedDownloadSizePerTrack(
    quality: DownloadQualityLevel,
    options?: { timeout?: number },
  ): Promise<Map<string, number>>
  removeDownload(): void
}

export interface DownloadableTrack {
  readonly trackDownloadEntity: TrackDownloadEntity | undefined
  /** Whether its file is there now. */
  readonly isDownloadedSync: boolean
  readonly isDownloaded: Promise<boolean>
}

export interface TrackPlayHistory {
  reportPlayback(play: PlaybackReport): void
}
