import { PendingMutation } from '#src/database/pending_mutation.ts'
import { ObjectWithCore } from '#src/library/objects/object_with_core.ts'

/**
 * Something of the library that the user can change, even without a connection: what is stored of it stays as the server
 * last described it, and the edits that are still to be delivered are laid over that.
 */
export abstract class EditedObject<Data> extends ObjectWithCore {
  data: Data
  #pending: readonly PendingMutation[] = []

  constructor(core: ObjectWithCore['core'], data: Data) {
    super(core)
    this.data = data
  }

  /** Takes over what the server now says. */
  reload(data: Data): void {
    this.data = data
    this.notifyListeners()
  }

  /** The selected profile's, oldest first. Stored ones never change, so each is read once. */
  protected get pendingMutations(): readonly PendingMutation[] {
    const { store, profileManager } = this.core
    if (!profileManager.selectedProfile) return []
    const { profileId } = profileManager.selectedProfile
    const mutations = store.box(PendingMutation)
    const ids = mutations.query({ profileId, objectId: this.objectId }).findIds()
    const known = new Map(this.#pending.map(mutation => [mutation.id, mutation]))
    this.#pending = ids
      .map(id => known.get(id) ?? mutations.get(id))
      .filter(mutation => mutation !== undefined)
    return this.#pending
  }
}
