import { setImmediate as nextTurn } from 'node:timers/promises'
import { fromEventPattern, type Observable } from 'rxjs'
import type { DownloadsAvailability } from '#platform/car/android_auto_api.ts'
import type { Core } from '#src/core/core.ts'
import { bus } from '#src/events/event_bus.ts'
import type { DownloadsSource } from '../browse/facades.ts'
import type { MediaSummary } from '../domain.ts'
import { findSummaries } from './summaries.ts'

const changeEvent = 'downloadable.items.change'

/** So many are looked at before others get their turn. */
const atOnce = 24

/** What plays wherever the car goes. */
export class AndroidAutoDownloadsSource implements DownloadsSource {
  readonly #core: Core

  constructor(core: Core) {
    this.#core = core
  }

  readonly changes: Observable<unknown> = fromEventPattern(
    listener => bus.addEventHandler(changeEvent, listener),
    listener => bus.removeEventHandler(changeEvent, listener),
  )

  async completedDownloads(): Promise<readonly MediaSummary[]> {
    const downloads = await this.#core.downloadManager.completedDownloads()
    return findSummaries(
      this.#core,
      downloads.map(({ objectType, objectId }) => ({ kind: objectType, id: objectId })),
    )
  }

  async availability(): Promise<DownloadsAvailability> {
    const downloads = await this.#core.downloadManager.completedDownloads()
    return downloads.length > 0 ? 'available' : 'unavailable'
  }

  async fullyOfflineAmong(ids: readonly string[]): Promise<ReadonlySet<string>> {
    const onPhone = new Set<string>()
    for (const [index, id] of ids.entries()) {
      if (index > 0 && index % atOnce === 0) await nextTurn()
      if (this.#core.downloadManager.areAllTracksDownloaded(id)) onPhone.add(id)
    }
    return onPhone
  }
}
