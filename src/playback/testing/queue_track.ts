import type { PlaybackReport, TransportTrack } from '#src/transport/transport_track.ts'

type State = TransportTrack['track']['state']

/** A track in the queue, put there by the user from an album; `plays` gets what is reported to its history. */
export function givenQueueTrack(
  { trackId = '1:1', title = 'Song', ...state }: Partial<State> = {},
  more: Partial<TransportTrack> = {},
  plays: PlaybackReport[] = [],
): TransportTrack {
  return {
    track: {
      state: { trackId, title, album: { title: 'Album', albumArtist: 'Artist' }, ...state },
      reportPlayback: play => plays.push(play),
    },
    profileId: 'p',
    sourceId: 'album',
    sourceObjectType: 'album',
    agent: 'user',
    failure: undefined,
    toJson: () => ({ id: trackId }),
    toString: () => `TT[${title}]`,
    ...more,
  }
}
