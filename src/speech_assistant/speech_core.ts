import type { CarLibraryCore } from '#src/car_library/car_library_core.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Transport } from '#src/transport/transport.ts'

/** What the assistant needs of the `Core`. */
export interface SpeechCore extends CarLibraryCore {
  readonly transport: Transport
}

/** What people mean by "this". None while a station plays, though the queue is still there. */
export const playingTrackOf = ({ transport: { playQueue } }: SpeechCore): Track | undefined =>
  playQueue.isPlayingRadioStream ? undefined : playQueue.queue.current?.currentTrack?.track
