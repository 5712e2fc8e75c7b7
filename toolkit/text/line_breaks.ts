import { LineBreaker } from 'linebreak'

export interface LineBreak {
  /** Of the first character after it. */
  position: number
  required: boolean
}

const afterQuestionMark = /[^!"'),./:;?\]}]/
const afterHyphen = /[^!$),./:;?\]}\d]/
const digit = /\d/
const letterOrDigit = /[a-z\d]/i
const beforeBracket = /[!"#%&)*+,.:;=>\\\]|}~][(<[{]/

/** Between two plain characters browsers have rules of their own, kinder to addresses, dates and fractions. */
function breaksPlain(text: string, at: number): boolean {
  const first = text[at - 1]!
  const next = text[at]!
  if (first === '?') return afterQuestionMark.test(next)
  if (first !== '-') return beforeBracket.test(first + next)
  return afterHyphen.test(next) || (digit.test(next) && letterOrDigit.test(text[at - 2] ?? ''))
}

/** Japanese and Korean words stay whole, though their characters could stand in a line each. */
const withinWord = /[\u30a1-\u30fa\u30fc]{2}|\p{Script=Hangul}{2}/u

/** Written without blanks between words: a dictionary knows where they end, the same as the browser's. */
const withoutBlanks = /[\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]+/gu
const dictionary = new Intl.Segmenter('th', { granularity: 'word' })

/** Every place where a line may or must end, the end of the text included. */
export function findLineBreaks(text: string): LineBreak[] {
  const isPlain = (code: number) => code > 0x20 && code < 0x7f
  const byStandard = new Set<number>()
  if (!/^[\n\x20-\x7e]*$/.test(text)) {
    const breaker = new LineBreaker(text)
    for (let next = breaker.nextBreak(); next; next = breaker.nextBreak()) byStandard.add(next.position)
    for (const { 0: words, index: start } of text.matchAll(withoutBlanks))
      for (const { index } of dictionary.segment(words)) if (index > 0) byStandard.add(start + index)
  }
  const breaks: LineBreak[] = []
  for (let position = 1; position <= text.length; position++) {
    const first = text.charCodeAt(position - 1)
    const next = text.charCodeAt(position)
    if (first === 0x0a) breaks.push({ position, required: true })
    else if (position === text.length) breaks.push({ position, required: false })
    else if (next === 0x20 || next === 0x0a) continue
    else if (
      first === 0x20 ||
      (isPlain(first) && isPlain(next)
        ? breaksPlain(text, position)
        : byStandard.has(position) && !withinWord.test(text.slice(position - 1, position + 1)))
    )
      breaks.push({ position, required: false })
  }
  return breaks
}
