/*
 * Tests the way of a text from a locale's name through its catalog to a view, with plural forms,
 * writing direction and the fallback to English. The current language and the catalogs are shared
 * by all tests here and outlast each of them. So the order of the tests matters, and a test loads
 * the language that it needs.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { setFailureSink } from '#common/failures.ts'
import { mount } from '#toolkit/testing/mount.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { AppLocalizationDelegate } from './app_localization_delegate.ts'
import { entryMaker } from './catalog.ts'
import { inCapitals } from './in_capitals.ts'
import { Locale } from './locale.ts'
import { Localizations, nearestSupportedLocale, useS } from './localizations.tsx'
import { messageLookup } from './message_lookup.ts'
import { initializeMessages } from './messages_all.ts'
import { englishMessages } from './messages_en.ts'
import { pluralOf } from './plural.ts'
import { S } from './s.ts'
import { formatTimeAgoDetailed } from './time_ago.ts'
import { translationClient } from './translation_client.ts'

const locale = (name: string) => {
  // Four letters are a script, as in "zh_Hant"; anything else is a country, as in "pt_BR".
  const [language, more] = name.split('_') as [string, string?]
  return new Locale(language, more?.length === 4 ? { scriptCode: more } : { countryCode: more })
}

/** Stands in for a translation. */
function addCatalog(localeName: string, messages: Partial<typeof englishMessages>): void {
  // A key that isn't among the messages gives undefined, which lets the English text step in.
  const find = (key: string) => messages[key as keyof typeof messages]
  // The first catalog under a name stays, so this has to come before anything loads the real one
  // of that locale.
  messageLookup().addLocale(localeName, () => ({ localeName, find }))
}

// Runs after a failed test, too, so that no sink is left behind for the next one.
afterEach(() => setFailureSink(undefined))

// Has to be the first test: any S.load before it would set S.current.
test('there are no texts before the first load', () => {
  expect(() => S.current).toThrow('S.load')
  expect(S.load(locale('en'))).toBe(S.current)
  expect(S.current.tryAgain).toBe('Try again')
})

test('texts carry their arguments and the right plural form', () => {
  const s = S.load(locale('en'))
  // Taken off its object on purpose: texts are also passed around as plain functions, as to map
  // below.
  const { discX } = s
  // What zero gives depends on the text: xTracks(0) is empty, but continueTracksLeft(0) is "0
  // tracks left". Among English words, only the Hebrew name gets the marks U+2068 and U+2069 that
  // set it apart.
  const cases: [string, string][] = [
    [s.logIn + s.login, 'Log inLogin'],
    [s.name + s.length, 'NameLength'],
    [s.orListenToYour, ' or listen to your '],
    [[0, 1, 2, 1200].map(s.xTracks).join('|'), '|1 track|2 tracks|1200 tracks'],
    [s.continueTracksLeft(0), '0 tracks left'],
    [s.xOfYItems(2, 5) + s.xOfYItems(1, 1), '2 of 5 items 1 of 1 item '],
    [s.xHoursxMinutes(1, 1) + s.xHoursxMinutesAbbreviation(2, 5), '1 hour 1 minute2hr 5min'],
    [[0, 1, 2].map(s.xMinutesAbbreviation).join('|'), '|1 min|2 min'],
    [
      s.areYouSureYouWantToDeleteTheFolderWithSummary(0, 'a', 'B', 'c'),
      'Are you sure you want to delete the folder B? c',
    ],
    [s.thisFolderContainsXPlaylistsAndYSubfolders(1, 2), 'This folder contains 1 playlist and 2 folders.'],
    [discX(3), 'Disc 3'],
    [s.xWasDeleted('Herons') + s.xWasDeleted('שיר'), 'Herons was deleted\u2068שיר\u2069 was deleted'],
  ]
  for (const [text, expected] of cases) expect(text).toBe(expected)
  // A count given as text is refused, although it looks like a number.
  expect(() => s.xTracks('5' as never)).toThrow(TypeError)
})

