import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { Bits } from '#src/bits/bits.ts'
import { bus } from '#src/events/event_bus.ts'
import { TranslationHelpers } from '#src/l10n/translation_helpers.ts'
import {
  fromContentLanguagePair,
  sortLanguageLocalizationPreferences,
} from '#src/preferences/localization_preferences.ts'
import { BrowseSettings } from './browse_settings.ts'

const app = givenTestApp()

const enabledSources = (settings: BrowseSettings) => settings.toJSON().localizationContentSources

test('the server is told how to order and translate', () => {
  const settings = new BrowseSettings(app.preferences)
  let changes = 0
  settings.addListener(() => changes++)
  expect(JSON.stringify(settings)).toBe(
    JSON.stringify({
      orderAlbumsByDate: 'originalReleaseDate',
      orderArtistsByLastFirstName: false,
      orderComposersByLastFirstName: true,
      orderVariousArtistsAlbumsByAlbumTitle: true,
      includeHiddenItems: false,
      localizationLanguages: ['en'],
      localizationContentSources: [
        'rovi-albums:en',
        'wikipedia:en',
        'rovi-artists:en',
        'rovi-compositions:en',
      ],
      uiLanguage: 'en',
    }),
  )
  settings.orderAlbumsByDate = 'releaseDate'
  settings.languageLocalizationPreferences = settings.languageLocalizationPreferences.map(preference => ({
    ...preference,
    enabled: preference.language === 'zh-hans',
  }))
  expect(settings.toJSON()).toMatchObject({
    orderAlbumsByDate: 'releaseDate',
    localizationLanguages: ['zh-Hans'],
  })
  expect(changes).toBe(1)
  settings.clear()
  expect([changes, settings.orderAlbumsByDate]).toEqual([2, 'originalReleaseDate'])
})

test('theme and languages are announced to the application, not to listeners', async () => {
  const settings = new BrowseSettings(app.preferences)
  const heard: unknown[] = []
  settings.addListener(() => heard.push('listener'))
  const hear = ({ type, payload }: { type: string; payload: unknown }) => heard.push([type, payload])
  bus.addEventHandler('preferences.', hear)
  settings.appTheme = 3
  settings.languageLocalizationPreferences = []
  settings.clear()
  await settle()
  bus.removeEventHandler('preferences.', hear)
  expect(heard).toEqual([
    'listener',
    ['preferences.app_theme_changed', 3],
    ['preferences.localization_language_preferences_changed', undefined],
    // What was chosen before would stay on the screen, and the settings say otherwise.
    ['preferences.app_theme_changed', 2],
  ])
})

test('content sources follow the catalogue and the language of the screens', async () => {
  await TranslationHelpers.storeLocalePrefs(TranslationHelpers.localeFromString('de'))
  const settings = new BrowseSettings(app.preferences)
  settings.startWithUiLanguage()
  expect(enabledSources(settings).slice(0, 2)).toEqual(['wikipedia:de', 'rovi-albums:en'])
  expect(settings.toJSON().uiLanguage).toBe('de')

  settings.contentLocalizationPreferences = [
    fromContentLanguagePair('fr|wikipedia', true),
    fromContentLanguagePair('gone:en', true),
    fromContentLanguagePair('wikipedia:it', false),
    fromContentLanguagePair('wikipedia:fr', false),
  ]
  const sources = settings.contentLocalizationPreferences
  expect(sources.map(({ enabled }) => enabled).lastIndexOf(true)).toBe(0)
  expect(sources.map(({ source, language }) => `${source}:${language}`)).toEqual([
    'wikipedia:fr',
    ...[...TranslationHelpers.contentLanguages.keys()].filter(pair => pair !== 'wikipedia:fr'),
  ])
  // Chosen once, the sources are the user's.
  settings.startWithUiLanguage()
  expect(enabledSources(settings)).toEqual(['wikipedia:fr'])
})

test('metadata languages follow what is offered, and keep that of the screens', async () => {
  const offered = Bits.get('tarnmobile.internationalization.enabled_localization_languages')
  offered.set(['en', 'de', 'fr'])
  const settings = new BrowseSettings(app.preferences)
  const brief = (preferences = settings.languageLocalizationPreferences) =>
    preferences
      .map(
        ({ language, enabled, allowModification: free }) =>
          language + (enabled ? '+' : '-') + (free ? '' : '!'),
      )
      .join(' ')
  expect(brief()).toBe('en+! de- fr-')
  await TranslationHelpers.storeLocalePrefs(TranslationHelpers.localeFromString('fr'))
  settings.preventDisablingUiLanguageAsLocalizationLanguage()
  expect(brief()).toBe('en+ de- fr+!')
  offered.set(['it', 'fr', 'de'])
  expect(brief()).toBe('de- fr+! it-')
  expect(brief(sortLanguageLocalizationPreferences(settings.languageLocalizationPreferences))).toBe(
    'fr+! it- de-',
  )
  offered.unset()
})
