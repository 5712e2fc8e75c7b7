/*
 * Holds which objects the selected profile has as favourites, as `true` or `false` marks in the
 * maps of `MarkManager`, and signals on `changes` when they may have moved. An edit on the phone
 * enters through the pending methods and a server report through `#sync`; lookups prefer the
 * pending mark. The signal carries no value, so subscribers have to ask again.
 */
import { Subject } from 'rxjs'
import { localContentSource } from '#src/records/content_source.ts'
import type { ObjectId } from '#src/records/object_id.ts'
import type { StateCore } from './base_core_object_state_manager.ts'
import { MarkManager } from './mark_manager.ts'

/** The favourites of the selected profile. */
export class FavoriteManager extends MarkManager<boolean> {
  readonly #changes = new Subject<void>()
  readonly changes = this.#changes.asObservable()

  constructor(core: StateCore) {
    super(core, { entity: 'Favorite', edits: { favorite: () => true, unFavorite: () => false } })
  }

  get hasFavorites(): boolean {
    return this.hasMarks
  }

  isFavorite(objectId: string): boolean {
    return this.markOf(objectId) === true
  }

  canFavorite({ source }: { readonly source?: string | undefined }): boolean {
    return source === localContentSource
  }

  pendingAddFavorite(profileId: string | undefined, objectId: string): void {
    if (this.setPending(profileId, objectId, true)) this.#changes.next()
  }

  pendingRemoveFavorite(profileId: string | undefined, objectId: string): void {
    if (this.setPending(profileId, objectId, false)) this.#changes.next()
  }

  addFavorite(profileId: string | undefined, object: ObjectId): void {
    this.#sync(profileId, object, true)
  }

  removeFavorite(profileId: string | undefined, object: ObjectId): void {
    this.#sync(profileId, object, false)
  }

  /** To be called when the server's marks are about to be taken over. Edits that it hasn't heard of stay. */
  clearPendingFavorites(): void {
    // Goes through `super` to pass by the override below, so the pending marks are read anew
    // without a signal on `changes`.
    super.loadPendingMutations()
  }

  override async loadState(): Promise<void> {
    await super.loadState()
    this.#changes.next()
  }

  override loadPendingMutations(): void {
    super.loadPendingMutations()
    this.#changes.next()
  }

  #sync(profileId: string | undefined, object: ObjectId, isFavorite: boolean): void {
    // Unlike in `LibraryManager`, a report without a profile is dropped while one is selected.
    if (profileId !== this.profileId) return
    this.setSynced(object, isFavorite)
    this.#changes.next()
  }
}
