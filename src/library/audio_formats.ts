/*
 * Puts audio formats into words and ranks them by quality. `audioFormatString` joins the pieces
 * made by the smaller functions, which also work alone. Sample rates are looked up among known PCM
 * and DSD rates first and calculated only when they are not found. Calculated numbers follow the
 * phone's locale, while the words come from `S`.
 */
import { S } from '#src/l10n/s.ts'
import { SystemLocaleNumberFormat } from '#src/l10n/system_locale_number_format.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

/** The formats of downloaded files, from worst to best. */
const formatsByQuality = ['ogg', 'mp3', 'aac', 'opus', 'wav', 'flac', 'dsf', 'dff', 'alac', 'aiff'] as const
/**
 * `unknown` is kept out of the list above, so it has no rank there.
 */
export type AudioFormat = (typeof formatsByQuality)[number] | 'unknown'

/**
 * Ignores case. "WMA" comes out as `unknown`, although `isLossy` and `fileFormatToString` know it.
 */
export function audioFormatOf(format: string): AudioFormat {
  return formatsByQuality.find(known => known === format.toLowerCase()) ?? 'unknown'
}

/** Higher is better; -1 for an unknown format. */
export function assignedFormatQualityOrdinal(format: AudioFormat): number {
  // The place in the list is the rank: 0 for ogg, 5 for flac. Moving an entry changes how formats
  // compare.
  return formatsByQuality.indexOf(format as (typeof formatsByQuality)[number])
}

const lossyFormats = new Set(['AAC', 'MP3', 'OGG', 'WMA', 'OPUS'])

export function isLossy(format: string): boolean {
  return lossyFormats.has(format.toUpperCase())
}

/**
 * Names not written all in capitals. Keys are lower case, as the name is lowered before the
 * lookup.
 */
const otherSpellings: Record<string, string> = { opus: 'Opus', tidal: 'Tidal', qobuz: 'Qobuz' }
const knownFormats = new Set(['flac', 'aac', 'alac', 'mp3', 'wav', 'ogg', 'aiff', 'wma', 'dsf', 'dff'])

export function fileFormatToString(format: string): string {
  const name = format.toLowerCase()
  return knownFormats.has(name) ? name.toUpperCase() : (otherSpellings[name] ?? 'Unknown')
}

export type SampleRateBaseFrequency = 'auto' | 'kilohertz' | 'megahertz'

/** Any rate in Hz: "44.1 kHz", and by `auto` "2.8 MHz" from a million on. */
export function sampleRateString(
  base: SampleRateBaseFrequency,
  rate: number,
  { showDecimal = true } = {},
): string {
  const isInMega = base === 'megahertz' || (base === 'auto' && rate >= 1_000_000)
  // Without grouping, 1411.2 gets no thousands separator. The replacement below drops a zero
  // before the decimal sign, so 500 Hz in kHz is ".5", but a lone "0" stays.
  const value = SystemLocaleNumberFormat.decimalPatternWithSystemLocale({
    maximumFractionDigits: showDecimal ? 1 : 0,
    useGrouping: false,
  })
    .format(rate / (isInMega ? 1_000_000 : 1000))
    .replace(/^0(?=\D)/, '')
  return isInMega ? S.current.rateMhz(value) : S.current.rateKhz(value)
}

/**
 * Rounded, because a product such as 44.1 * 1000 need not be exact in floating point and a map key
 * must match exactly. The texts are ready-made, so `showDecimal` has no effect on these rates.
 */
const pcmRates = new Map(
  [44.1, 48, 88.2, 96, 176.4, 192, 352.8, 384, 705.6, 768].map(rate => [
    Math.round(rate * 1000),
    String(rate),
  ]),
)
/**
 * Multiples of both base rates: 44,100 * 64 = 2,822,400 is `dsd64`, and 48,000 * 64 = 3,072,000 is
 * `dsd64x48`. The names are keys of `S`, hence the `as const`.
 */
