/*
 * Reads the profile's list and reads it again whenever the manager reports a change. A change
 * during a read only sets a flag, and the running read then goes round once more.
 */
import type { Core } from '#src/core/core.ts'
import type { ListenLaterItem } from '#src/ui/objects/listen_later/listen_later_row.tsx'
import {
  type LoadInitiation,
  type PageFragmentReceptionSynopsis,
  ReloadablePageState,
} from '#src/ui/page_states/page_state.ts'

type ListenLaterCore = Pick<Core, 'listenLaterManager' | 'profile'>

/** All that the profile wants to hear later. It follows the changes of the list. */
export class ListenLaterPageState extends ReloadablePageState {
  /** Newest first. */
  items: readonly ListenLaterItem[] = []
  readonly #core: ListenLaterCore
  #isLoaded = false
  /** The list has changed while it was being read. */
  #isOutdated = false

  constructor(core: ListenLaterCore) {
    super()
    this.#core = core
    core.listenLaterManager.addListener(this.#follow)
    this.reload()
  }

  override get receptionSynopsis(): PageFragmentReceptionSynopsis {
    // An empty list counts as complete only after a read has finished; items count as soon as they
    // are there.
    return this.#isLoaded || this.items.length > 0 ? 'complete' : 'none'
  }

  get hasBeenUsed(): boolean {
    return this.#core.listenLaterManager.hasUsedListenLater
  }

  override reload(initiation?: LoadInitiation): void {
    if (this.isReloadIdle) super.reload(initiation)
    else this.#isOutdated = true
  }

  override dispose(): void {
    this.#core.listenLaterManager.removeListener(this.#follow)
    super.dispose()
  }

  protected override async reloadPage(): Promise<void> {
    const { profile, listenLaterManager } = this.#core
    do {
      // Cleared before the read, not after it, or a change during the wait would be forgotten.
      this.#isOutdated = false
      this.items = profile ? await listenLaterManager.listenLaterObjects(profile.profileId) : []
    } while (this.#isOutdated && !this.isDisposed)
    this.#isLoaded = true
  }

  /**
   * A field, so that adding and removing the listener use the same function.
   */
  readonly #follow = () => this.reload()
}
