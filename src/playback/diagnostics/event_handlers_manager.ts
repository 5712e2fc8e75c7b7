import { SmartDownloadsAnalyticsEventHandler } from '#src/downloads/smart/smart_downloads_analytics_event_handler.ts'
import { PlaybackEventHandler, type PlayingCore } from './playback_event_handler.ts'

/** Listens to the bus for as long as a server's session lasts. */
export class EventHandlersManager {
  readonly playbackEventHandler: PlaybackEventHandler
  readonly #smartDownloads = new SmartDownloadsAnalyticsEventHandler()

  constructor(core: PlayingCore) {
    this.playbackEventHandler = new PlaybackEventHandler(core)
  }

  dispose(): void {
    this.playbackEventHandler.dispose()
    this.#smartDownloads.dispose()
  }
}
