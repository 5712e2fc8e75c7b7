import type { Album } from '#src/library/objects/album.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { DownloadStatus } from '#src/records/downloads/download_status.ts'

export interface DownloadStatusIndicatorProps {
  item: Album | Playlist
  /** Of the item, where they are known. */
  tracks?: readonly Track[] | undefined
  /** It isn't seen in these. */
  hiddenStatuses?: ReadonlySet<DownloadStatus> | undefined
  automationId?: string | undefined
}

/** How far the download of an album or a playlist has come; a tap starts it. Nothing can be downloaded yet. */
export const DownloadStatusIndicator = (_props: DownloadStatusIndicatorProps) => null
