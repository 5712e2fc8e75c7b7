import { useState } from 'react'
import { Loggers } from '#src/logging/logging_category.ts'
import type { Transport } from '#src/transport/transport.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { usePlayQueueListener } from '#src/ui/play_state/play_queue_listening.tsx'

const stateOf = ({ playQueue }: Transport) =>
  `NowPlayingDepictedPlaybackState.${playQueue.state === 'playing' ? 'active' : 'inactive'}`

/** Tells the log what the player's reports change on the screen. They come all the time, so each thing is told once. */
export function usePlaybackLog(): void {
  const { transport } = useCore()
  const [last] = useState(() => ({ state: stateOf(transport), hasLength: true }))
  usePlayQueueListener({
    onSeekChange: () => {
      const state = stateOf(transport)
      const hasLength = transport.currentTrackDuration >= 1
      if (last.hasLength && !hasLength)
        Loggers.playbackInterface.warning(
          'Track with length of zero seconds received in seek change callback',
        )
      if (state !== last.state)
        Loggers.playbackInterface.fine(`Playback state changed from ${last.state} to ${state}`)
      Object.assign(last, { state, hasLength })
    },
  })
}
