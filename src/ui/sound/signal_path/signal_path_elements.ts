/*
 * Turns a raw JSON element of the signal path into what its row shows: quality, connection type,
 * icon key, title, explanation and a line of details. Values are mostly read through `textOf` and
 * `numberOf`, so one that is missing or of the wrong type becomes undefined and usually ends as an
 * empty string. Title and explanation go by `kindOf`, which can fall back to the element's name,
 * while icon, connection and details go by `type` alone. Fixed texts come from the `kinds` table;
 * the functions handle what depends on the element, the DSP preset or the network. `pathQuality`
 * is the one that judges a whole path.
 */
import type { JsonObject } from '#common/json_records.ts'
import type { Core } from '#src/core/core.ts'
import type {
  SignalConnectionType,
  SignalPathElementQuality,
} from '#src/design_system/controls/indicators/signal_path_element.tsx'
import { type PlainMessage, S } from '#src/l10n/s.ts'
import {
  bitsToString,
  channelsToString,
  dbToStringWithPlus,
  fileFormatToString,
  isLossy,
  sampleRateToString,
} from '#src/library/audio_formats.ts'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import {
  contentSourceFromName,
  contentSourceLabels,
  localContentSource,
} from '#src/records/content_source.ts'
import type { SignalPath } from '#src/transport/playback_services.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import type { SignalPathIconKey } from './signal_path_icon.tsx'

// What is said of each element of the signal path, as the playback engine tells it. Any of its values may be missing.

/** As much of the `Core` as explains an element. */
export type SignalPathCore = Pick<Core, 'dspPresetsManager'> & {
  /**
   * Read for the explanation of a `lumo` element, which names the connection.
   */
  readonly connectivity: Pick<Core['connectivity'], 'networkType'>
}

type Texts = Pick<ViewContext, 'read'>
/**
 * A value of another type counts as missing, so the number 5 under a text key gives undefined, not
 * "5".
 */
function textOf(element: JsonObject, key: string): string | undefined {
  const value = element[key]
  return typeof value === 'string' ? value : undefined
}

/**
 * Zero is kept as a value. Callers compare with undefined, so a `gain_db` of 0 is still formatted.
 */
function numberOf(element: JsonObject, key: string): number | undefined {
  const value = element[key]
  return typeof value === 'number' ? value : undefined
}

/**
 * With neither `type` nor `name` this is the empty string, which has no entry in `kinds`: the
 * explanation is then the one for unknown elements.
 */
const kindOf = (element: JsonObject) => textOf(element, 'type') ?? textOf(element, 'name') ?? ''

// — Quality —

/** From the worst to the best. The worst of all elements is that of the path. */
const ranked: readonly SignalPathElementQuality[] = ['clipping', 'low', 'high', 'enhanced', 'lossless']

/**
 * `none` is accepted though it has no rank. Any other unranked value, a missing one included,
 * becomes `clipping`.
 */
export const qualityFromQualityValue = (value: unknown): SignalPathElementQuality =>
  value === 'none' ? value : (ranked.find(quality => quality === value) ?? 'clipping')

/** What nothing is known about counts as clipping. */
export function pathQuality(path: SignalPath | undefined, isClipping: boolean): SignalPathElementQuality {
  // The player's clipping flag outweighs whatever the elements say.
  if (isClipping || !path) return 'clipping'
  const qualities = new Set(path.map(element => qualityFromQualityValue(element['quality'])))
  // Searches from the worst quality up, so the first hit is the worst present: `lossless`, `high`
  // and `none` together give `high`. As `none` is unranked it doesn't lower the result, but a path
  // of nothing else, or an empty one, gives `clipping`.
  return ranked.find(quality => qualities.has(quality)) ?? 'clipping'
}

export function connectionTypeOf(element: JsonObject): SignalConnectionType {
  const type = textOf(element, 'type')
  // Everything between the two ends is intermediate, which includes `transcoded_source` and
  // elements without a type.
  return type === 'source' || type === 'output' ? type : 'intermediate'
}

// — Icon —

const outputIcons = ['airplay', 'cast', 'devialet', 'kef', 'meridian', 'songcast', 'sonos'] as const

