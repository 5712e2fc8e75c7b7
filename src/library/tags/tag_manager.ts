import { ChangeNotifier } from '#common/change_notifier.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'

/** Hands out tags: one object for each id, which all who show it share. */
export class TagManager extends ChangeNotifier {
  readonly #core: ObjectCore

  /** Asks the `Core` for nothing before the first call. */
  constructor(core: ObjectCore) {
    super()
    this.#core = core
  }

  /** After a synchronisation has stored these tags. */
  notifyChanged(_tagIds: readonly string[]): void {
    throw new Error(`Not written yet ${this.#core}`)
  }
}
