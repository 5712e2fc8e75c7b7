import type { Observable } from 'rxjs'
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { StateHolder } from '#common/state_holder.ts'
import type { Recent } from '#src/server_answers/recent.ts'
import type { RecentManager } from './recent_manager.ts'

export interface RecentActivityState {
  readonly recentlyPlayed: readonly Recent[]
  readonly recentlyAdded: readonly Recent[]
}

type Recents = Pick<RecentManager, 'getRecentlyPlayed' | 'getRecentlyAdded'>

/** What was played and added of late. Loads at once. */
export class RecentActivityCubit extends StateHolder<RecentActivityState> {
  readonly #recents: Recents
  #lastReloadTime = clock.now()
  #loads = 0
  /** The loads whose lists are shown. */
  readonly #shown = { recentlyPlayed: 0, recentlyAdded: 0 }

  constructor({ recentManager }: { readonly recentManager: Recents }) {
    super({ recentlyPlayed: [], recentlyAdded: [] })
    this.#recents = recentManager
    unawaited(this.reload(), 'loading recent activity')
  }

  /** When the last load began. */
  get lastReloadTime(): number {
    return this.#lastReloadTime
  }

  async reload(): Promise<void> {
    this.#lastReloadTime = clock.now()
    const load = ++this.#loads
    await this.#take(load, this.#recents.getRecentlyPlayed(), 'recentlyPlayed')
    await this.#take(load, this.#recents.getRecentlyAdded(), 'recentlyAdded')
  }

  async #take(load: number, lists: Observable<Recent[]>, name: keyof RecentActivityState): Promise<void> {
    let latest = this.state[name]
    const show = () => {
      // An older load may end after a newer one.
      if (this.isClosed || load < this.#shown[name]) return
      this.#shown[name] = load
      this.emit({ ...this.state, [name]: latest })
    }
    await lists.forEach(recents => {
      latest = recents
      // The beginning of a list is better than none, but not better than the list that is there.
      if (this.state[name].length === 0) show()
    })
    show()
  }
}