const dsdNames = new Map(
  ([64, 128, 256, 512, 1024] as const).flatMap(times => [
    [44_100 * times, `dsd${times}`] as const,
    [48_000 * times, `dsd${times}x48`] as const,
  ]),
)

export function sampleRateToStringNoDsd(rate: number): string {
  const usual = pcmRates.get(rate)
  return usual === undefined ? sampleRateString('auto', rate) : S.current.rateKhz(usual)
}

/** Knows the rates of DSD by their names. */
export function sampleRateToString(rate: number, { showDecimal = true } = {}): string {
  const dsd = dsdNames.get(rate)
  if (dsd) return S.current[dsd]
  // Other rates stay in kHz however high they are, unlike in `sampleRateToStringNoDsd`, which
  // changes to MHz from a million on.
  return pcmRates.has(rate)
    ? sampleRateToStringNoDsd(rate)
    : sampleRateString('kilohertz', rate, { showDecimal })
}

/**
 * The index is the number of channels: 6 gives "5.1". Zero and anything above 8 fall back to a
 * plain count such as "9ch".
 */
const layouts = [undefined, 'Mono', '2ch', '2.1', '4.0', '5.0', '5.1', '7.0', '7.1']

export function channelsToString(channels: number): string {
  return layouts[channels] ?? `${channels}ch`
}

/**
 * One bit means DSD and 64 means floating point; neither is written as a bit depth.
 */
export function bitsToString(bits: number): string {
  if (bits === 1) return S.current.dSD
  return bits === 64 ? S.current.sixtyFourBitFloat : S.current.bit(bits)
}

export function dbToString(context: Pick<ViewContext, 'read'>, decibels: number): string {
  const format = SystemLocaleNumberFormat.decimalPatternWithSystemLocale({
    maximumFractionDigits: 1,
    useGrouping: false,
  })
  return S.of(context).dbString(format.format(decibels))
}

/**
 * Zero gets no sign, and a negative number brings its own.
 */
export function dbToStringWithPlus(context: Pick<ViewContext, 'read'>, decibels: number): string {
  return `${decibels > 0 ? '+' : ''}${dbToString(context, decibels)}`
}

export interface AudioFormatFacts {
  bitsPerSample?: number
  channels?: number
  format?: string
  /** In Hz, as the other rates. */
  sampleRate?: number
  mqaOriginalSampleRate?: number
  /** In kbps. */
  lossyBitrate?: number
  mixedFormat?: boolean
}

/** "FLAC 96 kHz 24bit": as much of a format as is known and worth telling. */
export function audioFormatString({
  bitsPerSample,
  channels,
  format,
  sampleRate,
  mqaOriginalSampleRate,
  lossyBitrate,
  mixedFormat,
}: AudioFormatFacts): string {
  if (mixedFormat) return 'Mixed Track Formats'
  const isLossyFormat = format !== undefined && isLossy(format)
  // Each entry is a text or something falsy, which the filter below drops. Bits are told for
  // lossless formats only, and not when there is just one.
  const parts = [
    format !== undefined && fileFormatToString(format),
    sampleRate !== undefined && sampleRateToString(sampleRate),
    format !== undefined &&
      !isLossyFormat &&
      bitsPerSample &&
      bitsPerSample !== 1 &&
      bitsToString(bitsPerSample),
    channels !== undefined && channels !== 2 && channelsToString(channels),
  ]
  // Brings its own comma and spaces, and so is added after the join.
  const mqa = mqaOriginalSampleRate === undefined ? '' : `, MQA ${sampleRateToString(mqaOriginalSampleRate)} `
  const text = parts.filter(Boolean).join(' ') + mqa
  // A bit rate given for a lossless format is ignored. For an MP3, " 320kbps" follows "MP3 44.1
  // kHz".
  return isLossyFormat && lossyBitrate !== undefined ? `${text}${text && ' '}${lossyBitrate}kbps` : text
}
