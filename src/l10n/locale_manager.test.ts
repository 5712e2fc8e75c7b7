/*
 * Tests how a chosen language is kept, announced and found again after a restart, and how
 * identifiers are read as locales with their content sources. A new LocaleManagerImpl plays the
 * restarted application.
 */
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { bus, type Event } from '#src/events/event_bus.ts'
import { Locale } from './locale.ts'
import { LocaleManagerImpl } from './locale_manager.ts'
import { TranslationHelpers } from './translation_helpers.ts'

const app = givenTestApp()

test('the chosen language is announced, and there after a restart', async () => {
  const manager = new LocaleManagerImpl()
  manager.initializeLocale()
  expect(manager.locale).toBe(undefined)

  const heard: string[] = []
  // Notes the announced locale beside the one that the manager has at that moment.
  const hear = ({ payload }: Event<Locale>) => heard.push(`${payload} ${manager.locale}`)
  bus.addEventHandler('app.locale.changed', hear)
  manager.setLocale(new Locale('zh', { scriptCode: 'Hant', countryCode: 'TW' }))
  manager.setLocale(new Locale('iw'))
  await settle()
  bus.removeEventHandler('app.locale.changed', hear)
  // The handler runs only after both calls, so the manager already says "he" each time, while each
  // event carries its own locale.
  expect(heard).toEqual(['zh_Hant_TW he', 'he he'])
  // The script and country of the first choice are gone from the preferences.
  expect(app.preferences.keys).toEqual(['LOCALE_LANG_CODE'])

  await TranslationHelpers.storeLocalePrefs(new Locale('pt', { countryCode: 'BR' }))
  // Changes nothing, as a language is set already; only the new manager reads "pt_BR".
  manager.initializeLocale()
  const restarted = new LocaleManagerImpl()
  restarted.initializeLocale()
  expect([String(manager.locale), String(restarted.locale)]).toEqual(['he', 'pt_BR'])
})

// Sources go by the whole identifier: "zh_hans" has one, "zh_Hans_CN" none. Four parts are too
// many, so only the first is kept.
test.each([
  ['de', 'de', ['wikipedia:de']],
  ['vi', 'vi', ['wikipedia:vi']],
  ['ro', 'ro', []],
  ['pt-br', 'pt_BR', []],
  ['zh_hans', 'zh_Hans', ['wikipedia:zh-hans']],
  ['zh_Hans_CN', 'zh_Hans_CN', []],
  ['a_b_c_d', 'a', []],
  ['en', 'en', ['rovi-albums:en', 'wikipedia:en', 'rovi-artists:en', 'rovi-compositions:en']],
])('%s is the locale %s and first offers %j', (identifier, locale, sources) => {
  expect(String(TranslationHelpers.localeFromString(identifier))).toBe(locale)
  expect(TranslationHelpers.wikipediaContentSourcesForLanguageIdentifier(identifier)).toEqual(sources)
})
