/*
 * Turns a locale into the single word by which the messaging service knows a language. English,
 * Portuguese and Chinese depend on country or script; the others are looked up by language code
 * alone.
 */
import type { Locale } from '#src/l10n/locale.ts'

const words: Readonly<Record<string, string>> = {
  ca: 'catalan',
  cs: 'czech',
  da: 'danish',
  nl: 'dutch',
  fi: 'finnish',
  fr: 'french',
  de: 'german',
  el: 'greek',
  hu: 'hungarian',
  it: 'italian',
  ja: 'japanese',
  ko: 'korean',
  no: 'norwegian',
  pl: 'polish',
  ru: 'russian',
  sk: 'slovakian',
  sl: 'slovenian',
  es: 'spanish',
  sv: 'swedish',
  vi: 'vietnamese',
}

/** The messaging service's word for the language of the screens; that of English where it has none. */
export function getLanguageFromLocale({ languageCode, countryCode, scriptCode }: Locale): string {
  // 'GB' and 'gb' count the same; without a country, English is 'american' and Portuguese
  // 'portuguese'.
  const country = countryCode?.toLowerCase()
  if (languageCode === 'en') return country === 'gb' ? 'english' : 'american'
  if (languageCode === 'pt') return country === 'br' ? 'brazilian' : 'portuguese'
  if (languageCode === 'zh')
    return scriptCode?.toLowerCase() === 'hans' ? 'chinese_simplified' : 'chinese_traditional'
  return words[languageCode] ?? 'american'
}
