/*
 * Checks per locale that one number is written as expected and that typed texts are read back.
 */
import { expect, test } from 'vitest'
import { DecimalFormat } from './decimal_format.ts'

// "1.250" is 1250 in German but 1.25 in American English; "1.5" is 1.5 even in German, as three
// digits must follow a thousands mark.
test.each([
  ['en-US', '1,234.5', { '1.250': 1.25, '1,250': 1250, '1,5': 1.5 }],
  ['de', '1.234,5', { '1.250': 1250, '1,250': 1.25, '1.5': 1.5 }],
  ['ar-EG', '1,234.5', { '٣٫٥': 3.5, '1.250': 1.25, '١٬٢٥٠': 1250 }],
  ['ar-AE', '1,234.5', { '-١٫٢٥٠': -1.25, '१२': 12 }],
  ['ja', '1,234.5', { '－１．２５０': -1.25, '１，２５０': 1250 }],
])('%s writes %s, and reads what people type there', (locale, written, typed) => {
  const format = new DecimalFormat(locale)
  expect(format.format(1234.5)).toBe(written)
  expect(Object.keys(typed).map(text => format.parse(text))).toEqual(Object.values(typed))
})
