import * as z from 'zod'
import { orElse } from '#common/json_records.ts'
import { uniqueBy } from '#common/unique_by.ts'
import { RemoteConfig } from '#src/bits/remote_config.ts'
import { TranslationHelpers } from '#src/l10n/translation_helpers.ts'

const allowModification = orElse(z.boolean(), () => true)

/** One source of texts about the music, in one language. */
export const ContentLocalizationPreference = z.object({
  language: z.string(),
  source: z.string(),
  enabled: z.boolean(),
  allowModification,
})
export type ContentLocalizationPreference = z.infer<typeof ContentLocalizationPreference>

/** One language for names and titles. */
export const LanguageLocalizationPreference = z.object({
  language: z.string(),
  enabled: z.boolean(),
  allowModification,
})
export type LanguageLocalizationPreference = z.infer<typeof LanguageLocalizationPreference>

export const contentLanguagePair = ({ source, language }: { source: string; language: string }) =>
  `${source}:${language}`

/** Reads "wikipedia:de", and "de|wikipedia" as it was written once. */
export function fromContentLanguagePair(pair: string, enabled: boolean): ContentLocalizationPreference {
  const parts = pair.includes(':') ? pair.split(':') : pair.split('|').reverse()
  return { language: parts.at(-1)!, source: parts[0]!, enabled, allowModification: true }
}

export const displayContentTitle = (preference: ContentLocalizationPreference): string =>
  TranslationHelpers.displayContentTitle(contentLanguagePair(preference))

export const displayLanguage = ({ language }: { language: string }): string =>
  TranslationHelpers.displayLanguage(language)

const contentPairs = () => [...TranslationHelpers.contentLanguages.keys()]

/** English is on. */
export const defaultContentLocalizationPreferences = (): ContentLocalizationPreference[] =>
  contentPairs().map(pair => fromContentLanguagePair(pair, pair.includes('en') && !pair.includes('simple')))

export const defaultLanguageLocalizationPreferences = (): LanguageLocalizationPreference[] =>
  RemoteConfig.enabledLocalizationLanguages.map(language => ({
    language,
    enabled: language === 'en',
    allowModification: language !== 'en',
  }))

/** What there is now: the sources that are on in the user's order, then all others. */
export function presentContentLocalizationPreferences(
  stored: readonly ContentLocalizationPreference[],
): ContentLocalizationPreference[] {
  const pairs = contentPairs()
  const enabled = uniqueBy(stored, contentLanguagePair).filter(
    preference => preference.enabled && pairs.includes(contentLanguagePair(preference)),
  )
  const taken = new Set(enabled.map(contentLanguagePair))
  return [
    ...enabled,
    ...pairs.filter(pair => !taken.has(pair)).map(pair => fromContentLanguagePair(pair, false)),
  ]
}

const disabled = (language: string): LanguageLocalizationPreference => ({
  language,
  enabled: false,
  allowModification: true,
})

/** What there is now: languages that are no longer offered are left out, new ones come last. */
export function presentLanguageLocalizationPreferences(
  stored: readonly LanguageLocalizationPreference[],
): LanguageLocalizationPreference[] {
  const offered = RemoteConfig.enabledLocalizationLanguages
  const known = new Set(stored.map(({ language }) => language))
  return [
    ...stored.filter(({ language }) => offered.includes(language)),
    ...[...new Set(offered)].filter(language => !known.has(language)).map(disabled),
  ]
}

/** For the settings page: the languages that are on, then the others as they are offered. */
export function sortLanguageLocalizationPreferences(
  preferences: readonly LanguageLocalizationPreference[],
): LanguageLocalizationPreference[] {
  const others = new Set(preferences.filter(({ enabled }) => !enabled).map(({ language }) => language))
  return [
    ...preferences.filter(({ enabled }) => enabled),
    ...RemoteConfig.enabledLocalizationLanguages.filter(language => others.has(language)).map(disabled),
  ]
}
