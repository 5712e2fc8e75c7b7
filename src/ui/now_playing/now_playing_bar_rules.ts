import type { Transport } from '#src/transport/transport.ts'

type Player = Pick<Transport, 'playQueue' | 'tarnRadio'>

/** What the bar under the pages has to show. */
export const NowPlayingBarRules = {
  /** Something plays, or could. */
  hasNowPlayingContent: ({ playQueue, tarnRadio }: Player): boolean =>
    playQueue.currentlyPlaying !== undefined ||
    playQueue.queue.length > 0 ||
    playQueue.isPlayingRadioStream ||
    tarnRadio.sessionStarting,

  /** There is something that can be paused, or will be in a moment. */
  showsPlaybackUi: ({ playQueue, tarnRadio }: Player): boolean =>
    playQueue.currentlyPlaying !== undefined || playQueue.isPlayingRadioStream || tarnRadio.sessionStarting,
}

/** How much of the playing track has been heard, from 0 to 1; a station fills the line. */
export function playedFraction(
  transport: Player & Pick<Transport, 'currentTrackDuration' | 'currentTrackPosition'>,
): number {
  if (!NowPlayingBarRules.showsPlaybackUi(transport)) return 0
  const { playQueue, currentTrackDuration, currentTrackPosition } = transport
  if (playQueue.isPlayingRadioStream) return 1
  return currentTrackDuration >= 1 ? Math.min(1, Math.max(0, currentTrackPosition / currentTrackDuration)) : 0
}
