/*
 * Checks which comparison belongs to which length of music, and how bytes become seconds. Texts
 * are looked up in English, and each pattern names both texts of a row, since either may be drawn.
 */
import { expect, test } from 'vitest'
import { englishMessages as en } from '#src/l10n/messages_en.ts'
import { comparisonFor, secondsOfSmartDownloads } from './music_duration.ts'

const hour = 3600

test.each([
  [0, /San Francisco to Palo Alto|London to Oxford/],
  [hour + 1, /San Francisco to Palo Alto|London to Oxford/],
  [2 * hour, /San Francisco to Palo Alto|London to Oxford/],
  [2 * hour + 1, /Washington|Porto/],
  [24 * hour, /Singapore|Chicago/],
  [9e9, /lifetime|Pluto/],
])('%i seconds of music are more than what they are compared with', (seconds, expected) => {
  expect(en[comparisonFor(seconds)]).toMatch(expected)
})

// 5 GiB are 5,368,709,120 bytes; at 176,400 bytes a second that is 30,434.86, rounded to 30,435. A
// rate of 0 must give undefined, not Infinity.
test('without an estimate nobody knows how much music there is room for', async () => {
  const smartDownloads = { maxTotalContentSize: 5 * 2 ** 30 } as never
  const seconds = (rate: number) =>
    secondsOfSmartDownloads({ smartDownloads, estimatedMediaBytesPerSecond: async () => rate })
  expect([await seconds(176_400), await seconds(0)]).toEqual([30_435, undefined])
})
