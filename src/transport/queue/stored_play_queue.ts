import { di } from '#common/service_locator.ts'
import { pq2log } from '#src/engine/transport_loggers.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { TransportCore } from '../transport_core.ts'
import { loopModes } from './play_queue_state.ts'
import type { QueuePlayer } from './queue_player.ts'
import { StoredStation } from './stored_station.ts'
import { longestQueue, type TarnQueue } from './tarn_queue.ts'

/** Milliseconds before its end at which a track begins again at the latest. */
const resumeMargin = 2000

/** The play queue in the preferences, for after a restart. */
export class StoredPlayQueue {
  readonly #preferences = di.get(PreferencesManager).playQueuePreferences
  readonly #station = new StoredStation()
  #count = 0

  /** How often a changed queue was stored. */
  get count(): number {
    return this.#count
  }

  store({ order, manager }: QueuePlayer): void {
    const { queue, loopMode } = order
    const preferences = this.#preferences
    if (queue.dirty && queue.length > longestQueue)
      pq2log.warning(
        `Attempt to store a large play queue (${queue.length} entries) - the play queue will not be stored.`,
      )
    else if (queue.dirty) {
      preferences.queue = queue.jsonText
      queue.dirty = false
      this.#count++
    }
    const { track, radioStream, stationInfo } = manager.current ?? {}
    preferences.duration = track && manager.currentDuration
    preferences.seekP = manager.currentSeekPosition
    preferences.loopMode = loopModes.indexOf(loopMode)
    this.#station.store(radioStream && stationInfo && { radioStream, stationInfo })
  }

  /** Fills the queue, and gives the rest. */
  async load(queue: TarnQueue, { objects, connectivity }: TransportCore) {
    const { queue: stored, duration, seekP, loopMode } = this.#preferences
    // First, or after a damaged queue the station would come back at each start.
    const station = await this.#station.load()
    const isWhereItWas =
      stored !== undefined &&
      (await queue.fromJsonText(
        stored,
        id => objects.readObject('track', id, { fetchOnDemand: true }),
        () => connectivity.status !== 'available',
      ))
    return {
      station,
      loopMode: loopModes[loopMode] ?? 'off',
      /** In the current track. */
      place:
        isWhereItWas && duration !== undefined
          ? { duration, seekP: Math.max(Math.min(seekP, duration - resumeMargin), 0) }
          : {},
    }
  }
}
