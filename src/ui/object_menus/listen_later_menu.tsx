/*
 * Opens a menu with two acts on the whole list of things to hear later: marking all of it as
 * unplayed, and clearing it.
 */
import { unawaited } from '#common/failures.ts'
import { S } from '#src/l10n/s.ts'
import { coreKey } from '#src/ui/core_scope.tsx'
import { divider, nameHeader } from '#src/ui/menus/common_list_menu_items.tsx'
import { ListMenu, type ListMenuItem } from '#src/ui/menus/list_menu.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

/** What can be done with all that is to be heard later. */
export const ListenLaterMenu = {
  show(context: ViewContext): void {
    const s = S.of(context)
    const { listenLaterManager } = context.read(coreKey)!
    // Wraps a plain act as a row. The row answers true each time, without waiting for anything
    // that the act may have started.
    const row = (title: string, act: () => void): ListMenuItem => ({
      type: 'row',
      title,
      onSelected: () => {
        act()
        return true
      },
    })
    const menu = ListMenu.show(context, [
      nameHeader(s.listenLater),
      divider,
      row(s.markAllAsUnplayed, () => listenLaterManager.markAllAsUnplayed()),
      row(s.clearAll, () => listenLaterManager.clearAll()),
    ])
    unawaited(menu, 'the menu of the list')
  },
}
