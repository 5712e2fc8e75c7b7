/*
 * Checks the catalogs of all translated locales for faults, and then the checker itself with good
 * and bad Russian texts.
 */
import { expect, test } from 'vitest'
import { translatedLocales } from './messages_all.ts'
import { catalogFaults, textChecker } from './testing/catalog_faults.ts'

// One test for each locale, so that a failure names the language.
test.each(translatedLocales)('%s has every text', localeName => {
  expect(catalogFaults(localeName)).toEqual([])
})

// Each row is a key, a text and a part of the fault expected, or undefined for a good text.
// Russian uses the form "one" for 21 and 1001, too, so a literal 1 in it is a fault.
test.each([
  ['back', 'Назад', undefined],
  ['back', '{name}', 'has no argument name'],
  ['orListenToYour', 'или', 'begins and ends with'],
  ['discXAndYear', '{year}: диск {number}', undefined],
  ['discXAndYear', 'Диск {number}', 'shows 1000, not 1000, 3000'],
  ['discXAndYear', 'Диск {number · {year}', 'is missing before " · {year}"'],
  [
    'xTracks',
    '{count, plural, zero {} one {{count} трек} few {{count} трека} other {{count} треков}}',
    undefined,
  ],
  [
    'xTracks',
    '{count, plural, zero {} one {{count} трек} other {{count} треков}}',
    'lacks the plural form few',
  ],
  ['xTracks', '{count, plural, zero {} one {1 трек} few {{count} трека} other {{count} треков}}', 'not 1001'],
  [
    'xTracks',
    '{count, plural, one {{count} трек} few {{count} трека} other {{count} треков}}',
    'must be empty',
  ],
])('%s in Russian as "%s": %s', (key, text, fault) => {
  const found = textChecker('ru')(key, text)
  if (fault === undefined) expect(found).toBeUndefined()
  else expect(found).toContain(fault)
})
