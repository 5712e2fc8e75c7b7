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
    this.#edits = []
    this.notifyListeners()
  }

  override notifyListeners(): void {
    this.#readEdits()
    super.notifyListeners()
  }

  /** The selected profile's, oldest first. */
  protected get pendingMutations(): readonly PendingMutation[] {
    this.#readEdits()
    return this.#edits
  }

  /** What has been delivered goes on counting until `reload`, or the next edit would be made of an old state. */
  #readEdits(): void {
    const { store, profileManager } = this.core
    const profileId = profileManager.selectedProfile?.profileId
    const edits = this.#edits.filter(edit => edit.profileId === profileId)
    if (profileId !== undefined) {
      const mutations = store.box(PendingMutation)
      const known = new Set(edits.map(({ id }) => id))
      for (const id of mutations.query({ profileId, objectId: this.objectId }).findIds()) {
        const edit = known.has(id) ? undefined : mutations.get(id)
        if (edit) edits.push(edit)
      }
    }
    this.#edits = edits
  }
}
