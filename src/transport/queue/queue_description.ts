/*
 * Builds a text of several lines that shows the queue at one moment, for the log. `describeQueue`
 * puts the general state first, then the entries near the current one from `entriesOf`, and the
 * caller's message last; it reads the queue without moving it.
 */
import type { TransportItem } from '../tracks/transport_item.ts'
import type { PlayQueue } from './play_queue.ts'

function factsOf({ tracks, currentTrack }: TransportItem): string {
  const unavailable = tracks.filter(track => !track.isAvailableForPlayback).length
  const played = tracks.filter(track => track.played).length
  return (
    `tracks:${tracks.length} current:${currentTrack?.trackId} ${currentTrack}` +
    ` played:${played}${unavailable > 0 ? ` unavailable:${unavailable}` : ''}`
  )
}

/** A line for each entry around the current one, and for what the radio offers. */
function entriesOf({ queue, tarnRadioNext }: PlayQueue): string[] {
  const { historyLength, length } = queue
  const lines: string[] = []
  // The current entry stands at index `historyLength`. With 5 in history and a length of 7, the
  // lines run from 3 to 6; an empty queue gives -1 and no lines.
  const last = Math.min(historyLength + 2, length - 1)
  for (let index = Math.max(historyLength - 2, 0); index <= last; index++) {
    const item = queue.at(index)!
    const position = item.queuePosition.toUpperCase().padEnd(8)
    lines.push(`${String(index).padStart(4)} ${position} ${factsOf(item)}`)
  }
  if (tarnRadioNext) lines.push(`RADIO NEXT -> ${factsOf(tarnRadioNext)}`)
  return lines
}

/** All of the queue's state that helps to understand the log. */
export function describeQueue(playQueue: PlayQueue, message: string): string {
  const { change, seek, readyState, metadata, error, devError } = playQueue.listeners
  // Not its address, which may be signed.
  const { currentRadioStream: stream, currentStationInfo } = playQueue
  // The radio line is spread from an array that is empty without a stream, so no blank line
  // appears. Listeners are given as counts.
  return [
    `------ playqueue state ${playQueue.state} LoopMode.${playQueue.loopMode} current:${playQueue.currentlyPlaying} duration:${playQueue.currentTrackDuration}ms rem:${playQueue.lengthSecondsRemaining}s`,
    ...(stream ? [`playing radio stream: '${stream.streamId}' of ${currentStationInfo?.station.name}`] : []),
    `callbacks change:${change.size} seek:${seek.size} ready:${readyState.size} metadata:${metadata.size} error:${error.size} deverror:${devError.size}`,
    playQueue.playbackManager.showState({ doLog: false }),
    ...entriesOf(playQueue),
    message,
  ].join('\n')
}
