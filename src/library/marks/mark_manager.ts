import { setImmediate as nextTurn } from 'node:timers/promises'
import { oneOf } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { AlbumRating, BannedItem, Favorite, LibraryItem, markedObjectIds } from '#src/database/marks.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { bus } from '#src/events/event_bus.ts'
import { ReloadObjectStateEvent } from '#src/library/objects/reload_object_state_event.ts'
import type { MutationType } from '#src/records/edits/mutation_type.ts'
import type { ObjectId } from '#src/records/object_id.ts'
import { BaseCoreObjectStateManager, type StateCore } from './base_core_object_state_manager.ts'

const entities = { Favorite, LibraryItem, BannedItem, AlbumRating }

/** There may be a hundred thousand; the screen gets its turn after so many. */
const mostTogether = 10_000

/**
 * For any thread that has the store open: a profile's marks of one kind, and those that all profiles share. Lists reach
 * another thread ten times as fast as maps.
 */
const readMarks = threadFunction(
  import.meta.url,
  'readMarks',
  (entity: keyof typeof entities, profileId: string | undefined, store: Store) => {
    const owners = [...new Set([undefined, profileId])]
    if (entity !== 'AlbumRating') {
      const marks = store.box(entities[entity])
      return { objectIds: owners.flatMap(owner => markedObjectIds(marks, owner)), ratings: undefined }
    }
    const marks = owners.flatMap(owner => store.box(AlbumRating).query({ profileId: owner }).find())
    return { objectIds: marks.map(({ objectId }) => objectId), ratings: marks.map(({ rating }) => rating) }
  },
)

interface MarkKind<Mark> {
  readonly entity: keyof typeof entities
  /** The edits that are about it, and what each makes of the mark. */
  readonly edits: { readonly [Type in MutationType]?: (edit: PendingMutation) => Mark | undefined }
}

/** What the selected profile says of library objects in one respect, by their ids. */
export abstract class MarkManager<Mark extends boolean | number> extends BaseCoreObjectStateManager {
  readonly #kind: MarkKind<Mark>
  #synced = new Map<string, Mark | undefined>()
  #pending = new Map<string, Mark | undefined>()
  /** What the server reported while the store was read, which may have missed it. */
  #news = new Map<string, Mark | undefined>()

  constructor(core: StateCore, kind: MarkKind<Mark>) {
    super(core)
    this.#kind = kind
  }

  async loadState(): Promise<void> {
    const news = new Map<string, Mark | undefined>()
    this.#news = news
    const stored = await this.readState(readMarks.with(this.#kind.entity, this.profileId))
    if (!stored) return
    const { objectIds, ratings } = stored
    const marks: typeof news = new Map()
    for (const [index, objectId] of objectIds.entries()) {
      marks.set(objectId, (ratings ? ratings[index] : true) as Mark | undefined)
      if (index % mostTogether === mostTogether - 1) await nextTurn()
    }
    if (news !== this.#news) return
    for (const [objectId, mark] of news) marks.set(objectId, mark)
    this.#synced = marks
  }

  /** The later of two edits of one object holds. */
  loadPendingMutations(): void {
    const { edits } = this.#kind
    const waiting = this.core.store
      .box(PendingMutation)
      .query({ dbMutationType: oneOf(Object.keys(edits)), profileId: this.profileId })
      .find()
    this.#pending = new Map(waiting.map(edit => [edit.objectId, edits[edit.mutationType]!(edit)]))
  }

  protected markOf(objectId: string): Mark | undefined {
    return this.#pending.get(objectId) ?? this.#synced.get(objectId)
  }

  protected get hasMarks(): boolean {
    const isMarked = (objectId: string) => Boolean(this.markOf(objectId))
    return this.#pending.keys().some(isMarked) || this.#synced.keys().some(isMarked)
  }

  /** Takes over an edit at once. False when it is another profile's. */
  protected setPending(profileId: string | undefined, objectId: string, mark: Mark): boolean {
    if (profileId !== this.profileId) return false
    this.#pending.set(objectId, mark)
    return true
  }

  /** Takes over what the server says. */
  protected setSynced(object: ObjectId, mark: Mark | undefined): void {
    for (const marks of [this.#synced, this.#news]) marks.set(object.objectId, mark)
    bus.emit(new ReloadObjectStateEvent(object))
  }
}
