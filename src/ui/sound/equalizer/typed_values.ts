import { SystemLocaleNumberFormat } from '#src/l10n/system_locale_number_format.ts'

/** None for what is no number, where people write numbers as they do on this phone. */
export function typedNumber(text: string): number | undefined {
  try {
    const number = SystemLocaleNumberFormat.decimalPatternWithSystemLocale().parse(text)
    return Number.isFinite(number) ? number : undefined
  } catch {
    return undefined
  }
}
