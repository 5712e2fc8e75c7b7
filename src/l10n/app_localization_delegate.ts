/*
 * Lists the locales of the screens and answers for them whether a language is supported and what
 * its texts are. The order matters to nearestSupportedLocale, which falls back on the first entry
 * of a language: "zh_CN" becomes "zh_Hans".
 */
import { Locale } from './locale.ts'
import { S } from './s.ts'

/** The languages that the screens come in, English first. */
export const supportedLocales: readonly Locale[] = [
  new Locale('en'),
  new Locale('ar'),
  new Locale('ar', { countryCode: 'EG' }),
  new Locale('bg'),
  new Locale('cs'),
  new Locale('da'),
  new Locale('de'),
  new Locale('el'),
  new Locale('es'),
  new Locale('fi'),
  new Locale('fr'),
  new Locale('he'),
  new Locale('hu'),
  new Locale('it'),
  new Locale('ja'),
  new Locale('ko'),
  new Locale('nl'),
  new Locale('no'),
  new Locale('pl'),
  new Locale('pt'),
  new Locale('pt', { countryCode: 'BR' }),
  new Locale('ro'),
  new Locale('ru'),
  new Locale('sv'),
  new Locale('th'),
  new Locale('tr'),
  new Locale('uk'),
  new Locale('vi'),
  new Locale('zh', { scriptCode: 'Hans' }),
  new Locale('zh', { scriptCode: 'Hant' }),
]

/** What the view tree asks for the texts of a locale. */
export class AppLocalizationDelegate {
  /**
   * Only the language counts: "de_AT" passes because of "de".
   */
  isSupported(locale: Locale): boolean {
    return supportedLocales.some(({ languageCode }) => languageCode === locale.languageCode)
  }

  /**
   * Doesn't check the locale; Localizations passes the nearest supported one.
   */
  load(locale: Locale): S {
    return S.load(locale)
  }
}

export const appLocalizationDelegate = new AppLocalizationDelegate()
