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
    await this.#take(this.#recents.getRecentlyPlayed(), 'recentlyPlayed')
    await this.#take(this.#recents.getRecentlyAdded(), 'recentlyAdded')
  }

  #take(lists: Observable<Recent[]>, name: keyof RecentActivityState): Promise<void> {
    return lists.forEach(recents => {
      if (!this.isClosed) this.emit({ ...this.state, [name]: recents })
    })
  }
}
