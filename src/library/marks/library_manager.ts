import { Subject } from 'rxjs'
import type { JsonObject } from '#common/json_records.ts'
import { di } from '#common/service_locator.ts'
import type { Store } from '#platform/object_store/store.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { StoreBackgroundOpQueueManager } from '#src/database/store_background_op_queue_manager.ts'
import { readPage } from '#src/database/stored_page.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { ObjectId } from '#src/records/object_id.ts'
import { PageCache } from '#src/server_answers/page_cache.ts'
import type { StateCore } from './base_core_object_state_manager.ts'
import { MarkManager } from './mark_manager.ts'

/** For any thread: how many tracks the phone's copy of the page that lists all tracks has. */
const countTracks = threadFunction(import.meta.url, 'countTracks', (pageKey: string, store: Store) => {
  const isList = ({ type }: { type?: string | undefined }) =>
    type?.startsWith('page.trackbrowser.items.sorted')
  const list = readPage(pageKey, store)?.fragments.find(isList)?.jsonData as
    | { primarySort: unknown[]; fallbackSort?: unknown[] }
    | undefined
  return list && list.primarySort.length + (list.fallbackSort?.length ?? 0)
})

/** What the selected profile has in its library. */
export class LibraryManager extends MarkManager<boolean> {
  readonly #changes = new Subject<void>()
  readonly changes = this.#changes.asObservable()

  constructor(core: StateCore) {
    super(core, {
      entity: 'LibraryItem',
      edits: { addToLibrary: () => true, removeFromLibrary: () => false },
    })
  }

  get hasLibraryItems(): boolean {
    return this.hasMarks
  }

  /** Of the selected profile; none when nobody is selected or the phone doesn't know. */
  async libraryTracksCount(): Promise<number | undefined> {
    const { profileId } = this
    if (profileId === undefined) return undefined
    const browseSettings = di.get(PreferencesManager).browseSettings.toJSON()
    const parameters: JsonObject = { profileId, browseSettings, version: 2 }
    const key = PageCache.cacheKey('/pages/trackbrowser', parameters)
    return StoreBackgroundOpQueueManager.executeOperation(
      this.core.store,
      countTracks.with(key),
      'generalQueryOp',
    )
  }

  isInLibrary(objectId: string): boolean {
    return this.markOf(objectId) === true
  }

  /** Known to have been taken out of it; of what was never there nothing is known. */
  hasLeftLibrary(objectId: string): boolean {
    return this.markOf(objectId) === false
  }

  pendingAddToLibrary(profileId: string | undefined, objectId: string): void {
    if (this.setPending(profileId, objectId, true)) this.#changes.next()
  }

  pendingRemoveFromLibrary(profileId: string | undefined, objectId: string): void {
    if (this.setPending(profileId, objectId, false)) this.#changes.next()
  }

  addToLibrary(profileId: string | undefined, object: ObjectId): void {
    this.#sync(profileId, object, true)
  }

  removeFromLibrary(profileId: string | undefined, object: ObjectId): void {
    this.#sync(profileId, object, false)
  }

  /** To be called when the server's marks are about to be taken over. Edits that it hasn't heard of stay. */
  clearPendingLibraryItems(): void {
    this.loadPendingMutations()
  }

  /** A library without a profile is everybody's. */
  #sync(profileId: string | undefined, object: ObjectId, isInLibrary: boolean): void {
    if (profileId !== undefined && profileId !== this.profileId) return
    this.setSynced(object, isInLibrary)
    this.#changes.next()
  }
}
