/*
 * Keeps the list of tags that a browser shows in step with the tag manager, the downloads and the
 * stored preferences. A setter changes a preference or the private download flag and then calls
 * `rebuild`, which queries the tag manager, narrows the result to downloaded tags if asked, stores
 * it in `tags` and notifies the listeners. Changes reported by the two managers end in the same
 * `rebuild`, so `tags` is replaced as a whole. The listeners added on construction stay registered
 * until `dispose` takes them off.
 */
import { di } from '#common/service_locator.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import type { TagOrdering } from '#src/library/tags/tag_manager.ts'
import type { TagBrowserPreferences } from '#src/preferences/browser_preferences.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import {
  type SyncedBrowserCore,
  type SyncedBrowserSorts,
  SyncedBrowserState,
} from '#src/ui/lists/synced_browser_state.ts'
import { CommonScrollLabels, type ScrollLabelInfo } from '#src/ui/scrolling/scroll_label.ts'

export interface TagBrowserCore extends SyncedBrowserCore, Pick<ObjectCore, 'tagManager'> {
  readonly profileManager: ObjectCore['profileManager'] & {
    readonly profiles: readonly { readonly profileId: string }[]
  }
  readonly downloadManager: Pick<ObjectCore['tagManager'], 'addListener' | 'removeListener'> & {
    isDownloaded(itemId: string): boolean
  }
}

const tagSorts: SyncedBrowserSorts<TagOrdering> = {
  'TagBrowserSort.name': { ordering: 'name', isAscending: true, title: 'name' },
  'TagBrowserSort.dateCreated': { ordering: 'dateCreated', isAscending: false, title: 'dateCreated' },
  'TagBrowserSort.dateModified': { ordering: 'dateModified', isAscending: false, title: 'dateModified' },
}

/** The tags of one profile, and those that all profiles share. */
export class TagBrowserState extends SyncedBrowserState<TagBrowserCore, TagOrdering> {
  /**
   * Only narrows the type. Without `declare` this could become a real field, initialised after
   * `super()` and hiding what the base class had set.
   */
  declare protected readonly settings: TagBrowserPreferences
  tags: readonly Tag[] = []
  #requireIsDownloaded = false

  constructor(core: TagBrowserCore) {
    super(core, di.get(PreferencesManager).tagBrowserPreferences, tagSorts)
    core.tagManager.addListener(this.#follow)
    core.downloadManager.addListener(this.#followDownloads)
    // The list starts out empty, so it has to be filled once here, without waiting for a first
    // change.
    this.rebuild()
  }

  /** Synchronisations come and go by themselves: only one that somebody has pulled for is shown. */
  protected get showsSyncs(): boolean {
    return this.loadInitiation === 'interactive'
  }

  /** Whose tags are listed: the user's own unless somebody else was chosen, whom this server knows. */
  get profileId(): string {
    const { profiles, selectedProfile } = this.core.profileManager
    const chosen = profiles.find(({ profileId }) => profileId === this.settings.profileId)
    // A chosen profile that isn't among `profiles` is passed over but stays in the settings, so it
    // counts again as soon as it is listed. Without a selected profile either, the id is empty.
    return (chosen ?? selectedProfile)?.profileId ?? ''
  }

  set profileId(profileId: string) {
    this.settings.profileId = profileId
    this.rebuild()
  }

  get includeShared(): boolean {
    return this.settings.includeShared
  }

  set includeShared(isIncluded: boolean) {
    this.settings.includeShared = isIncluded
    this.rebuild()
  }

  get hasDownloadedItems(): boolean {
    return this.tags.some(({ objectId }) => this.core.downloadManager.isDownloaded(objectId))
  }

  get requireIsDownloaded(): boolean {
    return this.#requireIsDownloaded
  }

  set requireIsDownloaded(isRequired: boolean) {
    // Setting the same value again neither queries the tags nor notifies anybody.
    if (isRequired === this.#requireIsDownloaded) return
    this.#requireIsDownloaded = isRequired
    this.rebuild()
  }

  scrollLabelOf(index: number): ScrollLabelInfo | undefined {
    const tag = this.tags[index]
    // An index outside the list gives undefined instead of a label.
    return tag && CommonScrollLabels.title(tag.name)
  }

  override rebuild(): void {
    const { profileId, includeShared, ordering, sortIsAscending: isAscending, textFilter: filter } = this
    const { tagManager, downloadManager } = this.core
    const tags = tagManager.browseTags({ profileId, includeShared, ordering, isAscending, filter })
    // The query takes no condition about downloads, so that one is applied to its result.
    this.tags = this.#requireIsDownloaded
      ? tags.filter(({ objectId }) => downloadManager.isDownloaded(objectId))
      : tags
    this.notifyListeners()
  }

  override dispose(): void {
    this.core.tagManager.removeListener(this.#follow)
    this.core.downloadManager.removeListener(this.#followDownloads)
    super.dispose()
  }

  /**
   * An arrow function in a field is one and the same object for `addListener` and
   * `removeListener`; a method bound at each call couldn't be removed again.
   */
  readonly #follow = () => this.rebuild()

  /** Filtering by downloads ends when there are none any more. */
  readonly #followDownloads = () => {
    // This looks at the tags as last listed, so it must come before the rebuild. With the filter
    // on and one tag listed, removing its download clears the flag, and the rebuild then lists
    // tags without regard to downloads.
    if (!this.hasDownloadedItems) this.#requireIsDownloaded = false
    this.rebuild()
  }
}
