import { type ReactNode, useRef } from 'react'
import { Inherited, useInherited } from '#toolkit/tree/inherited.tsx'
import { appLocalizationDelegate, supportedLocales } from './app_localization_delegate.ts'
import { Locale } from './locale.ts'
import { accessorKey, type S } from './s.ts'

/** The supported locale that comes nearest: the same, else by script, else by language, else English. */
export function nearestSupportedLocale(locale: Locale): Locale {
  if (!appLocalizationDelegate.isSupported(locale)) return new Locale('en')
  const sameLanguage = supportedLocales.filter(({ languageCode }) => languageCode === locale.languageCode)
  return (
    sameLanguage.find(supported => supported.equals(locale)) ??
    sameLanguage.find(({ scriptCode }) => scriptCode === locale.scriptCode) ??
    sameLanguage[0]!
  )
}

/** Gives the views below their texts in this locale, or in the nearest there is. */
export function Localizations({ locale, children }: { locale: Locale; children?: ReactNode }) {
  const loaded = useRef<{ locale: Locale; accessor: S }>(undefined)
  const nearest = nearestSupportedLocale(locale)
  // At once, not in an effect: the first view below already reads a text.
  if (!loaded.current?.locale.equals(nearest)) {
    loaded.current = { locale: nearest, accessor: appLocalizationDelegate.load(nearest) }
  }
  return (
    <Inherited of={accessorKey} value={loaded.current.accessor}>
      {children}
    </Inherited>
  )
}

/** The texts for a view, which renders anew when the language changes. */
export function useS(): S {
  const accessor = useInherited(accessorKey)
  if (!accessor) throw new Error('There are no Localizations above this view')
  return accessor
}