test('the time since something is told in the largest unit that fits', () => {
  const s = S.load(locale('en'))
  const minute = 60_000
  const day = 24 * 60 * minute
  const ago = (elapsed: number) => formatTimeAgoDetailed(s, new Date(0), elapsed)
  // Units are rounded, not cut off: 45 days are "2 months" already, and 540 days "2 years".
  expect([59_000, minute, 2 * 60 * minute, day, 45 * day, 540 * day, 550 * day].map(ago)).toEqual([
    ...['less than a minute', '1 minute', '2 hours', '1 day', '2 months', '2 years', '2 years'],
  ])
})

test('each language chooses plural forms by its own rules', () => {
  const forms = { one: 'one', few: 'few', many: 'many', other: 'other' }
  // The counts tell the rules apart: in Russian, 21 goes with 1, 0 goes with 5, and the fraction
  // 1.5 takes "other".
  const chosen = (language: string) =>
    [0, 1, 2, 5, 21, 1.5].map(count => pluralOf(language)(count, forms)).join(' ')
  expect(chosen('en')).toBe('other one other other other other')
  expect(chosen('ru')).toBe('many one few many one other')
  // An unknown language gets the same forms as English.
  expect(chosen('xx')).toBe('other one other other other other')
  // Hebrew has a form "two" for this count. As it isn't given, "few" is taken before "other".
  expect(pluralOf('he')(2, { few: 'few', other: 'other' })).toBe('few')
})

test("a language has its own forms, its own order, and names that run the other way don't turn its texts around", () => {
  // There is no catalog "de_AT", so the one of "de" serves.
  const s = S.load(locale('de_AT'))
  expect([0, 1, 2].map(s.xTracks)).toEqual(['', '1 Titel', '2 Titel'])
  expect(s.xOfYItems(1, 2) + s.skippedXTellUsWhyColon('Herons')).toBe(
    '1 von 2 Einträgen Herons übersprungen. Sag uns, warum:',
  )
  expect(s.xWasDeleted('שיר')).toBe('\u2068שיר\u2069 wurde gelöscht')

  // The slice cuts off the 10 characters before the name and the 7 after it. What remains shows
  // that only the Latin name is set apart; a Hebrew name and bare digits stay as they are.
  const hebrew = entryMaker('he')('xWasDeleted', 'המחיקה של {itemName} הושלמה') as (name: string) => string
  expect(['Herons (live)', 'שיר', '1959'].map(name => hebrew(name).slice(10, -7))).toEqual([
    '\u2068Herons (live)\u2069',
    'שיר',
    '1959',
  ])
  // The words around the argument are Latin only, so one pair of marks encloses number and unit
  // together.
  const gain = entryMaker('he')('dbString', '{dbString} dB') as (decibels: string) => string
  expect(gain('-3')).toBe('\u2068-3 dB\u2069')
  // The text begins with a Latin word, so a right-to-left mark leads it. The one that begins with
  // a Hebrew word needs none.
  expect(entryMaker('he')('lumoIsOpen', 'Lumo פתוח')).toBe('\u200fLumo פתוח')
  expect(hebrew('Herons')).not.toContain('\u200f')
})

test('a text that a language lacks is the whole English one', () => {
  const plural = pluralOf('ru')
  addCatalog('ru', {
    tryAgain: 'Снова',
    // The forms "few" and "many" are left out; 21 needs only "one".
    xAlbums: n => plural(n, { one: `${n} альбом`, other: `${n} альбомов` }),
  })
  const s = S.load(locale('ru'))
  expect([s.tryAgain, s.xAlbums(21), s.back]).toEqual(['Снова', '21 альбом', 'Back'])
  // 21 is singular in Russian, but "1 track" would be wrong.
  expect(s.xTracks(21)).toBe('21 tracks')
  // The accessor that was loaded for Russian now answers in English: the language is looked up
  // when a text is read, not kept in the accessor.
  S.load(locale('en'))
  expect(s.tryAgain).toBe('Try again')
})

// The constructor of Locale turns "iw" into "he". "zh_CN" names no script, so it gets the first
// Chinese entry. "nb" isn't supported, as only the language codes are compared.
test.each([
  ['en_US', true, 'en'],
  ['de_AT', true, 'de'],
  ['pt_PT', true, 'pt'],
  ['pt_BR', true, 'pt_BR'],
  ['iw', true, 'he'],
  ['zh_Hant', true, 'zh_Hant'],
  ['zh_CN', true, 'zh_Hans'],
  ['nb', false, 'en'],
  ['xx', false, 'en'],
])('%s: supported %s, nearest %s', (name, isSupported, nearest) => {
  expect(new AppLocalizationDelegate().isSupported(locale(name))).toBe(isSupported)
  expect(nearestSupportedLocale(locale(name)).toString()).toBe(nearest)
})

