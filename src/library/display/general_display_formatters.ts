import { S } from '#src/l10n/s.ts'
import { SystemLocaleNumberFormat } from '#src/l10n/system_locale_number_format.ts'
import { sampleRateString } from '#src/library/audio_formats.ts'
import type { DownloadQualityLevel } from '#src/records/downloads/download_quality_level.ts'
import type { DSDPlaybackStrategy } from '#src/records/sound/dsd_playback_strategy.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { splitTitleString } from './splitting_titles.ts'

type Texts = Pick<ViewContext, 'read'>

const oneDecimal = (value: number) =>
  SystemLocaleNumberFormat.decimalPatternWithSystemLocale({
    maximumFractionDigits: 1,
    useGrouping: false,
  }).format(value)

/** Halves go away from zero. */
const rounded = (value: number) => String(Math.sign(value) * Math.round(Math.abs(value)) || 0)

const packedYear = (packed: string) => (/^\d{4}/.test(packed) ? Number(packed.slice(0, 4)) : 0)

const smallWords = new Set(['OF', 'THE', 'TO', 'FROM', 'A'])

/** Turns the library's values into what people read. Lists and names follow the English rules in all languages. */
export const GeneralDisplayFormatters = {
  sampleRateString,
  splitTitleString,

  delimitedStringList: (texts: readonly string[]): string => texts.join(', '),

  delimitedAttributes: (texts: readonly string[]): string => texts.join(' · '),

  /** "A, B and C" */
  grammaticallyDelimitedStringList(texts: readonly string[]): string {
    return [texts.slice(0, -1).join(', '), ...texts.slice(-1)].filter(Boolean).join(' and ')
  },

  /** The same with a piece of its own for each name, and made ones for the texts between them. */
  grammaticallyDelimitedStringTextThemeIdPairList<Piece>(
    pieceOf: (text: string) => Piece,
    names: readonly (readonly [name: string, piece: Piece])[],
  ): Piece[] {
    let rest = GeneralDisplayFormatters.grammaticallyDelimitedStringList(names.map(([name]) => name))
    return names.flatMap(([name, piece]) => {
      const start = rest.indexOf(name)
      if (start < 0) return []
      const before = rest.slice(0, start)
      rest = rest.slice(start + name.length)
      return [pieceOf(before), piece]
    })
  },

  /** For the picture of somebody without one: "HL" of "A House of Lanterns", "Me" of "Marlowe". */
  nameInitialsString(name: string): string {
    const words = name
      .replaceAll("'", '')
      .split(/\s+/)
      .filter(word => word && !smallWords.has(word.toUpperCase()))
      .map(word => [...word])
    const [first = [], last = first] = [words[0], words.at(-1)]
    if (words.length > 1) return `${first[0]}${last[0]}`
    if (first.length < 2) return first.join('')
    return `${first[0]}${/\d/.test(first[0]!) ? first[1] : first.at(-1)}`
  },

  yearRangeString(one: number, other: number): string {
    return [one, other]
      .map(year => Math.max(0, year))
      .sort((a, b) => a - b)
      .join(' - ')
  },

  yearRangeStringFromPackedStrings: (one: string, other: string): string =>
    GeneralDisplayFormatters.yearRangeString(packedYear(one), packedYear(other)),

  // Of the equaliser's filters

  orderString: (order: number): string => rounded(order),

  qualityString: (quality: number): string => oneDecimal(quality),

  frequencyString(context: Texts, frequency: number, { showUnits = true } = {}): string {
    return showUnits ? S.of(context).rateHz(rounded(frequency)) : rounded(frequency)
  },

  gainString(context: Texts, decibels: number, { showPlusSign = true, showUnits = true } = {}): string {
    const gain = Math.abs(decibels) >= 0.1 ? decibels : 0
    const text = `${gain > 0 && showPlusSign ? '+' : ''}${oneDecimal(gain)}`
    return showUnits ? S.of(context).dbString(text) : text
  },

  downloadQualityString(context: Texts, quality: DownloadQualityLevel): string {
    const { cdQuality, balanced, bandwidthOptimized, originalFormat } = S.of(context)
    return { cd: cdQuality, lossyHigh: balanced, lossy: bandwidthOptimized, original: originalFormat }[
      quality
    ]
  },

  dsdPlaybackStrategyDescription(context: Texts, strategy: DSDPlaybackStrategy): string {
    const { convertToPcm, dsdOverPCMv1, initialDCSMethod } = S.of(context)
    return strategy === 'dop' ? dsdOverPCMv1 : strategy === 'dcs' ? initialDCSMethod : convertToPcm
  },
}

export const GeneralDisplayValueTranslators = {
  /** Empty for a quality that isn't known. */
  signalPathStringFromQuality(context: Texts, quality: string): string {
    const s = S.of(context)
    const texts: Record<string, string> = {
      clipping: s.clippingQuality,
      low: s.lossy,
      high: s.highQuality,
      lossless: s.losslessQuality,
      enhanced: s.enhancedQuality,
    }
    return texts[quality] ?? ''
  },

  /** From 0 to 1. */
  ratingValueToUiRatingMagnitude: (rating: number): number => Math.min(Math.max(rating, 0), 10) / 10,
}
