import { ChangeNotifier, type Listenable, type Listener } from '#common/change_notifier.ts'
import { StateHolder } from '#common/state_holder.ts'
import type { MetadataObject } from '#src/records/metadata.ts'

/**
 * A library object that all who show it share: there is one for each id while a server's `Core` lives. Its state is
 * made from the server's metadata. Its change listeners also hear of what isn't in the state, such as marks.
 */
export abstract class CoreObject<State, Metadata extends MetadataObject>
  extends StateHolder<State>
  implements Listenable
{
  readonly #notifier = new ChangeNotifier()
  #isOutdated = false

  abstract readonly id: string

  /** What newer metadata says, and where it says nothing, what was known before. */
  protected abstract updated(metadata: Metadata, before: Partial<State>): State

  loadMetadata(metadata: Metadata): void {
    this.emit(this.updated(metadata, this.#isOutdated ? {} : this.state))
    this.notifyListeners()
  }

  /** Metadata takes the place of all that is known from now on. The old may come once more before the new is there. */
  outdate(): void {
    this.#isOutdated = true
  }

  /** Ids are unique across kinds. */
  equals(other: unknown): boolean {
    return other instanceof CoreObject && other.id === this.id
  }

  get version(): number {
    return this.#notifier.version
  }

  addListener(listener: Listener): void {
    this.#notifier.addListener(listener)
  }

  removeListener(listener: Listener): void {
    this.#notifier.removeListener(listener)
  }

  notifyListeners(): void {
    this.#notifier.notifyListeners()
  }
}