/** An element without one is a dot. The `preset` icon is that of the selected preset. */
export function iconKeyOf(element: JsonObject): SignalPathIconKey | 'preset' | undefined {
  const type = textOf(element, 'type')
  switch (type) {
    case 'output':
      // An output whose method has no mark of its own takes the icon of the selected preset.
      return outputIcons.find(method => method === element['method']) ?? 'preset'
    case 'source':
    case 'transcoded_source': {
      const service = elementContentSource(element)
      // The service comes before the download: a downloaded track that names a streaming service
      // still shows that service.
      if (service !== 'unknown') return service
      if (element['is_downloaded'] === true) return 'download'
      // With no known service and no download, an original source is shown as a file and a
      // transcoded one as coming over the network.
      return type === 'source' ? 'file' : 'wifi'
    }
    case 'lumo':
      return 'tarnLumo'
    case 'encoding':
      return type
    default:
      return undefined
  }
}

// — Title and explanation —

/** Where they don't depend on the element. */
type KindTexts = readonly [title: PlainMessage | undefined, description: PlainMessage]

/**
 * Holds message names, not texts, so the language is looked up on each call. An undefined title
 * leaves the row untitled unless the element has a `model`. Kinds whose texts vary, such as
 * `lumo`, `mqa` and `sample_rate_conversion`, have no entry and must be handled in both
 * `elementTitle` and `elementDescription`.
 */
const kinds: Readonly<Record<string, KindTexts>> = {
  source: ['source', 'describesTheFileOrStreamingFormat'],
  transcoded_source: ['transcoding', 'describesTheFileOrStreamingFormat'],
  transcoding: ['transcoding', 'mediaIsBeingTranscodedAccordingTo'],
  encoding: ['encoding', 'mediaIsBeingEncodedAccordingTo'],
  dsd_sample_rate_conversion: ['sampleRateConversion', 'theSampleRateOfYourAudioIsBeingAdjusted'],
  upgrade_bit_depth: ['bitDepthConversion', 'ifDspFeaturesLikeVolumeLeveling'],
  truncate: ['bitDepthConversion', 'theBitDepthOfTheAudioStreamIsBeingReduced'],
  volume_normalization: ['volumeLeveling', 'volumeLevelingUsesR128Data'],
  crossfade: ['crossfade', 'crossfadeOverlapsAdjacentTracks'],
  dsd_to_pcm: ['dsdToPcmConversion', 'audioIsBeingConvertedFromDsdToPcm'],
  pcm_to_dsd: ['sigmaDeltaModulator', 'multiBitAudioIsBeingModulatedIntoA1BitDsdStream'],
  dsd_encapsulate: ['encapsulation', 'dsdContentIsBeingEncapsulatedLosslessly'],
  mono_to_stereo: ['monoToStereo', 'theAudioStreamIsBeingLosslesslyConvertedFromAMonoStream'],
  mqb_preserve: ['preserve', 'mqaCoreStreamsIncludeSignalingInformation'],
  mqb_restore: ['bitDepthConversionWithRestore', 'theSignalIsConvertedTo24BitAndMqaSignaling'],
  dither: ['dither', 'theAudioStreamIsDitheredToEliminateArtifacts'],
  digital_volume: ['dspVolume', 'aDigitalVolumeAdjustmentHasBeenApplied'],
  headroom_gain: ['headroomAdjustment', 'theAudioStreamHasBeenAttenuated'],
  analog_volume: ['analogVolume', 'anAnalogVolumeAdjustmentHasBeenApplied'],
  output: ['output', 'describesTheHardwareAndStreamingTechnology'],
  convolution: ['convolutionFilter', 'theAudioStreamIsBeingConvolved'],
  parametric_eq: ['parametricEq', 'advancedDspOperationsAreBeingPerformed'],
  headphone_eq: ['headphoneEq', 'advancedDspOperationsAreBeingPerformed'],
  procedural_eq: ['proceduralEq', 'advancedDspOperationsAreBeingPerformed'],
  speaker_setup: ['speakerSettings', 'adjustmentsAreBeingPerformedToCompensate'],
  channel_mapping: ['channelMapping', 'channelsAreBeingRemapped'],
  channel_mixing: ['remixChannels', 'channelsAreBeingRemixed'],
  crossfeed: ['crossfeed', 'crossfeedIsBeingApplied'],
  balance: ['balance', 'adjustsThePositionOfTheStereoField'],
  audio_distribution: [undefined, 'audioIsBeingDistributedToMultipleOutputs'],
  equalizer: ['equalizer', 'equalizationIsBeingAppliedToTheAudio'],
  delay: [undefined, 'delaysTheAudioSignal'],
  invert_phase: [undefined, 'thePhaseOfTheSignalIsBeingInverted'],
  downmix_to_mono: ['balanceDSPSettingDescriptionMono', 'theAudioIsBeingDownmixedToASingleChannel'],
  hqplayer: [undefined, 'hqPlayerIsAnUpsampling'],
  devialet: ['devialetAir', 'inventedForHighDefinitionMusicAir'],
}

