import type { LoopMode } from './play_queue_state.ts'
import type { TarnQueue } from './tarn_queue.ts'
import type { TransportTrack } from './transport_track.ts'

/** The track that the queue plays after the current one, or none. */
export function findNextTrack(queue: TarnQueue, loopMode: LoopMode): TransportTrack | undefined {
  const next = nextInOrder(queue, loopMode)
  if (!next || next.isAvailableForPlayback || loopMode === 'loopOne') return next
  return findNextAvailableTrack(queue, loopMode)
}

function nextInOrder({ current, upcomingFirst }: TarnQueue, loopMode: LoopMode): TransportTrack | undefined {
  const playing = current?.currentTrack
  if (loopMode === 'loopOne') return playing
  if (loopMode === 'off') return playing?.nextSibling ?? upcomingFirst?.tracks[0]
  // An entry of several tracks repeats by itself.
  if (current && current.tracks.length > 1) return playing?.nextSibling ?? current.tracks[0]
  return current && (upcomingFirst ?? current).tracks[0]
}

/** The nearest track after the current one that can be played now; under `loop` also from the beginning. */
export function findNextAvailableTrack(queue: TarnQueue, loopMode: LoopMode): TransportTrack | undefined {
  const { currentIndex } = queue
  const trackIndex = queue.current?.currentTrackIndex ?? 0
  const found =
    firstAvailableAfter(queue, currentIndex, trackIndex) ??
    (loopMode === 'loop' ? firstAvailableAfter(queue, 0, 0) : undefined)
  return found === queue.at(currentIndex)?.tracks[trackIndex] ? undefined : found
}

function firstAvailableAfter(
  queue: TarnQueue,
  index: number,
  trackIndex: number,
): TransportTrack | undefined {
  const { length } = queue
  for (let first = trackIndex + 1; index < length; index++, first = 0) {
    const found = queue
      .at(index)
      ?.tracks.find((track, position) => position >= first && track.isAvailableForPlayback)
    if (found) return found
  }
  return undefined
}
