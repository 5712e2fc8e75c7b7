/*
 * Keeps the listen-later list of the selected profile in memory, in two layers with the same keys:
 * the stored entries and, over them, the edits made on the phone. Reading merges the two, and an
 * edit wins. Reports from the server go to the lower layer and are also remembered for a read in
 * progress; edits go to the upper one. The base class loads both layers at the start and whenever
 * another profile is selected.
 */
import { Subject } from 'rxjs'
import { clock } from '#common/clock.ts'
import { di } from '#common/service_locator.ts'
import { oneOf } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { ListenLaterItem } from '#src/database/listen_later_item.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { bus } from '#src/events/event_bus.ts'
import { recordMutation } from '#src/library/edits/edit_object.ts'
import {
  BaseCoreObjectStateManager,
  type StateCore,
} from '#src/library/marks/base_core_object_state_manager.ts'
import type { CoreObjects } from '#src/library/objects/core_objects_manager.ts'
import { type ObjectCore, selectedProfileId } from '#src/library/objects/object_core.ts'
import { ReloadObjectStateEvent } from '#src/library/objects/reload_object_state_event.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { ListenLaterStatus } from '#src/records/listen_later_status.ts'
import { ObjectId, type ObjectType } from '#src/records/object_id.ts'
import type { ObjectIdProfile } from './listen_later_json.ts'
import type { ListenLaterObject } from './listen_later_object.ts'

/**
 * Without a profile it gives an empty list and runs no query.
 */
const readItems = threadFunction(
  import.meta.url,
  'readItems',
  (profileId: string | undefined, store: Store) =>
    profileId === undefined ? [] : store.box(ListenLaterItem).query({ profileId }).find(),
)

/**
 * Entries of other kinds may be stored, but `#entries` skips them, so they are neither shown nor
 * cleared.
 */
const listedTypes = ['album', 'track', 'artist'] as const
type ListedType = (typeof listedTypes)[number]
type ListedObject = CoreObjects[ListedType] & ListenLaterObject

/**
 * The kind is part of the key because an album and a track may have the same id: "album :: 1 ::
 * me" is not "track :: 1 :: me".
 */
const keyOf = ({ objectType, objectId, profileId }: ObjectIdProfile) =>
  `${objectType} :: ${objectId} :: ${profileId}`

const newItem = ({ objectId, objectType, profileId }: ObjectIdProfile, timestamp: Date) =>
  new ListenLaterItem({ objectId, objectType, profileId, timestamp })

/** What the selected profile wants to hear later. Its listeners hear of every change of the list. */
export class ListenLaterManager extends BaseCoreObjectStateManager<
  StateCore & Pick<ObjectCore, 'objects' | 'mutationsManager'>
