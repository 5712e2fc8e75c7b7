import { unawaited } from '#common/failures.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import type { TagData } from '#src/database/tag_data.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { EditedObject } from '#src/library/edits/edited_object.ts'
import { Newest } from '#src/library/edits/newest.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { TagItem } from '#src/records/collection_items.ts'
import type { MutationType } from '#src/records/edits/mutation_type.ts'

/** The server has heard of a changed tag: pages that show tags can be loaded anew. */
export class TagEvent extends Event<undefined> {
  constructor() {
    super('tag.event')
  }
}

/** Stores an edit of a tag at once, and tells of it when the server knows. */
export function recordTagMutation(core: ObjectCore, mutation: PendingMutation): void {
  const told = core.mutationsManager.handleMutation(mutation).then(() => bus.emit(new TagEvent()))
  unawaited(told, `synchronising of ${mutation.mutationType}`)
}

/** A tag with the edits made on the phone. Only `TagManager.getOrCreateTag` makes one. */
export class Tag extends EditedObject<TagData> {
  #isGone = false

  override get objectId(): string {
    return this.data.tagId
  }

  override get objectType() {
    return 'tag' as const
  }

  get name(): string {
    return Newest.ofType(this.pendingMutations, 'changeTagName')?.name ?? this.data.name
  }

  get items(): readonly TagItem[] {
    return this.#editedItems ?? this.data.items
  }

  get itemCount(): number {
    return this.#editedItems?.length ?? this.data.itemCount
  }

  /** Whose it is; none when it is shared by all profiles. */
  get tagProfileId(): string | undefined {
    return Newest.value(this.pendingMutations, 'newProfileId') ?? this.data.profileId
  }

  /** On the phone, for good. */
  get isDeleted(): boolean {
    return this.#isGone || Newest.ofType(this.pendingMutations, 'deleteTag') !== undefined
  }

  containsItem({ objectType, objectId }: Pick<TagItem, 'objectType' | 'objectId'>): boolean {
    return this.items.some(item => item.objectId === objectId && item.objectType === objectType)
  }

  /** The server has it no more. */
  markAsGone(): void {
    this.#isGone = true
    this.notifyListeners()
  }

  delete(): void {
    this.#edit('deleteTag')
  }

  changeName(name: string): void {
    this.#edit('changeTagName', { name })
  }

  addItem(item: TagItem): void {
    this.addItems([item])
  }

  addItems(items: readonly TagItem[]): void {
    this.#changeItems([...this.items, ...items])
  }

  removeItem(objectId: string): void {
    this.#changeItems(this.items.filter(item => item.objectId !== objectId))
  }

  override toString(): string {
    return `Tag[id=${this.objectId}, name=${this.name}, itemCount=${this.itemCount}]`
  }

  get #editedItems(): TagItem[] | undefined {
    return Newest.items(this.pendingMutations)
  }

  #changeItems(items: TagItem[]): void {
    this.#edit('updateTagItems', { items, itemsBefore: [...this.items] })
  }

  #edit(mutationType: MutationType, details: Partial<PendingMutation> = {}): void {
    const { core, objectId, objectType, profileId } = this
    recordTagMutation(
      core,
      new PendingMutation({ ...details, objectId, objectType, profileId, mutationType }),
    )
    this.notifyListeners()
    core.tagManager.notifyListeners()
  }
}
