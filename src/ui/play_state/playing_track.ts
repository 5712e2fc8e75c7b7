import type { Track } from '#src/library/objects/track.ts'
import type { PlayQueue } from '#src/transport/queue/play_queue.ts'

interface PlayingCore {
  readonly transport: { readonly playQueue: Pick<PlayQueue, 'currentlyPlaying'> }
}

/** What rows of tracks ask to mark the one that plays. */
export const TransportUtility = {
  /** With `includeMultipartWork`, all movements of a work count while one of them plays. */
  isCurrentlyPlayingTrack(
    core: PlayingCore,
    { id }: Pick<Track, 'id'>,
    { includeMultipartWork = false } = {},
  ): boolean {
    const playing = core.transport.playQueue.currentlyPlaying
    if (playing?.track.id === id) return true
    return includeMultipartWork && (playing?.item?.tracks.some(({ track }) => track.id === id) ?? false)
  },
}
