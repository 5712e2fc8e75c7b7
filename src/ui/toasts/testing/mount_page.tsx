import type { ReactNode } from 'react'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { DarkThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { TarnTheme } from '#src/design_system/themes/theme.tsx'
import { Locale } from '#src/l10n/locale.ts'
import { Localizations } from '#src/l10n/localizations.tsx'
import { type MountedView, mount } from '#toolkit/testing/mount.tsx'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import { ModelessDialogToastManagerProvider } from '../toasts.tsx'

/**
 * Shows a page in the dark theme and in English, where it can open menus, prompts and toasts. `inScope` puts around all
 * of them what they ask for, such as a core.
 */
export const mountPage = (page: ReactNode, inScope = (views: ReactNode) => views): MountedView =>
  mount(
    <MainThemeProvider data={new DarkThemeData()}>
      <TarnTheme type="dark">
        <Localizations locale={new Locale('en')}>
          {inScope(
            <NavigatorView
              home={<ModelessDialogToastManagerProvider>{page}</ModelessDialogToastManagerProvider>}
            />,
          )}
        </Localizations>
      </TarnTheme>
    </MainThemeProvider>,
  )
