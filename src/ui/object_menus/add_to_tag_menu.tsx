import { ChangeNotifier } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import { S } from '#src/l10n/s.ts'
import type { LibraryObject } from '#src/library/objects/library_object.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import type { TagItem } from '#src/records/collection_items.ts'
import type { MetadataObject } from '#src/records/metadata.ts'
import { StringInputModal } from '#src/ui/drawers/string_input_modal.tsx'
import { divider, isPageStillOpen, restingHeading, rowForId } from '#src/ui/menus/common_list_menu_items.tsx'
import { ListMenu, type ListMenuItem } from '#src/ui/menus/list_menu.tsx'
import { checkboxItem, resetItem } from '#src/ui/menus/switch_items.tsx'
import { ToastBar } from '#src/ui/toasts/toasts.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

type TaggedObject = Pick<LibraryObject<unknown, MetadataObject>, 'toObjectId'>

/** Which tags some things are to have. Nothing is written before `save`. */
class TagSelection extends ChangeNotifier {
  readonly #core: ObjectCore
  readonly #items: readonly TagItem[]
  /** What was chosen since the menu was opened or reset, also when it is as before again. */
  readonly #chosen = new Map<string, boolean>()

  constructor(core: ObjectCore, objects: readonly TaggedObject[]) {
    super()
    this.#core = core
    this.#items = objects.map(object => ({ ...object.toObjectId(), imageUri: undefined }))
  }

  get hasChanges(): boolean {
    return this.#chosen.size > 0
  }

  get tags(): readonly Tag[] {
    const { tagManager, profileManager } = this.#core
    return tagManager.browseTags({ profileId: profileManager.selectedProfile?.profileId ?? '' })
  }

  /** As chosen, or else whether all of the things have the tag now. */
  has(tag: Tag): boolean {
    return this.#chosen.get(tag.objectId) ?? this.#items.every(item => tag.containsItem(item))
  }

  choose(tag: Tag, isOn: boolean): void {
    this.#chosen.set(tag.objectId, isOn)
    this.notifyListeners()
  }

  reset(): void {
    this.#chosen.clear()
    this.notifyListeners()
  }

  /** At once, with the things in it. */
  create(name: string): void {
    if (!this.#core.profileManager.selectedProfile) return
    this.#core.tagManager.createTag(name, { items: this.#items })
    this.notifyListeners()
  }

  save(): void {
    for (const tag of this.tags) {
      const isOn = this.#chosen.get(tag.objectId)
      if (isOn === undefined) continue
      const missing = this.#items.filter(item => !tag.containsItem(item))
      if (isOn && missing.length > 0) tag.addItems(missing)
      if (isOn) continue
      for (const item of this.#items) if (tag.containsItem(item)) tag.removeItem(item.objectId)
    }
  }
}

/** The tags of the profile, with a box to tick for each. What was ticked is written when the menu is left. */
export const AddToTagMenu = {
  show(context: ViewContext, core: ObjectCore, objects: readonly TaggedObject[]): void {
    const s = S.of(context)
    const selection = new TagSelection(core, objects)
    const items = (): ListMenuItem[] => [
      restingHeading(s.addToTag, 'tag'),
      divider,
      rowForId(
        context,
        'newTag',
        drawer => {
          unawaited(askForTag(drawer, selection), 'a new tag')
          return false
        },
        { highlightValue: true, isRoomy: true },
      ),
      ...selection.tags.map(tag =>
        checkboxItem({
          automationId: `tag_${tag.objectId}`,
          text: tag.name,
          isOn: selection.has(tag),
          onSwitched: isOn => selection.choose(tag, isOn),
        }),
      ),
      // So that the last one can be scrolled clear of what is pinned below.
      { type: 'view', content: <View style={{ height: 92 }} /> },
    ]
    const finish = async () => {
      await ListMenu.showWithListMenuItemsBuilder(context, items, {
        listenable: selection,
        pinnedItemsBuilder: () => (selection.hasChanges ? [resetItem(() => selection.reset())] : []),
      })
      if (!selection.hasChanges) return
      selection.save()
      if (isPageStillOpen(context)) ToastBar.showInfoToast(context, s.tagsSaved, 'tag')
    }
    unawaited(finish(), 'tagging')
  },
}

async function askForTag(drawer: ViewContext, selection: TagSelection): Promise<void> {
  const s = S.of(drawer)
  const options = { confirmationString: s.create, hintText: s.newTagNameHint }
  const name = await new StringInputModal(s.createTag, options).show(drawer)
  if (name) selection.create(name)
}
