import { ChangeNotifier } from '#common/change_notifier.ts'
import { toJsonText } from '#common/json_records.ts'
import { random } from '#common/random.ts'
import { SortKey } from '#common/sort_key.ts'
import { missingTime, sortedBy } from '#common/sorted_by.ts'
import { anyOf } from '#platform/object_store/conditions.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { TagData } from '#src/database/tag_data.ts'
import { type ObjectCore, selectedProfileId } from '#src/library/objects/object_core.ts'
import { lacksEntries, type TagItem } from '#src/records/collection_items.ts'
import { TagJson } from '#src/server_answers/tag_json.ts'
import { StoredTags, TagNotFound } from './stored_tags.ts'
import { recordTagMutation, Tag } from './tag.ts'

const tagOrderings = ['name', 'dateCreated', 'dateModified'] as const
export type TagOrdering = (typeof tagOrderings)[number]

export interface TagBrowserSpec {
  /** Whose tags to list. */
  readonly profileId: string
  /** Also those that belong to all profiles. */
  readonly includeShared?: boolean
  /** A part of the names to be listed. */
  readonly filter?: string | undefined
  readonly ordering?: TagOrdering
  readonly isAscending?: boolean
}

/** Finds, lists and makes tags. There is one object for each id, which all who show it share. */
export class TagManager extends ChangeNotifier {
  readonly #core: ObjectCore
  readonly #tags = new Map<string, Tag>()

  /** Asks the `Core` for nothing before the first call. */
  constructor(core: ObjectCore) {
    super()
    this.#core = core
  }

  getOrCreateTag(record: TagData): Tag {
    const items = lacksEntries(record) ? this.#knownItems(record.tagId) : record.items
    const data = new TagData({ ...record, items })
    const known = this.#tags.get(data.tagId)
    if (known) {
      if (toJsonText(TagJson, known.data) !== toJsonText(TagJson, data)) known.reload(data)
      return known
    }
    const tag = new Tag(this.#core, data)
    this.#tags.set(data.tagId, tag)
    return tag
  }

  /** None when the phone doesn't have it. One that was just deleted may still be there. */
  findTag(tagId: string): Tag | undefined {
    const known = this.#tags.get(tagId)
    if (known) return known
    const created = this.#created().find(tag => tag.tagId === tagId)
    const data = created ?? StoredTags.get(tagId, this.#core.store.box(TagData))
    return data && this.getOrCreateTag(data)
  }

  /** Fails with a `TagNotFound` when there is none. */
  getTag(tagId: string): Tag {
    const tag = this.findTag(tagId)
    if (!tag) throw new TagNotFound(tagId)
    return tag
  }

  browseTags(spec: TagBrowserSpec): Tag[] {
    const { profileId, includeShared = true, filter = '', ordering = 'name', isAscending = true } = spec
    const shared = includeShared ? [{ profileId: undefined }] : []
    const stored = this.#core.store
      .box(TagData)
      .query(anyOf({ profileId }, ...shared))
      .find()
    const tags = [...stored, ...this.#created()].map(data => this.getOrCreateTag(data))
    const deletedIds = new Set(
      this.#core.store.box(PendingMutation).query({ dbMutationType: 'deleteTag' }).values('objectId'),
    )
    const wanted = filter.toLowerCase()
    const accepted = [...new Set(tags)].filter(
      ({ objectId, tagProfileId, name }) =>
        !deletedIds.has(objectId) &&
        (tagProfileId === profileId || (includeShared && tagProfileId === undefined)) &&
        name.toLowerCase().includes(wanted),
    )
    const keys: Record<TagOrdering, (tag: Tag) => string> = {
      name: ({ name }) => SortKey.get(name),
      dateCreated: ({ data }) => data.creationTime ?? missingTime(isAscending),
      dateModified: ({ data }) => data.modificationTime ?? missingTime(isAscending),
    }
    return sortedBy(accepted, keys[ordering], isAscending)
  }

  /** For the selected profile. */
  createTag(name: string, { items = [] }: { items?: readonly TagItem[] } = {}): void {
    const mutation = new PendingMutation({
      mutationType: 'createTag',
      objectId: `53:1:${random.uuid()}`,
      objectType: 'tag',
      profileId: selectedProfileId(this.#core),
      name,
      items: [...items],
    })
    recordTagMutation(this.#core, mutation)
    this.notifyListeners()
  }

  /** After these tags have been stored anew, or removed; all that were stored unless it says otherwise. */
  notifyChanged(tagIds: readonly string[] = this.#storedIds()): void {
    const tags = this.#core.store.box(TagData)
    for (const tagId of tagIds) {
      const known = this.#tags.get(tagId)
      const data = StoredTags.get(tagId, tags)
      if (data) known?.reload(data)
      else if (known) {
        this.#tags.delete(tagId)
        known.markAsGone()
      }
    }
    this.notifyListeners()
  }

  /** Without those made on the phone of which no synchronisation has told yet. */
  #storedIds(): string[] {
    return [...this.#tags.values()].filter(({ data }) => data.id !== 0).map(({ objectId }) => objectId)
  }

  #knownItems(tagId: string): TagItem[] {
    const known = this.#tags.get(tagId)?.data
    const data = known?.items.length ? known : StoredTags.get(tagId, this.#core.store.box(TagData))
    return data?.items ?? []
  }

  /** What was made on the phone, as the server will describe it. */
  #created(): TagData[] {
    const creations = this.#core.store.box(PendingMutation).query({ dbMutationType: 'createTag' }).find()
    return creations.map(({ objectId, name = '', items = [], newProfileId, profileId, timestamp }) => {
      return new TagData({
        tagId: objectId,
        name,
        items: items as TagItem[],
        itemCount: items.length,
        profileId: newProfileId ?? profileId,
        modificationTime: timestamp,
      })
    })
  }
}
