import { DecimalFormat, type DecimalFormatOptions } from '#common/decimal_format.ts'
import { phone } from '#platform/phone.ts'

/** Making one takes longer than all else that happens while a finger moves a value. */
const formats = new Map<string, DecimalFormat>()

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

  decimalPatternWithSystemLocale(options: DecimalFormatOptions = {}): DecimalFormat {
    const { maximumFractionDigits, useGrouping } = options
    const key = [phone.locale.preferred.value[0], maximumFractionDigits, useGrouping].join()
    const format =
      formats.get(key) ?? new DecimalFormat(SystemLocaleNumberFormat.numberFormatLocaleString, options)
    formats.set(key, format)
    return format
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
