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
  #loads = 0
  /** The load whose list is shown. */
  #shown = 0

  constructor(core: ListenLaterCore) {
    super('initial')
    this.#core = core
  }

  /** The list that is shown stays until the new one is there. */
  async reload(): Promise<void> {
    const load = ++this.#loads
    if (this.state === 'initial') this.emit('loading')
    const items = await this.#load()
    // An older load may end after a newer one.
    if (this.isClosed || load < this.#shown) return
    this.#shown = load
    this.emit(items)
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
