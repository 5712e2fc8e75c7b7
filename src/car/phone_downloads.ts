import { setImmediate as nextTurn } from 'node:timers/promises'
import type { Observable } from 'rxjs'
import { CarPlayRepository } from '#src/car_library/car_play_repository.ts'
import type { Core } from '#src/core/core.ts'
import { eventsOf } from '#src/events/events_of.ts'
import { type FoundThing, findThings } from '#src/library/kinds/find_things.ts'

/** So many are looked at before others get their turn. */
const atOnce = 24

/** What plays wherever the car goes. */
export class PhoneDownloads {
  protected readonly core: Core

  constructor(core: Core) {
    this.core = core
  }

  /** Something about them may have changed. */
  readonly changes: Observable<unknown> = eventsOf('downloadable.items.change')

  /** The newest first, and at most so many. */
  async completed(count?: number): Promise<readonly FoundThing<'album' | 'playlist'>[]> {
    const downloads = await new CarPlayRepository(this.core).getDownloads(count, { newestFirst: true })
    const refs = downloads.map(({ objectType, objectId }) => ({ kind: objectType, id: objectId }))
    return findThings(this.core, refs)
  }

  /** Those of the albums, playlists … that have all their tracks on the phone. */
  async fullyOfflineAmong(ids: readonly string[]): Promise<ReadonlySet<string>> {
    const onPhone = new Set<string>()
    for (const [index, id] of ids.entries()) {
      if (index > 0 && index % atOnce === 0) await nextTurn()
      if (this.core.downloadManager.areAllTracksDownloaded(id)) onPhone.add(id)
    }
    return onPhone
  }
}
