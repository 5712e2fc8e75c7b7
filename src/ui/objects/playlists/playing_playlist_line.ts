import type { TransportTrackFields } from '#src/transport/tracks/transport_track.ts'

type Playing = Pick<TransportTrackFields, 'sourceObjectType' | 'sourceId' | 'sourcePlaylistItemId'>

/**
 * Whether what plays was started from this line of a playlist, in which a track can stand twice. When the line isn't
 * known, all lines of the track count.
 */
export const isPlayingThisLine = (
  playing: Playing | undefined,
  playlistId: string,
  playlistItemId: string | undefined,
): boolean =>
  playing?.sourceObjectType === 'playlist' &&
  playing.sourceId === playlistId &&
  (playing.sourcePlaylistItemId ?? playlistItemId) === playlistItemId
