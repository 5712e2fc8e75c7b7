/*
 * Checks languages split by country or script, a plain one, and the fallback.
 */
import { expect, test } from 'vitest'
import { Locale } from '#src/l10n/locale.ts'
import { getLanguageFromLocale } from './device_language.ts'

// 'nb' gives 'american' although the table has 'no': codes are matched exactly.
test.each([
  [new Locale('en', { countryCode: 'GB' }), 'english'],
  [new Locale('en'), 'american'],
  [new Locale('pt', { countryCode: 'BR' }), 'brazilian'],
  [new Locale('pt'), 'portuguese'],
  [new Locale('zh', { scriptCode: 'Hans' }), 'chinese_simplified'],
  [new Locale('zh'), 'chinese_traditional'],
  [new Locale('sv'), 'swedish'],
  [new Locale('nb'), 'american'],
])('%s is %s', (locale, expected) => {
  expect(getLanguageFromLocale(locale)).toBe(expected)
})
