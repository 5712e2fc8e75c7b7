import type { Track } from '#src/library/objects/track.ts'
import type { PlaybackReport } from '#src/records/playback_report.ts'
import { TransportTrack, type TransportTrackFields } from '#src/transport/tracks/transport_track.ts'

/** A track in the queue, put there by the user from an album; `plays` gets what is reported to its history. */
export function givenQueueTrack(
  { trackId = '1:1', title = 'Song', ...state }: Partial<Track['state']> = {},
  { failure, ...fields }: Partial<Omit<TransportTrackFields, 'track'> & Pick<TransportTrack, 'failure'>> = {},
  plays: PlaybackReport[] = [],
): TransportTrack {
  const track = {
    id: trackId,
    state: { trackId, title, album: { title: 'Album', albumArtist: 'Artist' }, ...state },
    reportPlayback: (play: PlaybackReport) => plays.push(play),
  }
  const queued = new TransportTrack({
    track: track as unknown as Track,
    profileId: 'p',
    sourceId: 'album',
    sourceObjectType: 'album',
    agent: 'user',
    ...fields,
  })
  queued.failure = failure
  return queued
}
