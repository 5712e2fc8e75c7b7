import { currentLanguageTag } from '#src/l10n/message_lookup.ts'

const parts = {
  y: { year: 'numeric' },
  yMMM: { year: 'numeric', month: 'short' },
  yMMMM: { year: 'numeric', month: 'long' },
  yMMMd: { year: 'numeric', month: 'short', day: 'numeric' },
  yMMMMd: { year: 'numeric', month: 'long', day: 'numeric' },
} as const satisfies Record<string, Intl.DateTimeFormatOptions>
/** What of a date is shown; the language of the screens gives the order and the words. */
export type DateSkeleton = keyof typeof parts

const formats = new Map<string, Intl.DateTimeFormat>()

function formatOf(skeleton: DateSkeleton): Intl.DateTimeFormat {
  const language = currentLanguageTag()
  return formats.getOrInsertComputed(
    `${language} ${skeleton}`,
    // Counts and years in texts have these digits in every language, so dates beside them do too.
    () =>
      new Intl.DateTimeFormat(language, {
        ...parts[skeleton],
        calendar: 'gregory',
        numberingSystem: 'latn',
      }),
  )
}

export const localizedDate = (date: Date, skeleton: DateSkeleton): string => formatOf(skeleton).format(date)

/** "Jul", as it stands within a date. */
export const shortMonthName = (date: Date): string =>
  formatOf('yMMMd')
    .formatToParts(date)
    .find(({ type }) => type === 'month')?.value ?? ''
