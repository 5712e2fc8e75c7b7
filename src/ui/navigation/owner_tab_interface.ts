import { inheritedKey } from '#toolkit/tree/inherited.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import type { ArtistPagePaneType } from './page_data.ts'

/** Given by a page with panes: shows this one. */
export const ownerTabKey = inheritedKey<(pane: ArtistPagePaneType) => void>('panes of the page')

export const OwnerTabInterface = {
  /** For views on one pane that lead to another one. */
  activateTab: (context: ViewContext, pane: ArtistPagePaneType): void => context.read(ownerTabKey)?.(pane),
}
