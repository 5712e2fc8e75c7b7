/*
 * Words the title, subtitle, byline and dates of the cards from the localized messages. Days are
 * local calendar days, and today comes from the clock. newReleaseBylineParts reads its direction
 * from the current language, so the s given to it has to be of that language.
 */
import { clock } from '#common/clock.ts'
import { timeFrom } from '#common/iso_time.ts'
import { currentLanguageTag } from '#src/l10n/message_lookup.ts'
import type { S } from '#src/l10n/s.ts'
import { directionOf, setApart } from '#src/l10n/set_apart.ts'

const dayLength = 86_400_000
const midnightOf = (date: Date) => new Date(date.getFullYear(), date.getMonth(), date.getDate()).getTime()

/**
 * 11 to 13 are taken first, or 11 would end in "st". Endings past the list fall back to "th", as
 * for 24.
 */
function ordinalEnding(day: number): string {
  if (day >= 11 && day <= 13) return 'th'
  return ['th', 'st', 'nd', 'rd'][day % 10] ?? 'th'
}

/**
 * At most three names are used: A, B, C and D become "A, B" and "C" for the serial message.
 */
function joined(s: S, artists: readonly string[]): string {
  const [first = '', second, third] = artists
  if (second === undefined) return first
  return third === undefined
    ? s.dailyPicksArtistsPair(first, second)
    : s.dailyPicksArtistsSerial(`${first}, ${second}`, third)
}

/** A piece of a text. */
export interface BylinePart {
  readonly text: string
  readonly isName: boolean
}

/** What is said about the picks. */
export const DailyPicksCopy = {
  title: (s: S): string => s.dailyPicksCardTitle,

  subtitleFor(
    s: S,
    artists: readonly string[],
    genres: readonly string[],
    reason: string | undefined,
  ): string {
    if (artists.length === 0) return ''
    const names = joined(s, artists)
    if (reason === 'listened') return s.dailyPicksNewReleasesFrom(names)
    const [genre] = genres
    return genre === undefined
      ? s.dailyPicksRecommendationsFrom(names)
      : s.dailyPicksRecommendedGenreFrom(genre, names)
  },

  /** In whatever order the language puts them. */
  newReleaseBylineParts(s: S, artist: string, title: string): BylinePart[] {
    const direction = directionOf(currentLanguageTag())
    // The message is filled with two private use characters instead of the names, so it can be
    // split wherever the language puts them, whatever the names contain.
    const names = new Map([
      ['\ue000', setApart(title, direction)],
      ['\ue001', setApart(artist, direction)],
    ])
    // A title in another script doesn't turn the line, although it may stand first.
    const mark = direction === 'ltr' ? '\u200e' : '\u200f'
    // The group in the pattern keeps the placeholders in the result of the split. Empty pieces, as
    // after a placeholder at the end, are dropped.
    return `${mark}${s.dailyPicksNewReleaseByline('\ue000', '\ue001')}`
      .split(/([\ue000\ue001])/)
      .filter(part => part !== '')
      .map(part => ({ text: names.get(part) ?? part, isName: names.has(part) }))
  },

  /** By the calendar: a day may have 23 hours. */
  releaseDaysAgo(date: Date): number {
    // 23 hours between two midnights are 0.96 of a day and round to 1. A date in the future gives
    // 0.
    const days = Math.round((midnightOf(new Date(clock.now())) - midnightOf(date)) / dayLength)
    return Math.max(0, days)
  },

  releaseLine: (s: S, days: number): string => s.dailyPicksNewReleaseDaysAgo(Math.max(0, days)),

  /** "MARCH 2ND", in every language. */
  labelForDate(date: Date): string {
    // The month is always English, to go with the English ordinal ending.
    const month = date.toLocaleString('en', { month: 'long' })
    return `${month} ${date.getDate()}${ordinalEnding(date.getDate())}`.toUpperCase()
  },

  /** Of this ISO 8601 date, or of today. */
  labelFor(date: string | undefined): string {
    // A missing or unreadable date becomes NaN here and ends up as today.
    const parsed = new Date(timeFrom(date ?? ''))
    return DailyPicksCopy.labelForDate(Number.isNaN(parsed.getTime()) ? new Date(clock.now()) : parsed)
  },
}
