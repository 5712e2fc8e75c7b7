import { ChangeNotifier } from '#common/change_notifier.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'

/** Lists what was recently played, searched for and added. */
export class RecentManager extends ChangeNotifier {
  readonly #core: ObjectCore

  /** Asks the `Core` for nothing before the first call. */
  constructor(core: ObjectCore) {
    super()
    this.#core = core
  }

  /** After recents or edits of them have been stored. */
  notifyChanged(): void {
    throw new Error(`Not written yet ${this.#core}`)
  }
}
