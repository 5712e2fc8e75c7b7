/*
 * Pins down the texts that the display formatters make of names, titles, numbers, durations and
 * dates. The expected values are English, so the English texts are loaded before the tests run,
 * and the one test that switches the language has to switch it back. Most cases sit at a limit:
 * just below and at a change of unit, halves that round, or input that is empty or cut short.
 */
import { beforeAll, describe, expect, test } from 'vitest'
import { clock } from '#common/clock.ts'
import { Locale } from '#src/l10n/locale.ts'
import { S } from '#src/l10n/s.ts'
import { addedDaysAgoText } from './added_days_ago.ts'
import {
  albumShownReleaseDate,
  albumShownYear,
  DateStringDisplayFormatter,
} from './date_string_display_formatter.ts'
import { DurationDisplayFormatter } from './duration_display_formatter.ts'
import { GeneralDisplayFormatters, GeneralDisplayValueTranslators } from './general_display_formatters.ts'
import { smartSplitTitle, splitTitleString } from './splitting_titles.ts'

beforeAll(() => void S.load(new Locale('en')))
/**
 * Hands out the current texts whatever it is asked for. They are looked up at the time of the
 * call, so a language loaded later is seen too.
 */
const context = { read: () => S.current as never }

// Full days of 24 hours count, so 1.9 days are still yesterday. A date in the future counts as
// today.
test.each([
  [-9, 'Added today'],
  [0.9, 'Added today'],
  [1.9, 'Added yesterday'],
  [2.1, 'Added 2 days ago'],
])('what was added %d days ago says "%s"', (days, text) =>
  expect(addedDaysAgoText(S.current, new Date(clock.now() - days * 24 * 60 * 60 * 1000))).toBe(text),
)

// Small words are passed over, even if nothing is left, as in "The A From". A single word gives
// its first and last letter, unless a digit leads it. An emoji takes two UTF-16 units and must
// come out whole.
test.each([
  ["Salt N' Pine", 'SP'],
  ['The A From', ''],
  ['A House Of Lanterns', 'HL'],
  ['9Lives', '9L'],
  ['Q7', 'Q7'],
  ['Marlowe', 'Me'],
  [' x ', 'x'],
  ['', ''],
  ['🎸 Band 🎹', '🎸🎹'],
])('the initials of %j are %j', (name, initials) =>
  expect(GeneralDisplayFormatters.nameInitialsString(name)).toBe(initials),
)

test.each([
  ['Tom & The Night Owls', 'Tom & The\nNight Owls'],
  ['River, Stone & Ash', 'River, Stone &\nAsh'],
  ['Miles Davis', 'Miles\nDavis'],
  ['A Tribe', 'A Tribe'],
  ['Moonraker', 'Moonraker'],
  ['Onyx', 'Onyx'],
])('the name %j goes on two lines as %j', (name, lines) => expect(splitTitleString(name)).toBe(lines))

// Where undefined is expected, the title must come back unchanged: this one has 25 + 2 + 24 = 51
// characters. The "and" within "Sand" must not draw the break as the word "And" does.
test.each([
  ['The Quiet Hours', 'The\nQuiet Hours'],
  ['Amber Lane', 'Amber\nLane'],
  ['Live at the Roxy (Deluxe)', 'Live at the Roxy\n(Deluxe)'],
  ['Sand the floor', 'Sand the\nfloor'],
  ['Night And Day', 'Night\nAnd Day'],
  ['x'.repeat(25) + ' '.repeat(2) + 'y'.repeat(24), undefined],
])('the title %j goes on two lines as %j', (title, lines) =>
  expect(smartSplitTitle(title)).toBe(lines ?? title),
)

test('lists', () => {
  // Taken off their object, so these functions have to work without "this".
  const { grammaticallyDelimitedStringList: list, yearRangeStringFromPackedStrings: years } =
    GeneralDisplayFormatters
  expect([[], ['A'], ['A', 'B'], ['A', 'B', 'C']].map(list)).toEqual(['', 'A', 'A and B', 'A, B and C'])
  const names = ['A', 'B', 'C'].map(name => [name, name.toLowerCase()] as const)
  // Texts and ids alternate, starting with an empty text before the first id. Only the texts
  // between the names go through the callback.
  expect(
    GeneralDisplayFormatters.grammaticallyDelimitedStringTextThemeIdPairList(text => `<${text}>`, names),
  ).toEqual(['<>', 'a', '<, >', 'b', '< and >', 'c'])
  // The years may come in either order, and a text too short to hold a year counts as 0.
  expect([years('17910000', '17880000'), years('17880000', '17')]).toEqual(['1788 - 1791', '0 - 1788'])
})

