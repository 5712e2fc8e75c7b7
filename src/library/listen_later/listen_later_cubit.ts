import { StateHolder } from '#common/state_holder.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'
import type { ListenLaterManager } from './listen_later_manager.ts'

type ListenLaterItems = Awaited<ReturnType<ListenLaterManager['listenLaterObjects']>>
/** The list, once it has been loaded. */
export type ListenLaterState = 'initial' | 'loading' | ListenLaterItems

interface ListenLaterCore {
  readonly profile: { readonly profileId: string } | undefined
  readonly listenLaterManager: Pick<ListenLaterManager, 'listenLaterObjects'>
}

/** What the profile wants to hear later, as a page shows it. */
export class ListenLaterCubit extends StateHolder<ListenLaterState> {
  readonly #core: ListenLaterCore
  #loading: Promise<void> | undefined
  /** Since the list was last asked for, it may have changed. */
  #isOutdated = false

  constructor(core: ListenLaterCore) {
    super('initial')
    this.#core = core
  }

  /**
   * The list that is shown stays until the new one is there. A synchronisation tells of thousands of entries one by one: for
   * all that changes while the list loads, it loads once more.
   */
  reload(): Promise<void> {
    this.#isOutdated = true
    this.#loading ??= this.#follow()
    return this.#loading
  }

  async #follow(): Promise<void> {
    if (this.state === 'initial') this.emit('loading')
    while (this.#isOutdated && !this.isClosed) {
      this.#isOutdated = false
      const items = await this.#load()
      if (!this.isClosed) this.emit(items)
    }
    this.#loading = undefined
  }

  async #load(): Promise<ListenLaterItems> {
    const { profile, listenLaterManager } = this.#core
    try {
      return profile ? await listenLaterManager.listenLaterObjects(profile.profileId) : []
    } catch (error) {
      Logger.named('ListenLaterCubit').warning('The list did not load', error, stackOf(error))
      return []
    }
  }
}
