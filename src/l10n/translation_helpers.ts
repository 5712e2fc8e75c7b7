import { di } from '#common/service_locator.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { RemoteConfig } from '#src/bits/remote_config.ts'
import { Locale } from './locale.ts'

const languageKey = 'LOCALE_LANG_CODE'
const countryKey = 'LOCALE_COUNTRY_CODE'
const scriptKey = 'LOCALE_SCRIPT_CODE'

/** Where the server may take texts about the music from, with their titles. */
const contentTitles: Readonly<Record<string, string>> = {
  'rovi-albums:en': 'TiVo album reviews',
  'wikipedia:en': 'English Wikipedia',
  'rovi-artists:en': 'TiVo artist biographies',
  'rovi-compositions:en': 'TiVo composition synopses',
  'wikipedia:de': 'Deutschsprachige Wikipedia',
  'wikipedia:fr': 'Wikipédia en français',
  'wikipedia:nl': 'Nederlandstalige Wikipedia',
  'wikipedia:pl': 'Polskojęzyczna Wikipedia',
  'wikipedia:sv': 'Svenskspråkiga Wikipedia',
  'wikipedia:no': 'Norsk Wikipedia',
  'wikipedia:da': 'Dansk Wikipedia',
  'wikipedia:ru': 'Русская Википедия',
  'wikipedia:it': 'Wikipedia in italiano',
  'wikipedia:hu': 'Magyar Wikipédia',
  'wikipedia:zh-hans': '中文维基百科',
  'wikipedia:zh-hant': '中文維基百科',
  'wikipedia:ja': 'ウィキペディア日本語版',
  'wikipedia:ko': '한국어 위키백과',
  'wikipedia:es': 'Wikipedia en español',
  'wikipedia:vi': 'Wikipedia tiếng Việt',
  'wikipedia:th': 'วิกิพีเดียภาษาไทย',
  'wikipedia:pt': 'Wikipédia em português',
  'wikipedia:uk': 'Українська Вікіпедія',
  'wikipedia:en-simple': 'Simple English Wikipedia',
}

/** What the languages of the screens call themselves. Those with a script or a country may be enabled by either name. */
const screenLanguageNames: Readonly<Record<string, string>> = {
  en: 'English',
  de: 'Deutsch',
  fr: 'Français',
  nl: 'Nederlands',
  pl: 'Polski',
  sv: 'Svenska',
  no: 'Norsk',
  da: 'Dansk',
  ru: 'Русский',
  it: 'Italiano',
  hu: 'Magyar',
  zh_Hans: '简体中文',
  'zh-hans': '简体中文',
  ja: '日本語',
  ko: '한국어',
  es: 'Español',
  vi: 'Tiếng Việt',
  zh_Hant: '繁體中文',
  'zh-hant': '繁體中文',
  th: 'ภาษาไทย',
  pt: 'Português',
  pt_BR: 'Português Brasileiro',
  'pt-br': 'Português Brasileiro',
  uk: 'Українська',
  ar: 'العربية',
  ar_EG: 'العربية (مصر)',
  bg: 'Български',
  cs: 'Čeština',
  el: 'Ελληνικά',
  fi: 'Suomi',
  he: 'עברית',
  ro: 'Română',
  tr: 'Türkçe',
}

const languageNames: Readonly<Record<string, string>> = {
  en: 'English',
  'en-simple': 'Simple English',
  de: 'Deutsch',
  fr: 'Français',
  nl: 'Nederlands',
  pl: 'Polski',
  sv: 'Svenska',
  no: 'Norsk',
  da: 'Dansk',
  ru: 'Русский',
  it: 'Italiano',
  hu: 'Magyar',
  ja: '日本語',
  ko: '한국어',
  es: 'Español',
  vi: 'Tiếng Việt',
  th: 'ภาษาไทย',
  pt: 'Português',
  'pt-br': 'Português Brasileiro',
  uk: 'Українська',
  'zh-hans': '汉语',
  'zh-hant': '漢語',
  ar: 'العربية',
  'ar-eg': 'العربية (مصر)',
  bg: 'Български',
  cs: 'Čeština',
  el: 'Ελληνικά',
  fi: 'Suomi',
  he: 'עברית',
  ro: 'Română',
  tr: 'Türkçe',
}

/** In the order in which they are offered to a language. */
const enabledContentLanguages = [
  ...['rovi-albums:en', 'wikipedia:en', 'rovi-artists:en', 'rovi-compositions:en', 'wikipedia:en-simple'],
  ...['da', 'de', 'es', 'fr', 'it', 'hu', 'nl', 'no', 'pl', 'pt', 'sv', 'vi', 'ru', 'uk'].map(wikipediaIn),
  ...['ja', 'zh-hans', 'zh-hant', 'ko', 'th'].map(wikipediaIn),
]

function wikipediaIn(language: string): string {
  return `wikipedia:${language}`
}

const nameIn = (table: Readonly<Record<string, string>>, code: string): string | undefined =>
  Object.hasOwn(table, code) ? table[code] : undefined

/** Languages: of the screens, which a `Locale` names, and of the texts about music, named as "wikipedia:de". */
export const TranslationHelpers = {
  /** The languages that the screens are offered in, by the text of their locale. */
  get languages(): ReadonlyMap<string, string> {
    const enabled = RemoteConfig.enabledLanguages
    return new Map(Object.entries(screenLanguageNames).filter(([code]) => enabled.has(code)))
  },

  /** The titles by pair of source and language. */
  get contentLanguages(): ReadonlyMap<string, string> {
    return new Map(Object.entries(contentTitles))
  },

  // What has no name yet is called by its code.

  displayContentTitle(pair: string): string {
    return nameIn(contentTitles, pair.toLowerCase()) ?? pair
  },

  displayLanguage(language: string): string {
    return nameIn(languageNames, language) ?? language
  },

  /** The pairs to offer first to readers of a language. */
  wikipediaContentSourcesForLanguageIdentifier(identifier: string): string[] {
    const language = identifier.replaceAll('_', '-').toLowerCase()
    return enabledContentLanguages.filter(pair => {
      const written = pair.slice(pair.indexOf(':') + 1)
      return written === language || (written.startsWith(`${language}-`) && written !== 'en-simple')
    })
  },

  /** Reads "pt-br", "pt_BR" and "zh-hans". */
  localeFromString(text: string): Locale {
    const [language = '', second, third, ...more] = text.replaceAll('-', '_').split('_')
    if (second === undefined || more.length > 0) return new Locale(language)
    if (third !== undefined) return new Locale(language, { scriptCode: second, countryCode: third })
    if (second.length === 2) return new Locale(language, { countryCode: second.toUpperCase() })
    return new Locale(language, {
      scriptCode: second.slice(0, 1).toUpperCase() + second.slice(1).toLowerCase(),
    })
  },

  async storeLocalePrefs(locale: Locale): Promise<void> {
    const store = di.get(Preferences)
    const keep = (key: string, code: string | undefined) =>
      code ? store.setText(key, code) : store.remove(key)
    await Promise.all([
      keep(languageKey, locale.languageCode),
      keep(countryKey, locale.countryCode),
      keep(scriptKey, locale.scriptCode),
    ])
  },

  /** The language that the user has chosen for the screens, or none. */
  loadLocalePrefs(store = di.get(Preferences)): Locale | undefined {
    const language = store.getText(languageKey)
    const [countryCode, scriptCode] = [store.getText(countryKey), store.getText(scriptKey)]
    return language === undefined
      ? undefined
      : new Locale(language, { ...(countryCode && { countryCode }), ...(scriptCode && { scriptCode }) })
  },
}
