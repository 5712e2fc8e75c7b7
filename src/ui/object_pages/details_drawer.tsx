import type { ReactNode } from 'react'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { AccessoryDrawer } from '#src/ui/drawers/accessory_drawer.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

export interface DetailsDrawerOptions {
  /** In logs. */
  drawerName: string
  title: string
  children: ReactNode
}

/** Over the lower half of a page: all of something that the page has no room for. Resolves when it is closed. */
export const showDetailsDrawer = (
  context: ViewContext,
  { title, ...drawer }: DetailsDrawerOptions,
): Promise<unknown> =>
  new AccessoryDrawer({
    ...drawer,
    header: (
      <BodyText bodyTextType="bodyText1" highlightValue style={{ paddingStart: 16 }}>
        {title}
      </BodyText>
    ),
    useHeaderSeparator: true,
    initialHeightFraction: 0.57,
  }).show(context)