test('numbers', () => {
  const gain = (value: number, options?: object) =>
    GeneralDisplayFormatters.gainString(context, value, options)
  // Values that round to zero show neither a plus nor a minus, and NaN shows as zero.
  expect([0.04, -0.04, Number.NaN, 1.5, -3].map(value => gain(value))).toEqual([
    '0dB',
    '0dB',
    '0dB',
    '+1.5dB',
    '-3dB',
  ])
  expect([gain(2, { showPlusSign: false }), gain(1.5, { showUnits: false })]).toEqual(['2dB', '+1.5'])
  // Halves go away from zero, unlike with Math.round, which turns -0.5 into -0. Nor may -0.4 show
  // as "-0".
  expect([0.5, -0.5, -0.4].map(GeneralDisplayFormatters.orderString)).toEqual(['1', '-1', '0'])
  expect(GeneralDisplayFormatters.frequencyString(context, 999.5)).toBe('1000 Hz')
  // Ratings are brought into the range from 0 to 10 and then divided by 10.
  expect([15, -2, 7].map(GeneralDisplayValueTranslators.ratingValueToUiRatingMagnitude)).toEqual([1, 0, 0.7])
})

describe('durations', () => {
  const hour = 3600
  const rep = (seconds: number, options?: object) => {
    const { timeUnit, value } =
      DurationDisplayFormatter.ofSeconds(seconds).longSimpleDurationDisplayRep(options)
    return `${value} ${timeUnit}`
  }

  test('in one unit', () => {
    // 100 minutes are the first to count as hours: 1.67, rounded up to 2. The unit is chosen
    // before rounding, so 47.5 hours become 48 hours, while 48 hours become 2 days.
    expect([59.9, 99 * 60, 100 * 60, 47.5 * hour, 48 * hour].map(seconds => rep(seconds))).toEqual([
      '59 second',
      '99 minute',
      '2 hour',
      '48 hour',
      '2 day',
    ])
    expect(rep(100 * 60, { roundUp: false })).toBe('1 hour')
    // With the limit lowered to 24 hours, 25 hours are 1.04 days, rounded up to 2.
    expect(rep(25 * hour, { hoursOnlyDisplayDurationLimit: 24 * hour * 1000 })).toBe('2 day')
    expect(DurationDisplayFormatter.ofSeconds(3 * hour).longSimpleDurationDisplayString(context)).toBe(
      '3 hours',
    )
  })

  test.each([
    [65, '1:05', '1 min', '1 minute'],
    [3725, '1:02:05', '1hr 2min', '1 hour 2 minutes'],
  ])('of %i seconds as numbers and in short', (seconds, numeric, short, long) => {
    const formatter = DurationDisplayFormatter.ofSeconds(seconds)
    expect([
      formatter.numericDurationString(),
      formatter.shortDurationPhrase(context),
      formatter.shortDurationPhrase(context, { useAbbreviation: false }),
    ]).toEqual([numeric, short, long])
  })
})

describe('dates', () => {
  // What follows the eighth digit is ignored, and fewer than four digits are no date. The year 85
  // must not turn into 1985.
  test.each([
    ['20190704', 'July 4, 2019', 'Jul 2019', '2019', '4 Jul 2019'],
    ['20190704xx', 'July 4, 2019', 'Jul 2019', '2019', '4 Jul 2019'],
    ['20190700', 'July 2019', 'Jul 2019', '2019', 'Jul 2019'],
    ['20190000', '2019', '2019', '2019', '2019'],
    ['2019', '2019', '2019', '2019', '2019'],
    ['00850000', '85', '85', '85', '85'],
    ['201', '', '', '', ''],
  ])('%s', (packed, full, month, year, day) => {
    const date = DateStringDisplayFormatter.fromPackedNumericDateString(packed)
    expect([
      date.dateString(),
      date.toShortMonthString(),
      date.toYearString(),
      date.toShortDayMonthYearString(),
    ]).toEqual([full, month, year, day])
  })

  test('follow the language of the screens', () => {
    const date = DateStringDisplayFormatter.fromPackedNumericDateString('20190704')
    try {
      S.load(new Locale('de'))
      expect([date.dateString(), date.toShortDayMonthYearString()]).toEqual(['4. Juli 2019', '4 Juli 2019'])
      S.load(new Locale('th'))
      // The Thai locale counts Buddhist years by default, which would give 2562.
      expect(date.toYearString()).toContain('2019')
    } finally {
      // The language is shared by the whole file, so it must be restored even if an expectation
      // fails.
      S.load(new Locale('en'))
    }
  })

  test("an album's year is that of its show, or the first that is known", () => {
    expect(albumShownReleaseDate('', '1971')).toBe('1971')
    expect(albumShownReleaseDate('1971', '2009', 'releaseDate')).toBe('2009')
    // The show's date wins over both release dates. An hour before midnight in UTC, it must not
    // slip into 1969 in time zones further east.
    expect(albumShownYear('1971', '1968-12-31T23:00:00.000Z', '1999')).toBe(1968)
    // An empty date gives way to the other one; a text without a year gives none.
    expect([albumShownYear('', undefined, '19990000'), albumShownYear(undefined, undefined, 'x')]).toEqual([
      1999,
      undefined,
    ])
  })
})
