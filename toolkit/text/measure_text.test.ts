/*
 * Checks line counts and heights against fixed numbers, and the widths of words against the
 * measurer's own results, so that apart from two lower bounds no font's width is written down.
 */
import { expect, test } from 'vitest'
import { measureText, widestWord } from './measure_text.ts'

const style = { fontFamily: 'Lato', fontSize: 15, lineHeight: 18 }

// Heights are lines times 18 times scale: three lines at scale 2 give 3 × 36 = 108. Even at a
// width of 1 a line takes one whole character, so two emoji of two code units each fill two lines,
// not four.
test.each([
  ['', {}, { lineCount: 0, height: 0, exceeded: false }],
  ['two\nlines', {}, { lineCount: 2, height: 36, exceeded: false }],
  ['three short words', { maxWidth: 45 }, { lineCount: 3, height: 54, exceeded: false }],
  ['three short words', { maxWidth: 45, maxLines: 2 }, { lineCount: 2, height: 36, exceeded: true }],
  ['three short words', { maxWidth: 45, maxLines: 3 }, { lineCount: 3, height: 54, exceeded: false }],
  ['three short words', { maxWidth: 90, scale: 2 }, { lineCount: 3, height: 108, exceeded: false }],
  ['unbreakable', { maxWidth: 45 }, { lineCount: 2, height: 36, exceeded: false }],
  ['😀😀', { maxWidth: 1 }, { lineCount: 2, height: 36, exceeded: false }],
])('%j within %j takes %j', (text, limits, expected) => {
  expect(measureText(text, style, limits)).toMatchObject(expected)
})

test('words are measured alone, whatever a line would not part', () => {
  expect(widestWord('Pop/Rock & Co.', style)).toBe(measureText('Pop/Rock', style).width)
  expect(widestWord('a wonderful day', style)).toBe(measureText('wonderful', style).width)
  expect(widestWord('won\u00adderful', style)).toBe(measureText('derful', style).width)
  // The hyphen is shaped apart and then added, so kerning before it can be missing; zero digits
  // allow just under half a pixel.
  expect(widestWord('wonder\u00adful', style)).toBeCloseTo(measureText('wonder-', style).width, 0)
  expect(measureText('wonder\u00adful', style).width).toBe(measureText('wonderful', style).width)
})

test.each([
  ['katakana and what follows them', '音量のイコライザー設定', 'イコライザー'],
  ['Korean', '음량 평준화', '평준화'],
  ['Thai, by the dictionary', 'เพิ่มลงคิวตั้งแต่เพลงนี้', 'ตั้งแต่'],
])('words stay whole without blanks around them: %s', (_, text, widest) => {
  expect(widestWord(text, style)).toBe(measureText(widest, style).width)
})

test.each([
  ['किशोर कुमार', 4.65],
  ['தமிழ் பாடல்கள்', 8.08],
])('%s is not taken for narrower than the browser draws it in a font that only it has', (text, width) => {
  // At size 1 the width is in parts of the font size; estimated at 0.55 each, nine Hindi
  // characters already make 4.95.
  expect(measureText(text, { fontFamily: 'Lato', fontSize: 1 }).width).toBeGreaterThan(width)
})
