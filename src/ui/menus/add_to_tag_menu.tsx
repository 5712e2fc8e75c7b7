/*
 * Lets the user tick which tags a set of library objects should have. The menu builds its rows
 * from a `TagSelection`, which lays the ticks made so far over what the tags contain now, and each
 * tick or reset asks the drawer to build its rows again. Once the menu has closed, `save` writes
 * the differences and a toast confirms them. New tags are the exception: they are created straight
 * away and are no part of the pending choices.
 */
import { unawaited } from '#common/failures.ts'
import { PrimaryDrawerMenu } from '#src/design_system/controls/drawer_menus.tsx'
import type { IdentifierMenuItemPair } from '#src/design_system/controls/menu_items.tsx'
import { PrimaryDrawerRebuildRequestNotification } from '#src/design_system/controls/primary_drawer.tsx'
import { S } from '#src/l10n/s.ts'
import type { LibraryObject } from '#src/library/objects/library_object.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import type { TagItem } from '#src/records/collection_items.ts'
import type { MetadataObject } from '#src/records/metadata.ts'
import { StringInputModal } from '#src/ui/prompts/string_input_modal.tsx'
import { ToastBar } from '#src/ui/prompts/toasts.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { checkboxRow, headingRow, pinnedResetRow, separatorRow, textRow } from './activity_rows.tsx'

type TaggedObject = Pick<LibraryObject<unknown, MetadataObject>, 'toObjectId'>

/** Which tags some things are to have. Nothing is written before `save`. */
export class TagSelection {
  readonly #core: ObjectCore
  readonly #items: readonly TagItem[]
  /** What was chosen since the menu was opened or reset, also when it is as before again. */
  readonly #chosen = new Map<string, boolean>()

  constructor(core: ObjectCore, objects: readonly TaggedObject[]) {
    this.#core = core
    // Fixed when the menu opens, so later steps work on the same things throughout.
    this.#items = objects.map(object => ({ ...object.toObjectId(), imageUri: undefined }))
  }

  get hasChanges(): boolean {
    // Ticking a box and unticking it again still counts, so the reset row stays until `reset`
    // empties the map.
    return this.#chosen.size > 0
  }

  get tags(): readonly Tag[] {
    // Asked for anew at each use, so a tag that has just been created can turn up at the next
    // rebuild.
    const { tagManager, profileManager } = this.#core
    return tagManager.browseTags({ profileId: profileManager.selectedProfile?.profileId ?? '' })
  }

  /** As chosen, or else whether all of the things have the tag now. */
  has(tag: Tag): boolean {
    // A choice of false holds too, since only undefined falls through to the tags. If two of three
    // things have the tag and nothing was chosen, the box is empty.
    return this.#chosen.get(tag.objectId) ?? this.#items.every(item => tag.containsItem(item))
  }

  choose(tag: Tag, isOn: boolean): void {
    // Kept by id and not by object, so the choice still applies when `tags` returns other objects
    // for the same tags.
    this.#chosen.set(tag.objectId, isOn)
  }

  reset(): void {
    this.#chosen.clear()
  }

  /** At once, with the things in it. */
  create(name: string): void {
    // An empty name, or no selected profile, creates nothing and gives no message. The new tag
    // isn't entered in `#chosen`, so a reset doesn't undo it.
    if (name && this.#core.profileManager.selectedProfile)
      this.#core.tagManager.createTag(name, { items: this.#items })
  }

  save(): void {
    // Goes through the tags that exist now, so a choice for one deleted in the meantime is passed
    // over.
    for (const tag of this.tags) {
      const isOn = this.#chosen.get(tag.objectId)
      if (isOn === undefined) continue
      // Only differences are written. With the tag on two of three things, ticking it adds the
      // third alone; if all three have it, nothing is added.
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
    const selection = new TagSelection(core, objects)
    const menu = new PrimaryDrawerMenu({
      itemsBuilder: inside => itemsOf(inside, selection),
      getMenuItemsPinnedAtBottom: () => (selection.hasChanges ? [pinnedResetRow(S.of(context).reset)] : []),
      selectionHandler: (identifier, _, inside) => {
        if (identifier === 'Id_Reset') selection.reset()
        if (identifier === 'Id_NewTag') unawaited(askForTag(inside, selection), 'a new tag')
        // Shows a reset at once. For a new tag it comes too early, as the prompt is still open, so
        // `askForTag` asks for another rebuild when it is done.
        rebuild(inside)
        return false
      },
    })
    const finish = async () => {
      // Resolves when the menu is over, so everything below sees the final choices.
      await menu.show(context)
      if (!selection.hasChanges) return
      // Comes before the check of `mounted`, so the choices are written even if the page has gone;
      // only the toast needs the page.
      selection.save()
      const leadingIcon = <Icon code={0xf186} />
      if (context.mounted) new ToastBar('info', { title: S.of(context).tagsSaved, leadingIcon }).show(context)
    }
    unawaited(finish(), 'tagging')
  },
}

const rebuild = (inside: ViewContext) => inside.notify(new PrimaryDrawerRebuildRequestNotification())

function itemsOf(inside: ViewContext, selection: TagSelection): IdentifierMenuItemPair[] {
  const s = S.of(inside)
  return [
    headingRow(s.addToTag, 0xf186),
    separatorRow,
    textRow('Id_NewTag', s.newTagDots, 0xf105, { isNew: true }),
    ...selection.tags.map(tag =>
      checkboxRow({
        automationId: `tag_${tag.objectId}`,
        text: tag.name,
        isOn: selection.has(tag),
        onSwitched: isOn => {
          selection.choose(tag, isOn)
          // The tick is drawn from the selection, and the first choice also brings up the pinned
          // reset row.
          rebuild(inside)
        },
      }),
    ),
    // So that the last one can be scrolled clear of what is pinned below.
    {
      identifier: '',
      tappingEnabled: false,
      padding: separatorRow.padding!,
      item: <View style={{ height: 56 }} />,
    },
  ]
}

async function askForTag(inside: ViewContext, selection: TagSelection): Promise<void> {
  const s = S.of(inside)
  const options = { confirmationString: s.create, hintText: s.newTagNameHint }
  const name = await new StringInputModal(s.createTag, options).show(inside)
  // The prompt ended without a name, so there is nothing to create or redraw.
  if (name === undefined) return
  selection.create(name)
  rebuild(inside)
}
