import { PendingMutation } from '#src/database/pending_mutation.ts'
import { ObjectWithCore } from '#src/library/objects/object_with_core.ts'

/**
 * Something of the library that the user can change, even without a connection: what is stored of it stays as the server
 * last described it, and the edits that the server hasn't answered yet are laid over that.
 */
export abstract class EditedObject<Data> extends ObjectWithCore {
  data: Data
  /** Those that were last seen. Stored ones never change, so each is read once. */
  #edits: readonly PendingMutation[] = []

  constructor(core: ObjectWithCore['core'], data: Data) {
    super(core)
    this.data = data
  }

  /** Takes over what the server now says. */
  reload(data: Data): void {
    this.data = data
    const waiting = new Set(this.#waitingIds())
    this.#edits = this.#edits.filter(({ id }) => waiting.has(id))
    this.notifyListeners()
  }

  override notifyListeners(): void {
    this.#readEdits()
    super.notifyListeners()
  }

  /** Whoever of this phone has made them, oldest first. */
  protected get pendingMutations(): readonly PendingMutation[] {
    this.#readEdits()
    return this.#edits
  }

  /** What has been delivered goes on counting until `reload`, or the next edit would be made of an old state. */
  #readEdits(): void {
    const known = new Set(this.#edits.map(({ id }) => id))
    const mutations = this.core.store.box(PendingMutation)
    const added = this.#waitingIds().filter(id => !known.has(id))
    if (added.length > 0) this.#edits = [...this.#edits, ...added.flatMap(id => mutations.get(id) ?? [])]
  }

  #waitingIds(): number[] {
    const mutations = this.core.store.box(PendingMutation)
    // Mostly nothing waits at all, and thousands of playlists ask for their names at once.
    return mutations.isEmpty ? [] : mutations.query({ objectId: this.objectId }).findIds()
  }
}
