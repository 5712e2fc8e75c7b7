/*
 * Describes the entries next to the current one as lines of text, without changing the queue.
 */
import type { TarnQueue } from './tarn_queue.ts'
import type { TransportItem } from './transport_item.ts'

function factsOf({ tracks, currentTrack }: TransportItem): string {
  const unavailable = tracks.filter(track => !track.isAvailableForPlayback).length
  const played = tracks.filter(track => track.played).length
  return (
    `tracks:${tracks.length} current:${currentTrack?.trackId} ${currentTrack}` +
    ` played:${played}${unavailable > 0 ? ` unavailable:${unavailable}` : ''}`
  )
}

/** A line for each entry around the current one, and for what the radio offers. */
export function describeQueue(queue: TarnQueue, radioNext: TransportItem | undefined): string[] {
  const { historyLength, length } = queue
  const lines: string[] = []
  // At most two entries on either side: with 10 in the history and 12 in all, indexes 8 to 11. An
  // empty queue gives no lines, as the end is then -1.
  for (
    let index = Math.max(historyLength - 2, 0);
    index <= Math.min(historyLength + 2, length - 1);
    index++
  ) {
    const item = queue.at(index)!
    // Eight characters fit "UPCOMING", so that the facts line up.
    const position = item.queuePosition.toUpperCase().padEnd(8)
    lines.push(`${String(index).padStart(4)} ${position} ${factsOf(item)}`)
  }
  if (radioNext) lines.push(`RADIO NEXT -> ${factsOf(radioNext)}`)
  return lines
}