/** By its "sub_type". */
const mqaStages: typeof kinds = {
  core_decoder: ['mqaCoreDecoder', 'theMqaCoreDecoderPerformsTheFirstUnfold'],
  core_decoder_and_renderer: ['mqaFullDecoder', 'theMqaFulldecoderPerformsAllUnfolding'],
  renderer: ['mqaRenderer', 'theMqaRendererCompletesTheFinalUnfold'],
  authentication: ['authentication', 'duringPlaybackMqaContentIsAuthenticated'],
}

/**
 * Undefined for a missing or unknown `sub_type`; title and explanation then become empty strings.
 */
const mqaStageOf = (element: JsonObject) => mqaStages[textOf(element, 'sub_type') ?? '']

export function elementTitle(context: Texts, element: JsonObject): string {
  const s = S.of(context)
  const model = textOf(element, 'model')
  // A model name wins over every other title, even that of a downloaded source.
  if (model !== undefined) return model
  const kind = kindOf(element)
  const isDownloaded = element['is_downloaded'] === true
  if (kind === 'source' && isDownloaded) return s.downloadedToThisDevice
  if (kind === 'lumo') return isDownloaded ? s.lumo : s.streamingToLumo
  // Matches exactly `sample_rate_conversion` and `pcm_sample_rate_conversion`. The `dsd_` variant
  // gets the same title from the table, where it also has a fixed explanation.
  if (/^(pcm_)?sample_rate_conversion$/.test(kind)) return s.sampleRateConversion
  const name = (kind === 'mqa' ? mqaStageOf(element) : kinds[kind])?.[0]
  // An unknown kind stays untitled here; its explanation is what tells the user that the element
  // is unknown.
  return name ? s[name] : ''
}

export function elementDescription(context: Texts, element: JsonObject, core: SignalPathCore): string {
  const s = S.of(context)
  const kind = kindOf(element)
  switch (kind) {
    case 'lumo':
      return element['is_downloaded'] === true
        ? s.downloadedToThisDevice
        : s.audioIsStreamingFromToLumo(serviceName(s, element), connectionName(s, core))
    case 'sample_rate_conversion':
    case 'pcm_sample_rate_conversion': {
      const from = numberOf(element, 'from_sample_rate')
      const to = numberOf(element, 'to_sample_rate')
      // The direction can't be told from one rate, so nothing is claimed unless both are there.
      if (from === undefined || to === undefined) return ''
      // From 96000 to 48000 is downsampling. Any target that isn't lower, an equal one included,
      // gets the upsampling text.
      return to < from
        ? s.aSampleRateConverterIsDownsamplingTheAudioStream
        : s.aSampleRateConverterIsUpsamplingTheAudioStream
    }
    case 'mqa': {
      const name = mqaStageOf(element)?.[1]
      // Returns an empty string for an unknown stage instead of going on to the text for unknown
      // elements.
      return name ? s[name] : ''
    }
    case 'headphone_eq': {
      const { isEnabled, product, equalizer } = headphoneEqOf(core) ?? {}
      // When the equalizer is off or its product or curve is missing, this case returns nothing
      // and control leaves the switch, so the general DSP text from `kinds` is used.
      if (isEnabled && product && equalizer)
        return s.anEqCompensationCurveByXToOptimizeYourY(equalizer.author, product.name)
    }
  }
  return s[kinds[kind]?.[1] ?? 'unknownElementInTheSignalPathMakeSureSoftwareIsUpToDate']
}

/**
 * Undefined without a presets manager, so callers destructure it with an empty object as default.
 */
