import { ChangeNotifier, type Listenable } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import type { Store } from '#platform/object_store/store.ts'
import type { StoreOperation } from '#src/database/store_background_op_queue.ts'
import { StoreBackgroundOpQueueManager } from '#src/database/store_background_op_queue_manager.ts'

/** What such a manager needs of the `Core`, which it only asks for the store when it loads. */
export interface StateCore {
  readonly profileManager: Listenable & {
    readonly selectedProfile: { readonly profileId: string } | undefined
  }
  readonly store: Store
}

/**
 * Holds what the selected profile has said of library objects, as the last synchronisation stored it and with the edits
 * that no synchronisation has delivered yet. Lives as long as its `Core`, which calls `init`.
 */
export abstract class BaseCoreObjectStateManager<Core extends StateCore = StateCore> extends ChangeNotifier {
  /** None while no profile is selected. */
  profileId: string | undefined
  protected readonly core: Core
  #loads = 0

  constructor(core: Core) {
    super()
    this.core = core
    const { profileManager } = core
    this.profileId = profileManager.selectedProfile?.profileId
    profileManager.addListener(() => {
      const profileId = profileManager.selectedProfile?.profileId
      if (profileId === this.profileId) return
      this.profileId = profileId
      unawaited(this.loadState(), `${this.constructor.name}.loadState`)
      this.loadPendingMutations()
    })
  }

  /** Reads what is stored for the profile. */
  abstract loadState(): Promise<void>
  /** Reads the edits that are still to be delivered. */
  abstract loadPendingMutations(): void

  async init(): Promise<void> {
    await this.loadState()
    this.loadPendingMutations()
  }

  /** Reads in the background. Gives none when a later call has taken over, as for another profile. */
  protected async readState<State>(read: StoreOperation<State>): Promise<Awaited<State> | undefined> {
    const load = ++this.#loads
    const state = await StoreBackgroundOpQueueManager.executeOperation(
      this.core.store,
      read,
      'generalQueryOp',
    )
    if (load !== this.#loads) return undefined
    if (state === undefined) throw new Error(`${this.constructor.name} can't read its state`)
    return state
  }
}
