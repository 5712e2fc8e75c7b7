import { useEffect } from 'react'
import { useCore } from '#src/app/core_scope.tsx'
import { AppStartupProfiler } from '#src/app/start/app_startup_profiler.ts'
import type { PlayQueueReadyState } from '#src/transport/play_queue_state.ts'
import type { Transport } from '#src/transport/transport.ts'

/** The place for what plays now, above the foot of the screen; still empty. */
export function AppBodyNowPlayingBar({
  onVisibilityChange: _,
}: {
  onVisibilityChange: (isVisible: boolean) => void
}) {
  const { transport } = useCore()
  // The application has started once it knows what it played last.
  useEffect(() => {
    const { instance } = AppStartupProfiler
    if (transport.playQueue.readyState === 'ready') return instance.end()
    const onReady = (_: Transport, state: PlayQueueReadyState) => {
      if (state === 'ready') instance.end()
    }
    transport.subscribeOnReadyStateChange(onReady)
    return () => transport.unsubscribeOnReadyStateChange(onReady)
  }, [transport])
  return null
}