const headphoneEqOf = ({ dspPresetsManager }: SignalPathCore) =>
  dspPresetsManager?.selectedPreset.dspSettings.headphoneEq

/** The streaming service that an element names; `unknown` also for the library's own. */
const elementContentSource = (element: JsonObject) => contentSourceFromName(textOf(element, 'content_source'))

function serviceName(s: S, element: JsonObject): string {
  const isLocal = textOf(element, 'content_source')?.toLowerCase() === localContentSource.toLowerCase()
  // The library's own source is tested first because `contentSourceFromName` reports it as
  // `unknown`. With `||`, an empty label also falls through to the text for an unknown source.
  return isLocal
    ? s.sourceYourTarnServer
    : contentSourceLabels[elementContentSource(element)] || s.sourceUnknown
}

/**
 * `none` is worded as an unknown connection, not as a missing one.
 */
const connectionName = (s: S, { connectivity }: SignalPathCore) =>
  ({ wifi: s.wifi, mobile: s.mobileData, none: s.unknownConnection })[connectivity.networkType]

// — Details —

/** In one line: what the element does in numbers, or which one it is. Empty where there is nothing more to say. */
export function elementSubtitle(context: Texts, element: JsonObject, core: SignalPathCore): string {
  const s = S.of(context)
  const rate = (key: string) => mapped(numberOf(element, key), value => sampleRateToString(value))
  const bits = (key: string) => mapped(numberOf(element, key), bitsToString)
  // Gives an empty string unless both rates are known, so no half-filled message appears.
  const rateChange = () =>
    joined(rate('from_sample_rate'), rate('to_sample_rate'), (from, to) => s.sourceRateToTargetRate(from, to))
  const bitsChange = (message: (from: string, to: string) => string) =>
    joined(bits('from_bits_per_sample'), bits('to_bits_per_sample'), message)
  // Uses `type` without falling back to `name`, unlike title and explanation. An element that has
  // just a name therefore gets those two but no details.
  const kind = textOf(element, 'type')
  switch (kind) {
    case 'source':
    case 'transcoded_source':
      return sourceFormat(element)
    case 'output': {
      // The element itself isn't asked: the details of an output are those of the presets
      // manager's current device, its alias before its name.
      const { alias, name } = core.dspPresetsManager?.currentDevice ?? {}
      return alias ?? name ?? ''
    }
    case 'mqa':
      return mqaSubtitle(s, element)
    case 'lumo':
      return s.sarnoPrecisionAudioControl
    case 'dsd_encapsulate': {
      const method = textOf(element, 'method')
      // Two methods have a text; any other gives an empty line.
      return method === 'dop' ? s.dsdOverPcm : method === 'dcs' ? s.initialDcsMethod : ''
    }
    case 'channel_mapping':
    case 'channel_mixing':
    case 'encoding':
    case 'crossfeed':
      return textOf(element, 'description') ?? ''
    case 'pcm_sample_rate_conversion':
      return rateChange() + (textOf(element, 'algorithm') === 'MQA' ? ' (MQA Algorithm)' : '')
    case 'dsd_sample_rate_conversion':
    case 'dsd_to_pcm':
      return rateChange()
    case 'pcm_to_dsd':
      // Names the target rate alone, whereas the other conversions show both ends.
      return rate('to_sample_rate') ?? ''
    case 'upgrade_bit_depth':
    case 'truncate':
      return bitsChange((from, to) => s.sourceRateToTargetRate(from, to))
    case 'mqb_restore':
      return bitsChange((from, to) => s.sourceBitDepthToTargetBitDepthWithMqa(from, to))
    case 'volume_normalization':
    case 'headroom_gain':
      return mapped(numberOf(element, 'gain_db'), gain => dbToStringWithPlus(context, gain)) ?? ''
    case 'parametric_eq':
      return mapped(numberOf(element, 'filter_count'), count => s.bandCountX(count)) ?? ''
    case 'balance': {
      // A missing gain counts as 0, so both sides have a text even when the element reports one of
      // them or neither. Mapping two keys gives two results, which is what the non-null assertions
      // below rely on.
      const [left, right] = ['left_gain_db', 'right_gain_db'].map(key =>
        GeneralDisplayFormatters.gainString(context, numberOf(element, key) ?? 0),
      )
      return s.balanceDSPSettingDescriptionStereo(left!, right!)
    }
    case 'mqb_preserve':
      return s.mqaSignaling
    case 'headphone_eq': {
      const { vendor, product } = headphoneEqOf(core) ?? {}
      // Filtering before joining avoids a stray space when either name is missing.
      return [vendor?.name, product?.name].filter(Boolean).join(' ')
    }
    default:
      return ''
  }
}

