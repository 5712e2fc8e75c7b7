import { inLatinDigits } from './latin_digits.ts'

export interface DecimalFormatOptions {
  maximumFractionDigits?: number
  useGrouping?: boolean
}

const latinDigits = { numberingSystem: 'latn' }
/** What separates thousands somewhere; it may be the decimal mark elsewhere. */
const thousandsMarks = ".,'’٬"

/** Writes numbers as one locale does, but with the digits that stand in all texts, and reads what people type there. */
export class DecimalFormat {
  readonly #locale: string
  readonly #format: Intl.NumberFormat

  /** @param locale a language tag, such as "de" or "en-US" */
  constructor(locale: string, { maximumFractionDigits = 3, useGrouping = true }: DecimalFormatOptions = {}) {
    this.#locale = locale
    this.#format = new Intl.NumberFormat(locale, { ...latinDigits, maximumFractionDigits, useGrouping })
  }

  format(value: number): string {
    return this.#format.format(value)
  }

  /**
   * Fails with a SyntaxError for what is no number. A mark that can't separate thousands where it stands is taken for
   * the decimal one, whichever the locale has: "1.5" is never 15.
   */
  parse(text: string): number {
    const parts = new Intl.NumberFormat(this.#locale, latinDigits).formatToParts(0.5)
    const decimalMark = parts.find(({ type }) => type === 'decimal')!.value
    const others = thousandsMarks.replace(decimalMark, '')
    const thousands = new RegExp(`(?<=\\d)(?<!^[+-]?0)[${others}](?=\\d{3}(?!\\d))`, 'g')
    const number = inLatinDigits(text)
      .replace(/[\s\p{Cf}]/gu, '')
      // Japanese keyboards have wide ones.
      .replace(/[＋－，．]/g, mark => mark.normalize('NFKC'))
      .replace('\u2212', '-')
      .replace(thousands, '')
      .replace(new RegExp(`[${thousandsMarks}٫]`, 'g'), '.')
    if (!/^[+-]?(\d+\.?\d*|\.\d+)$/.test(number)) throw new SyntaxError(`Not a number: ${text}`)
    return Number(number)
  }
}
