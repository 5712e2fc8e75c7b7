import type { ReactNode } from 'react'
import type { Locale } from '#src/l10n/locale.ts'
import { Localizations } from '#src/l10n/localizations.tsx'
import { NavigatorView } from '#toolkit/views/navigator.tsx'

/** What every screen, dialog and menu of the application stands in. */
export function TarnMobileAppMaterialApp({ locale, home }: { locale: Locale; home: ReactNode }) {
  return (
    <Localizations locale={locale}>
      <NavigatorView home={home} />
    </Localizations>
  )
}
