/*
 * Checks the texts for audio formats, sample rates and file sizes, the ranking of downloadable
 * formats, and numbers as the phone's locale writes them. Strings and locale are global state:
 * they are set once before all tests, and the last test changes the locale and puts it back.
 */
import { beforeAll, expect, test } from 'vitest'
import { FileSize } from '#common/file_size.ts'
import { phoneControl } from '#platform/phone.ts'
import { Locale } from '#src/l10n/locale.ts'
import { S } from '#src/l10n/s.ts'
import { SystemLocaleNumberFormat } from '#src/l10n/system_locale_number_format.ts'
import {
  type AudioFormatFacts,
  audioFormatString,
  sampleRateToString,
  sampleRateToStringNoDsd,
} from './audio_formats.ts'
import { DownloadableFormatInfo } from './downloadable_format_info.ts'

// The expected texts need both: the words come from the loaded strings, the decimal points from
// the phone's locale.
beforeAll(() => {
  S.load(new Locale('en'))
  phoneControl.locale.report(['en-US'])
})

// Stereo and unknown facts are left out, but zero channels are told. The space at the end of the
// MQA text belongs to it.
test.each<[string, AudioFormatFacts]>([
  ['FLAC 96 kHz 24bit', { bitsPerSample: 24, channels: 2, format: 'flac', sampleRate: 96_000 }],
  ['WAV 48 kHz 16bit 5.1', { bitsPerSample: 16, channels: 6, format: 'wav', sampleRate: 48_000 }],
  [
    'MP3 44.1 kHz 320kbps',
    { bitsPerSample: 16, channels: 2, format: 'mp3', sampleRate: 44_100, lossyBitrate: 320 },
  ],
  ['DSF DSD64', { bitsPerSample: 1, channels: 2, format: 'dsf', sampleRate: 2_822_400 }],
  [
    'FLAC 48 kHz 24bit, MQA 192 kHz ',
    { bitsPerSample: 24, format: 'flac', sampleRate: 48_000, mqaOriginalSampleRate: 192_000 },
  ],
  ['', {}],
  ['0ch', { channels: 0 }],
  ['Mixed Track Formats', { mixedFormat: true, format: 'flac' }],
])('%s', (text, facts) => expect(audioFormatString(facts)).toBe(text))

// 1,411,200 Hz stays in kHz although it is over a million, and 49,152,000 is 48,000 times 1024.
test('unusual sample rates are written out', () => {
  expect([32_000, 1_411_200, 49_152_000].map(rate => sampleRateToString(rate))).toEqual([
    '32 kHz',
    '1411.2 kHz',
    'DSD1024x48',
  ])
  expect(sampleRateToStringNoDsd(2_822_400)).toBe('2.8 MHz')
})

// The case of the name doesn't matter, and an MP3 of unknown bit rate ranks above one of 320.
test('formats are ordered from worst to best, mixed ones first and unknown ones last', () => {
  const of = (format?: string, bps?: number) => new DownloadableFormatInfo({ format, bps })
  const ordered = [
    DownloadableFormatInfo.mixed,
    of('mp3', 128),
    of('MP3', 320),
    of('mp3'),
    of('flac', 1),
    of(),
  ]
  // Reversed first, so that the sort can't pass by leaving the list as it is.
  expect([...ordered].reverse().sort((a, b) => a.compareTo(b))).toEqual(ordered)
  expect(of('flac', 1).equals(of('flac', 1))).toBe(true)
})

// Whole multiples have no decimal: 1024 is "1 KB", while 1025 is rounded to "1.0 KB".
test.each([
  [1023, '1023 B'],
  [1024, '1 KB'],
  [1025, '1.0 KB'],
  [1536, '1.5 KB'],
  [1.5 * 2 ** 40, '1.5 TB'],
  [2 ** 51, '2 PB'],
])('%d bytes are %s', (bytes, text) => expect(FileSize.getReadableSize(bytes)).toBe(text))

// The region decides, not the language: English in Germany writes 1.234,5.
test.each([
  ['en-DE', '1.234,5'],
  ['en-US', '1,234.5'],
  ['en-MY', '1,234.5'],
  ['en-CA', '1,234.5'],
  ['sv', '1\u00a0234,5'],
])('a phone set to %s writes and reads %s', (tag, text) => {
  phoneControl.locale.report([tag])
  const format = SystemLocaleNumberFormat.decimalPatternWithSystemLocale()
  // A lone point or comma is read as the decimal sign in each of these locales, even where it
  // groups digits in writing.
  expect([format.format(1234.5), format.parse(text), format.parse('1.5'), format.parse('-0,5')]).toEqual([
    text,
    1234.5,
    1.5,
    -0.5,
  ])
  expect(() => format.parse('1.2.3')).toThrow(SyntaxError)
  phoneControl.locale.report(['en-US'])
})