test('a locale finds its catalog under related names', () => {
  addCatalog('no', { back: 'Tilbake' })
  addCatalog('pt', { back: 'Recuar' })
  addCatalog('pt_BR', { back: 'Voltar' })
  const back = (name: string) => S.load(locale(name)).back
  // "nb" is served by its twin "no", "pt_br" by its canonical name "pt_BR", and "pt_PT" by its
  // language. Neither "zh_CN" nor "zh" has a catalog, so English remains.
  expect(['nb', 'no_NO', 'pt_br', 'pt_PT', 'zh_CN'].map(back)).toEqual([
    'Tilbake',
    'Tilbake',
    'Voltar',
    'Recuar',
    'Back',
  ])
  expect(['nb', 'pt_br', 'zh_CN'].map(initializeMessages)).toEqual([true, true, false])
})

test('views read their texts from above and follow a change of language', () => {
  addCatalog('fr', { back: 'Retour' })
  let context: ViewContext | undefined
  const Inner = () => {
    context = useViewContext()
    return useS().back
  }
  // The same element is shown each time. React skips it unless something that it reads has
  // changed, so "Retour" proves that the view follows the language.
  const inner = <Inner />
  const view = mount(<Localizations locale={locale('en')}>{inner}</Localizations>)
  const before = S.of(context!)
  expect(view.text).toBe('Back')
  // Another Locale object, but an equal one, so the accessor is kept.
  view.show(<Localizations locale={locale('en')}>{inner}</Localizations>)
  expect(S.of(context!)).toBe(before)
  view.show(<Localizations locale={locale('fr')}>{inner}</Localizations>)
  expect(view.text).toBe('Retour')
  expect(S.of(context!)).toBe(S.current)

  // Stands in for a view with no Localizations above it.
  expect(S.maybeOf({ read: () => undefined })).toBeUndefined()
  expect(() => S.of({ read: () => undefined })).toThrow('Localizations')
})

test('the translation client knows the arguments of every text and passes all texts on', () => {
  for (const [key, text] of Object.entries(englishMessages)) {
    const names = translationClient.argumentNames(key)!.filter(name => /^\w+$/.test(name))
    // A function's length is the number of parameters that it declares. The key is there to name
    // the text that fails.
    expect(names, key).toHaveLength(typeof text === 'function' ? text.length : 0)
  }
  expect(translationClient.argumentNames('xOfyAddedToPlaylistType')).toEqual(['X', 'Y', 'type'])
  expect(translationClient.argumentNames('areYouSureYouWantToDeleteTheFolderWithSummary')).toEqual([
    'count',
    'summary',
    'folderName',
    'closingPhrase',
  ])

  const failures = vi.fn()
  setFailureSink(failures)
  translationClient.install()
  addCatalog('sv', { back: 'Tillbaka' })
  const s = S.load(locale('sv'))
  // Swedish lacks xShows here. Falling back to English doesn't count as a failure.
  expect([s.back, s.xShows(0)]).toEqual(['Tillbaka', 'No shows'])
  expect(failures).not.toHaveBeenCalled()
  S.load(locale('en'))
  // An error inside a text is both reported to the sink, once, and thrown to the caller.
  expect(() => s.xShows('5' as never)).toThrow(TypeError)
  expect(failures).toHaveBeenCalledOnce()
})

test('capitals are those of the language', () => {
  const capitalsIn = (name: string, text: string) => {
    // Loading comes first, as inCapitals goes by the current language: the same "i" becomes "İ" in
    // Turkish and "I" in English.
    S.load(locale(name))
    return inCapitals(text)
  }
  expect([capitalsIn('tr', 'Bitir'), capitalsIn('el', 'Τέλος'), capitalsIn('en', 'Exit')]).toEqual([
    'BİTİR',
    'ΤΕΛΟΣ',
    'EXIT',
  ])
})
