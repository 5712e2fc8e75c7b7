/*
 * Makes the objects that handle playing, one factory for each. The factories share a variable with
 * the playback manager made last, because the usage report manager is built around it, so the
 * order of the calls matters.
 */
import type { PlaybackServices } from '#src/transport/playback_services.ts'
import { AudioDeviceManager } from './audio_device_manager.ts'
import { InterruptionManager } from './interruptions/interruption_manager.ts'
import { PlaybackManager } from './playback_manager.ts'
import { UsageReportManager } from './usage_reports/usage_report_manager.ts'

/** Those who play for one transport. */
export function playbackManagers(): PlaybackServices {
  let playbackManager: PlaybackManager | undefined
  return {
    playbackManager(core, engine, callbacks) {
      playbackManager = new PlaybackManager(core, engine, callbacks)
      return playbackManager
    },
    usageReportManager(playQueue, core) {
      // Without a playback manager from the factory above there is nothing to report on.
      if (!playbackManager) throw new Error('Nothing plays yet')
      return new UsageReportManager(playQueue, playbackManager, core)
    },
    audioDeviceManager: (playQueue, core) => new AudioDeviceManager(playQueue, core),
    interruptionManager: (transport, playQueue) => new InterruptionManager(transport, playQueue),
  }
}
