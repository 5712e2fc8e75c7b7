export interface DecimalFormatOptions {
  maximumFractionDigits?: number
  useGrouping?: boolean
}

const latinDigits = { numberingSystem: 'latn' }
const marks = ".,'’٬٫"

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
    const plain = new Intl.NumberFormat(this.#locale, { useGrouping: false })
    const digits = new Map([...Array(10).keys()].map(digit => [plain.format(digit), String(digit)]))
    // Where people write other digits, they have another mark than the one that is shown.
    const decimals = [plain, this.#format].map(
      format => format.formatToParts(0.5).find(({ type }) => type === 'decimal')?.value,
    )
    const others = [...marks].filter(mark => !decimals.includes(mark)).join('')
    const thousands = new RegExp(`(?<=\\d)(?<!^[+-]?0)[${others}](?=\\d{3}(?!\\d))`, 'g')
    const number = [...text.replace(/[\s\p{Cf}]/gu, '').replace('\u2212', '-')]
      .map(character => digits.get(character) ?? character)
      .join('')
      .replace(thousands, '')
      .replace(new RegExp(`[${marks}]`, 'g'), '.')
    if (!/^[+-]?(\d+\.?\d*|\.\d+)$/.test(number)) throw new SyntaxError(`Not a number: ${text}`)
    return Number(number)
  }
}