> {
  /**
   * By `keyOf`. `markAllAsUnplayed` also changes the status of these items in place.
   */
  #stored = new Map<string, ListenLaterItem>()
  /** What the server reported while the store was read, which may have missed it; none for what was removed. */
  #news = new Map<string, ListenLaterItem | undefined>()
  /** What was added on the phone; none for what was removed there. */
  #pending = new Map<string, ListenLaterItem | undefined>()
  /** Until it ends, nobody knows what is on the list. */
  #reading: Promise<void> = Promise.resolve()
  /**
   * Fires for reports from the server alone, whereas the listeners of the manager hear of edits on
   * the phone too.
   */
  readonly #itemsChanged = new Subject<void>()
  /** Tells that a synchronisation has changed the list. */
  readonly itemsChanged = this.#itemsChanged.asObservable()

  /** Whether to explain to the user what this is for. */
  get hasUsedListenLater(): boolean {
    const { profileSettings } = di.get(PreferencesManager).profilePreferences
    const settings = this.profileId === undefined ? undefined : profileSettings[this.profileId]
    // A setting of false stands. Only when there is no setting do the pending edits decide, and
    // among them removals don't count.
    return settings?.hasUsedListenLater ?? this.#pending.values().some(item => item !== undefined)
  }

  loadState(): Promise<void> {
    // Set before anything is awaited, so whoever asks for the list right after this call waits for
    // this read.
    this.#reading = this.#readStored()
    return this.#reading
  }

  async #readStored(): Promise<void> {
    const news = new Map<string, ListenLaterItem | undefined>()
    // Has to be in place before the read starts, or a report that arrives meanwhile would be lost
    // when the result replaces `#stored`.
    this.#news = news
    const items = await this.readState(readItems.with(this.profileId))
    // A later read has taken over and will fill the map. An empty list isn't caught here, so it
    // does replace the old entries.
    if (!items) return
    this.#stored = new Map(items.map(item => [keyOf(item), item]))
    // For example, the store still had "older" when it was read, but its removal was reported
    // since: the key is in `news` without an item, and the entry is deleted again.
    for (const [key, item] of news) this.#setStored(key, item)
    this.notifyListeners()
  }

  loadPendingMutations(): void {
    this.clearPendingItems()
    this.notifyListeners()
  }

  /** To be called when the server's list is about to be taken over. Edits that it hasn't heard of stay. */
  clearPendingItems(): void {
    const edits = this.core.store
      .box(PendingMutation)
      .query({
        dbMutationType: oneOf(['addListenLaterItem', 'removeListenLaterItem']),
        profileId: this.profileId,
      })
      .find() as (PendingMutation & ObjectIdProfile)[]
    // Replaces the whole map, so an edit that is no longer waiting stops hiding the stored entry.
    // If an entry has several edits, the last one found counts. Listeners aren't told here;
    // `loadPendingMutations` does that.
    this.#pending = new Map(
      edits.map(edit => {
        const { mutationType, timestamp } = edit
        const isAdded = mutationType === 'addListenLaterItem'
        // The time of the edit is kept, so a restart doesn't change the order of the list.
        return [keyOf(edit), isAdded ? newItem(edit, new Date(timestamp)) : undefined]
      }),
    )
  }

  /** Newest first. What can't be found isn't there. */
  async listenLaterObjects(profileId: string): Promise<ListedObject[]> {
    const entries = await this.#entries(profileId)
    // The objects are read side by side, but the results keep the order of the entries.
    const objects = await Promise.all(
      entries.map(({ type, objectId }) =>
        this.core.objects.readObject(type, objectId, { fetchOnDemand: true }),
      ),
    )
    return objects.filter(object => object !== undefined)
  }

  async #entries(profileId: string): Promise<{ type: ListedType; objectId: string }[]> {
    // A failed read isn't raised here: the list is then made of what the maps already hold.
    await this.#reading.catch(() => {})
    // For a key in both maps the pending value wins. Removed entries may be filtered out only
    // after the merge, or the stored entry would show up again.
    return [...new Map([...this.#stored, ...this.#pending]).values()]
      .filter(item => item !== undefined)
      .filter(item => item.profileId === profileId)
      .sort((a, b) => b.timestamp.getTime() - a.timestamp.getTime())
      .flatMap(({ objectType, objectId }) => {
        const type = listedTypes.find(listed => listed === objectType)
        return type ? [{ type, objectId }] : []
      })
  }

  getStatus(objectId: string, objectType: ObjectType): ListenLaterStatus | undefined {
    if (this.profileId === undefined) return undefined
    const key = keyOf({ objectType, objectId, profileId: this.profileId })
    // `has` tells a pending removal from no edit at all. With `??` a removed entry would fall back
    // to its stored status.
    return (this.#pending.has(key) ? this.#pending.get(key) : this.#stored.get(key))?.status
  }

  pendingAddToListenLater(objectId: string, objectType: ObjectType, profileId: string): void {
    const entry = { objectId, objectType, profileId }
    this.#setPending(entry, newItem(entry, new Date(clock.now())))
  }

  pendingRemoveFromListenLater(objectId: string, objectType: ObjectType, profileId: string): void {
    this.#setPending({ objectId, objectType, profileId }, undefined)
  }

  /** Takes over what the server says of an entry. */
  updateListenLaterItem(item: ListenLaterItem): void {
    this.#sync(item, item)
  }

  removeListenLaterItem(entry: ObjectIdProfile): void {
    this.#sync(entry, undefined)
  }

  /** Also of what can't be shown without a connection. */
  async clearAll(): Promise<void> {
    const profileId = selectedProfileId(this.core)
    const entries = await this.#entries(profileId)
    // Only the last edit asks for a synchronisation: of four entries, three are recorded with
    // false and one with true. An empty list records nothing.
    for (const [index, { type, objectId }] of entries.entries()) {
      const edit = { objectType: type, objectId, profileId, mutationType: 'removeListenLaterItem' } as const
      // Set directly and not through `#setPending`, which would tell the listeners once for each
      // entry.
      this.#pending.set(keyOf(edit), undefined)
      recordMutation(this.core, new PendingMutation(edit), { sync: index === entries.length - 1 })
      this.core.objects.cached(type, objectId)?.notifyListeners()
    }
    this.notifyListeners()
  }

  async markAllAsUnplayed(): Promise<void> {
    const profileId = selectedProfileId(this.core)
    const objects = await this.listenLaterObjects(profileId)
    const played = objects.filter(object => object.getStatus() === 'played')
    for (const object of played) {
      const item = this.#stored.get(keyOf({ ...object.toObjectId(), profileId }))
      // `markAsUnplayed` only records the edit and adds nothing to `#pending`, so the status that
      // is shown has to change here. The timestamp stays, and with it the place in the list.
      if (item) item.status = 'listenLater'
      object.markAsUnplayed(object === played.at(-1))
    }
    this.notifyListeners()
  }

  #setPending(entry: ObjectIdProfile, item: ListenLaterItem | undefined): void {
    // The maps hold the selected profile alone; an edit for another one leaves them as they are.
    if (entry.profileId !== this.profileId) return
    this.#pending.set(keyOf(entry), item)
    this.notifyListeners()
  }

  #setStored(key: string, item: ListenLaterItem | undefined): void {
    if (item) this.#stored.set(key, item)
    else this.#stored.delete(key)
  }

  /**
   * Both maps are changed before anyone is told, so that whoever reacts finds the new status. An
   * entry of an unknown kind is still stored and announced, only without the event for its object.
   */
  #sync(entry: ObjectIdProfile, item: ListenLaterItem | undefined): void {
    if (entry.profileId !== this.profileId) return
    this.#setStored(keyOf(entry), item)
    this.#news.set(keyOf(entry), item)
    // Others have one kind or another that this version doesn't know.
    const object = ObjectId.safeParse(entry).data
    if (object) bus.emit(new ReloadObjectStateEvent(object))
    this.#itemsChanged.next()
    this.notifyListeners()
  }
}
