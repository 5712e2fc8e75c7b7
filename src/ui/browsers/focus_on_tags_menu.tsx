/*
 * Shows a menu of the selected profile's tags, in which each can be switched on or off for a
 * browser's filter. The selection lives in `chosen` while the menu is open: a switch replaces the
 * set, which the menu listens to, and passes the resulting tags to `onChanged`.
 */
import { ValueNotifier } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import { S } from '#src/l10n/s.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import { coreKey } from '#src/ui/core_scope.tsx'
import { ListMenu } from '#src/ui/menus/list_menu.tsx'
import { headingWithReset, toggleItem } from '#src/ui/menus/switch_items.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

interface FocusOnTagsMenuOptions {
  selected: readonly Tag[]
  /** Told all that are selected, after every change. */
  onChanged: (tags: readonly Tag[]) => void
}

/** The tags of the profile: each can be added to those that a browser is filtered by, or taken away. */
export const FocusOnTagsMenu = {
  show(context: ViewContext, { selected, onChanged }: FocusOnTagsMenuOptions): void {
    const s = S.of(context)
    const { tagManager, profileManager } = context.read(coreKey)!
    const tags = () => tagManager.browseTags({ profileId: profileManager.selectedProfile?.profileId ?? '' })
    // The set compares tags by identity, so `selected` has to hold the same objects that
    // `browseTags` returns.
    const chosen = new ValueNotifier<ReadonlySet<Tag>>(new Set(selected))
    const choose = (those: ReadonlySet<Tag>) => {
      chosen.value = those
      // Reported in the order of the tag list, not of selection; a tag that is no longer listed
      // drops out.
      onChanged(tags().filter(tag => those.has(tag)))
    }
    const items = () => [
      headingWithReset(s.focusOnTags, 'tag', () => choose(new Set())),
      ...tags().map(tag =>
        toggleItem({
          automationId: `tag_${tag.objectId}`,
          text: tag.name,
          isOn: chosen.value.has(tag),
          // Adds the tag if it is absent and takes it out if it is present.
          onSwitched: () => choose(chosen.value.symmetricDifference(new Set([tag]))),
        }),
      ),
    ]
    // The selection is the same, but the notification has the menu build its items from the
    // current tags.
    const follow = () => chosen.notifyListeners()
    tagManager.addListener(follow)
    const menu = ListMenu.showWithListMenuItemsBuilder(context, items, { listenable: chosen })
    unawaited(
      menu.finally(() => tagManager.removeListener(follow)),
      'the tags of a browser',
    )
  },
}
