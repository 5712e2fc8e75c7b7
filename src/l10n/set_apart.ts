/** Hebrew, Arabic and the other scripts that run from right to left. */
const rightToLeft = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/
const leftToRight = /(?![\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc])\p{L}/u

/** Which way one writes in a language. */
export const directionOf = (languageTag: string): 'ltr' | 'rtl' =>
  /^(ar|he)(?![a-z])/.test(languageTag) ? 'rtl' : 'ltr'

/** For a name in a text that runs the other way: it doesn't turn what stands around it. */
export const setApart = (name: string | number, textRuns: 'ltr' | 'rtl' = 'ltr'): string =>
  (textRuns === 'ltr' ? rightToLeft : leftToRight).test(String(name)) ? `\u2068${name}\u2069` : String(name)

const letter = /\p{L}/u

/** A text is laid out as its first letter is written. For one that runs from right to left and begins with a Latin word. */
export function ledFromRight(text: string): string {
  const [first = ''] = letter.exec(text.replace(/\u2068[^\u2069]*\u2069/g, '')) ?? []
  return rightToLeft.test(text) && leftToRight.test(first) ? `\u200f${text}` : text
}

/** Whether a text has letters, and only such that run from left to right. */
export const isLeftToRight = (text: string): boolean => leftToRight.test(text) && !rightToLeft.test(text)
