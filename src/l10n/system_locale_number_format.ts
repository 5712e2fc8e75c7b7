import { DecimalFormat, type DecimalFormatOptions } from '#common/decimal_format.ts'
import { phone } from '#platform/phone.ts'

/** Numbers follow the phone's region, whatever language is read: English in Germany has German numbers. */
export const SystemLocaleNumberFormat = {
  /** The language tag whose numbers are used, such as "de" or "en-US". */
  get numberFormatLocaleString(): string {
    const [preferred = 'en-US'] = phone.locale.preferred.value
    const { region } = new Intl.Locale(preferred)
    const language = region?.toLowerCase()
    // A region's code may be that of a foreign language: "MY" is Malaysia, but "my" is Burmese.
    return language && new Intl.Locale('und', { region }).maximize().language === language
      ? language
      : preferred
  },

  decimalPatternWithSystemLocale(options?: DecimalFormatOptions): DecimalFormat {
    return new DecimalFormat(SystemLocaleNumberFormat.numberFormatLocaleString, options)
  },

  /** None for what is no number. */
  readNumber(text: string): number | undefined {
    try {
      const number = SystemLocaleNumberFormat.decimalPatternWithSystemLocale().parse(text)
      return Number.isFinite(number) ? number : undefined
    } catch {
      return undefined
    }
  },
}
