/*
 * Puts a themed page into the surroundings that drawers and menus need: English texts, a log
 * point, a width limit for sheets and a navigator with the page as its home. Each page comes out
 * twice, the second time mirrored.
 */
import type { ReactNode } from 'react'
import { sheetMaxWidthKey } from '#src/design_system/controls/drawers/sheet_max_width.tsx'
import { Locale } from '#src/l10n/locale.ts'
import { Localizations } from '#src/l10n/localizations.tsx'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { View } from '#toolkit/views/basic.ts'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import { UiLogPoint } from '../log_points/ui_log_point.tsx'
import { themedPage } from './themed_page.tsx'

/** As `themedPage`, for controls that open drawers, dialogs and menus; once more with everything from right to left. */
export function routedPages(name: string, render: () => ReactNode): GalleryPage[] {
  const page = themedPage(name, render)
  return [
    { name, render: () => <Routed>{page.render()}</Routed> },
    {
      name: `${name}, mirrored`,
      // The direction is set outside Routed, so the navigator and what it lays out inherit it. The
      // locale stays English: only the layout is mirrored.
      render: () => (
        <View style={{ flex: 1, direction: 'rtl' }}>
          <Routed>{page.render()}</Routed>
        </View>
      ),
    },
  ]
}

function Routed({ children }: { children: ReactNode }) {
  // A missing window counts as width 0 and so, like anything below 600, gets no limit. From 600
  // on, 96 is kept free: 700 gives 604, and from 820 the limit stays at 724.
  const width = useWindow()?.width ?? 0
  return (
    <Localizations locale={new Locale('en')}>
      <UiLogPoint pageName="Gallery">
        <Inherited of={sheetMaxWidthKey} value={width < 600 ? undefined : Math.min(724, width - 96)}>
          <NavigatorView home={children} />
        </Inherited>
      </UiLogPoint>
    </Localizations>
  )
}
