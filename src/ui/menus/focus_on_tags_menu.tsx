/*
 * Shows a drawer with a switch for each tag of the selected profile and a link that clears them.
 * The set made in show is the one state behind it: the switches and the link change it, then
 * report the whole selection through onChanged.
 */
import { unawaited } from '#common/failures.ts'
import { PrimaryDrawerMenu } from '#src/design_system/controls/drawer_menus.tsx'
import { PrimaryDrawerRebuildRequestNotification } from '#src/design_system/controls/primary_drawer.tsx'
import { S } from '#src/l10n/s.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import { coreKey } from '#src/ui/core_scope.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { headingRow, ResetLink, toggleRow } from './activity_rows.tsx'

interface FocusOnTagsMenuOptions {
  selected: readonly Tag[]
  /** Told all that are selected, after every change. */
  onChanged: (tags: readonly Tag[]) => void
}

/** The tags of the profile: each can be added to those that a browser is filtered by, or taken away. */
export const FocusOnTagsMenu = {
  show(context: ViewContext, { selected, onChanged }: FocusOnTagsMenuOptions): void {
    const { tagManager, profileManager } = context.read(coreKey)!
    const tags = tagManager.browseTags({ profileId: profileManager.selectedProfile?.profileId ?? '' })
    // A set compares objects by identity, so a tag shows as on only if `selected` holds the very
    // object that browseTags returns.
    const chosen = new Set(selected)
    // Filtering `tags` keeps their order, whatever the order of switching, and leaves out selected
    // tags that aren't in the list.
    const tell = () => onChanged(tags.filter(tag => chosen.has(tag)))
    const menu = new PrimaryDrawerMenu({
      itemsBuilder: inside => {
        const s = S.of(inside)
        const reset = () => {
          chosen.clear()
          tell()
          // The rows read `chosen` only when they are built, so clearing it needs a rebuild to
          // show the switches as off.
          inside.notify(new PrimaryDrawerRebuildRequestNotification())
        }
        return [
          headingRow(s.focusOnTags, 0xf186, <ResetLink onTap={reset} />),
          ...tags.map(tag =>
            toggleRow({
              automationId: `tag_${tag.objectId}`,
              text: tag.name,
              isOn: chosen.has(tag),
              onSwitched: isOn => {
                if (isOn) chosen.add(tag)
                else chosen.delete(tag)
                tell()
              },
            }),
          ),
        ]
      },
      selectionHandler: () => true,
    })
    unawaited(menu.show(context), 'the tags of a browser')
  },
}
