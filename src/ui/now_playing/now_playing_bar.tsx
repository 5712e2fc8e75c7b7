import { useEffect, useRef } from 'react'
import type { PlayQueueReadyState } from '#src/transport/play_queue_state.ts'
import type { Transport } from '#src/transport/transport.ts'
import { useCore } from '../core_scope.tsx'

export interface NowPlayingBarProps {
  /** Opens the player. */
  showNowPlaying: () => void
  /** Told once it is known what was played last, and whenever that changes something. */
  onVisibilityChange: (isVisible: boolean) => void
}

/** What plays now, above the navigation of phones. It is still empty. */
export function NowPlayingBar({ onVisibilityChange }: NowPlayingBarProps) {
  const { transport } = useCore()
  const latest = useRef(onVisibilityChange)
  latest.current = onVisibilityChange
  useEffect(() => {
    const onReady = (_: Transport, state: PlayQueueReadyState) => {
      if (state === 'ready') latest.current(false)
    }
    onReady(transport, transport.playQueue.readyState)
    transport.subscribeOnReadyStateChange(onReady)
    return () => transport.unsubscribeOnReadyStateChange(onReady)
  }, [transport])
  return null
}
