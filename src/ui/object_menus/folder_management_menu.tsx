import { unawaited } from '#common/failures.ts'
import { Folder } from '#src/library/objects/folder.ts'
import { PlayBehavior } from '#src/library/objects/play_behavior.ts'
import type { FolderData, FolderItem } from '#src/records/folder_records.ts'
import { coreKey } from '#src/ui/core_scope.tsx'
import { actionRow, divider, nameHeader } from '#src/ui/menus/common_list_menu_items.tsx'
import { ListMenu } from '#src/ui/menus/list_menu.tsx'
import { FolderMarkState } from '#src/ui/objects/folders/folder_mark_state.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { listMenuItemsForNewPlayBehavior } from './play_buttons.tsx'

interface FolderManagementMenuOptions {
  /** By which its page is filtered. */
  textFilter: string | undefined
  /** The server has another mark for the folder now. */
  onChanged: () => void
}

/** The name of what the next tap does. */
const nextMarks = { none: 'favorite', favorite: 'banFolder', banned: 'unbanFolder' } as const

/** What can be done with a folder of the server's storage. */
export const FolderManagementMenu = {
  show(context: ViewContext, item: FolderItem, { textFilter, onChanged }: FolderManagementMenuOptions): void {
    const core = context.read(coreKey)!
    const marks = item.type === 'folder' ? (item.item as FolderData | undefined) : undefined
    const state = new FolderMarkState(
      core,
      item.contentLocation,
      marks ?? { isFavorite: false, isBanned: false },
    )
    const menu = ListMenu.show(context, [
      nameHeader(item.pathName ?? ''),
      listMenuItemsForNewPlayBehavior(context, new PlayBehavior(core, new Folder(item), { textFilter })),
      divider,
      actionRow(context, nextMarks[state.mark], () =>
        unawaited(state.turn().then(onChanged), 'marking a folder'),
      ),
    ])
    unawaited(menu, 'the menu of a folder')
  },
}