/**
 * Tests for undefined and not for falsiness, so 0 and the empty string still reach `map`.
 */
const mapped = <T, R>(value: T | undefined, map: (value: T) => R): R | undefined =>
  value === undefined ? undefined : map(value)

const joined = (
  from: string | undefined,
  to: string | undefined,
  join: (from: string, to: string) => string,
): string => (from === undefined || to === undefined ? '' : join(from, to))

/**
 * Puts together format, sample rate, bit depth or bitrate, and channels, leaving out what is
 * missing. An element with nothing but a sample rate shows just that rate.
 */
function sourceFormat(element: JsonObject): string {
  const format = textOf(element, 'format')
  // Bit depth, channels and bitrate are shown only beside a known format. `isWanted` then chooses
  // between them: lossless formats show the bit depth, lossy ones the bitrate.
  const ofFormat = (isWanted: boolean, key: string, show: (value: number) => string) =>
    format !== undefined && isWanted ? mapped(numberOf(element, key), show) : undefined
  const isLossyFormat = format !== undefined && isLossy(format)
  // The bitrate may come under either key. A numeric `bitrate` is preferred, otherwise `bit_rate`
  // is tried; 320 in a lossy format reads "320kbps".
  const bitrate = numberOf(element, 'bitrate') === undefined ? 'bit_rate' : 'bitrate'
  const parts = [
    mapped(format, fileFormatToString),
    mapped(numberOf(element, 'sample_rate'), rate => sampleRateToString(rate)),
    ofFormat(!isLossyFormat, 'bits_per_sample', bitsToString),
    ofFormat(true, 'channels', channelsToString),
    ofFormat(isLossyFormat, bitrate, rate => `${rate}kbps`),
  ]
  const mqaRate = numberOf(element, 'mqa_original_sample_rate')
  // The suffixes bring their own commas, so they are joined without a separator. `String` lets
  // `is_dts` be either the boolean or the text "true".
  return [
    parts.filter(Boolean).join(' '),
    mqaRate === undefined ? '' : `, MQA ${sampleRateToString(mqaRate)}`,
    String(element['is_dts']) === 'true' ? ', DTS' : '',
  ].join('')
}

function mqaSubtitle(s: S, element: JsonObject): string {
  const kind = textOf(element, 'sub_type')
  if (kind === undefined) return ''
  // The core decoder is described by what it puts out. The other stages below are described by
  // their light and the original sample rate.
  if (kind === 'core_decoder') {
    const rate = mapped(numberOf(element, 'output_sample_rate'), value => sampleRateToString(value))
    const bits = mapped(numberOf(element, 'output_bits_per_sample'), bitsToString)
    // Both rate and bit depth must be known. Signaling is mentioned only when the flag is exactly
    // `true`.
    return joined(rate, bits, (rate, bits) =>
      element['output_has_mqa_signaling'] === true
        ? s.toXWithMqaSignaling(`${rate} ${bits}`)
        : s.toXSampleRateAndBitDepth(`${rate} ${bits}`),
    )
  }
  // `off` maps to an empty text on purpose of the lookup below: it is a known state without a
  // label, whereas a state not listed gives undefined.
  const lights = new Map([
    ['off', ''],
    ['valid', s.mqa],
    ['authored', s.mqaStudio],
    ['test', s.mqaTest],
    ['orfs', s.orfs],
  ])
  const light = lights.get(textOf(element, 'light_state') ?? '')
  const rate = numberOf(element, 'mqa_original_sample_rate')
  // Compares with undefined so that `off` passes. With a rate of 96000, `off` shows the rate
  // alone, `valid` puts its label before it, and a missing or unlisted state shows nothing.
  if (light === undefined || rate === undefined) return ''
  return [light, sampleRateToString(rate)].filter(Boolean).join(' ')
}
