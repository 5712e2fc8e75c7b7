import type { ReactNode } from 'react'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import type { IconName } from '#toolkit/text/icon_names.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { ListId, ListIdHelper } from './list_id.tsx'
import type { ItemSelectionHandler, ListMenuItem } from './list_menu.tsx'

const colours: { [Id in ListId]?: string } = {
  listenLaterRemove: colorIds.title,
  newEqualizerPreset: colorIds.action,
  newPreset: colorIds.action,
  newTag: colorIds.action,
}

export type RowOptions = Partial<
  Pick<
    ListMenuItem,
    'title' | 'laterTitle' | 'itemEnabled' | 'onDisabledSelected' | 'highlightValue' | 'isRoomy'
  >
>

/** The entry of an action, with its usual name and icon. */
export const rowForId = (
  context: ViewContext,
  id: ListId,
  onSelected: ItemSelectionHandler,
  { title = ListIdHelper.stringForId(context, id), ...options }: RowOptions = {},
): ListMenuItem => ({
  type: 'row',
  title,
  icon: ListIdHelper.itemIcon(id),
  colorId: colours[id],
  automationId: ListId.automationId(id),
  onSelected,
  onDisabledSelected: () => false,
  ...options,
})

/** Does something, and closes the menu. */
export const actionRow = (
  context: ViewContext,
  id: ListId,
  act: () => void,
  options?: RowOptions,
): ListMenuItem =>
  rowForId(
    context,
    id,
    () => {
      act()
      return true
    },
    options,
  )

/** Closes the menu with the name of the action, and leads on: to a page, a question or another drawer. */
export const leadingRow = (
  context: ViewContext,
  id: ListId,
  lead: () => void,
  options?: RowOptions,
): ListMenuItem =>
  rowForId(
    context,
    id,
    drawer => {
      drawer.route?.close(ListId.wireText(id))
      lead()
      return false
    },
    options,
  )

/**
 * Whether the page is still open on which a menu was opened, for what takes a while. The row that it was opened from may
 * have gone: lists go on with the music.
 */
export const isPageStillOpen = ({ mounted, route }: ViewContext): boolean =>
  mounted || route?.isActive === true

export const divider: ListMenuItem = { type: 'divider' }

/** Shows what the menu is about. */
export const header = (content: ReactNode): ListMenuItem => ({ type: 'header', content })

/** The name of what the menu is about, smaller than a heading. */
export const nameHeader = (name: string): ListMenuItem =>
  header(
    <BodyText bodyTextType="bodyText2" highlightValue>
      {name}
    </BodyText>,
  )

/** Says what the menu, or the part of it that follows, is about. */
export const heading = (title: string, icon?: IconName): ListMenuItem => ({
  type: 'header',
  title,
  icon: icon && <Icon name={icon} size={24} />,
})

/** The same for menus with switches. A tap on it leaves them open. */
export const restingHeading = (title: string, icon?: IconName): ListMenuItem => ({
  ...heading(title, icon),
  isRoomy: true,
  onSelected: () => false,
})
