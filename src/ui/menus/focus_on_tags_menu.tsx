import { unawaited } from '#common/failures.ts'
import { PrimaryDrawerMenu } from '#src/design_system/controls/drawer_menus.tsx'
import { BodyText } from '#src/design_system/controls/styled_text.tsx'
import type { Tag } from '#src/library/tags/tag.ts'
import { coreKey } from '#src/ui/core_scope.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

interface FocusOnTagsMenuOptions {
  selected: readonly Tag[]
  onChanged: (tags: readonly Tag[]) => void
}

/** The tags of the profile: each choice adds one to those that a browser is filtered by, or takes it away. */
export const FocusOnTagsMenu = {
  show(context: ViewContext, { selected, onChanged }: FocusOnTagsMenuOptions): void {
    const { tagManager, profileManager } = context.read(coreKey)!
    const tags = tagManager.browseTags({ profileId: profileManager.selectedProfile?.profileId ?? '' })
    const menu = new PrimaryDrawerMenu({
      itemsBuilder: () =>
        tags.map(tag => ({
          identifier: tag.objectId,
          title: tag.name,
          item: (
            <BodyText bodyTextType="bodyText1" highlightValue={selected.includes(tag)}>
              {tag.name}
            </BodyText>
          ),
        })),
      selectionHandler: identifier => {
        const tag = tags.find(({ objectId }) => objectId === identifier)!
        onChanged(selected.includes(tag) ? selected.filter(other => other !== tag) : [...selected, tag])
        return true
      },
    })
    unawaited(menu.show(context), 'the tags of a browser')
  },
}
