import * as z from 'zod'
import { orElse, orNone, renamed, snakeKeyed, wholeNumber } from '#common/json_records.ts'
import { filledIn } from './filled_in.ts'
import { defaultHeadphonePresetRepositoryUrl } from './headphone_preset_repository.ts'
import { Equalizer, fromEqualizerParameters, Product, Vendor } from './headphone_presets.ts'
import { keyedAs } from './keyed_as.ts'
import { ParametricEqSettings, parametricEqWithDefaults } from './parametric_eq.ts'
import { VolumeLevelingSettings } from './volume_leveling_settings.ts'

// What a preset does to the sound, function by function. Editors change these records in place. A field that was never
// set stays none, so that a new default reaches old presets; `withDefaults` gives what is in force. Gains are in dB,
// frequencies and rates in Hz.

const isEnabled = orElse(z.boolean(), () => false)

export const DSDToPCMFilter = renamed({
  unfiltered: 'unfiltered',
  lowPass24KHz: 'lowpass_24KHz',
  lowPass30KHz: 'lowpass_30KHz',
  lowPass50KHz: 'lowpass_50KHz',
})
export type DSDToPCMFilter = z.infer<typeof DSDToPCMFilter>

export const DSDModulator = renamed({
  fifthOrder: '5th_order',
  seventhOrder: '7th_order',
  fifthOrderClans: '5th_order_clans',
  seventhOrderClans: '7th_order_clans',
})
export type DSDModulator = z.infer<typeof DSDModulator>

/** How DSD becomes PCM. */
export const DSDSettings = snakeKeyed(
  z.object({
    dsdToPcmFilter: orNone(DSDToPCMFilter),
    dsdToPcmGainDb: orNone(z.number()),
    modulator: orNone(DSDModulator),
  }),
)
export type DSDSettings = z.infer<typeof DSDSettings>

export const SampleRateConversionMode = renamed({
  forCompatibilityOnly: 'for_compatibility_only',
  maxPCMRate: 'max_pcm_rate',
  maxPCMRatePowerOf2: 'max_pcm_rate_power_of_2',
  fixedRate: 'fixed_rate',
})
export type SampleRateConversionMode = z.infer<typeof SampleRateConversionMode>

export const SampleRateFilter = renamed({
  minimumPhaseSmooth: 'minimum_phase_smooth',
  minimumPhasePrecise: 'minimum_phase_precise',
  linearPhaseSmooth: 'linear_phase_smooth',
  linearPhasePrecise: 'linear_phase_precise',
})
export type SampleRateFilter = z.infer<typeof SampleRateFilter>

export const SampleRateConversionSettings = snakeKeyed(
  z.object({
    mode: orNone(SampleRateConversionMode),
    /** For a fixed rate. */
    sampleRate: orNone(wholeNumber),
    filter: orNone(SampleRateFilter),
  }),
)
export type SampleRateConversionSettings = z.infer<typeof SampleRateConversionSettings>

export const BalanceSettings = snakeKeyed(
  z.object({
    isEnabled,
    /** Left, right. */
    channelGainDb: orNone(z.tuple([z.number(), z.number()])),
    monoMode: orNone(z.boolean()),
  }),
)
export type BalanceSettings = z.infer<typeof BalanceSettings>

export const HeadroomManagementMode = z.enum(['off', 'auto', 'manual'])
export type HeadroomManagementMode = z.infer<typeof HeadroomManagementMode>

/** Makes room for what the other functions add. */
export const HeadroomManagementSettings = snakeKeyed(
  z.object({ mode: orNone(HeadroomManagementMode), manualGainDb: orNone(z.number()) }),
)
export type HeadroomManagementSettings = z.infer<typeof HeadroomManagementSettings>

export const CrossFeedSettings = snakeKeyed(
  z.object({ isEnabled, feedLevelDb: orNone(z.number()), frequency: orNone(z.number()) }),
)
export type CrossFeedSettings = z.infer<typeof CrossFeedSettings>

export const crossfeedPresets = {
  low: { frequency: 700, feedLevelDb: 4.5 },
  medium: { frequency: 700, feedLevelDb: 6 },
  high: { frequency: 700, feedLevelDb: 9 },
} as const
export type CrossfeedPreset = keyof typeof crossfeedPresets

/** The equaliser that was chosen for the headphones. */
export const HeadphoneEqSettings = keyedAs(
  { isEnabled: 'is_enabled' },
  z.object({
    isEnabled,
    /** Where it comes from. */
    repositoryUrl: orElse(z.string(), defaultHeadphonePresetRepositoryUrl),
    vendor: orNone(Vendor),
    product: orNone(Product),
    equalizer: orNone(Equalizer),
  }),
)
export type HeadphoneEqSettings = z.infer<typeof HeadphoneEqSettings>

/** Everything that is done to the sound. */
export const DSPSettings = snakeKeyed(
  z.object({
    dsd: orElse(DSDSettings, () => ({})),
    sampleRateConversion: orElse(SampleRateConversionSettings, () => ({})),
    balance: orElse(BalanceSettings, () => ({ isEnabled: false })),
    headroomManagement: orElse(HeadroomManagementSettings, () => headroomWithDefaults({})),
    volumeLeveling: orElse(VolumeLevelingSettings, () => ({ isEnabled: true })),
    crossfeed: orElse(CrossFeedSettings, () => ({ isEnabled: false })),
    parametricEq: orElse(ParametricEqSettings, () => parametricEqWithDefaults({ isEnabled: false })),
    headphoneEq: orElse(HeadphoneEqSettings, () => ({
      isEnabled: false,
      repositoryUrl: defaultHeadphonePresetRepositoryUrl(),
    })),
  }),
)
export type DSPSettings = z.infer<typeof DSPSettings>

const headroomWithDefaults = (settings: HeadroomManagementSettings) =>
  filledIn(settings, { mode: 'auto', manualGainDb: -3 })

/** As settings are that nobody has touched, with these sections. */
export const newDSPSettings = (sections?: Partial<DSPSettings>): DSPSettings => ({
  ...DSPSettings.parse({}),
  ...sections,
})

/** The values in force. */
export const withDefaults = (settings: DSPSettings) => ({
  dsd: filledIn(settings.dsd, {
    dsdToPcmFilter: 'lowPass30KHz',
    dsdToPcmGainDb: 6,
    modulator: 'fifthOrderClans',
  }),
  sampleRateConversion: filledIn(settings.sampleRateConversion, {
    mode: 'forCompatibilityOnly',
    sampleRate: 44_100,
    filter: 'minimumPhasePrecise',
  }),
  balance: filledIn(settings.balance, { channelGainDb: [0, 0], monoMode: false }),
  headroomManagement: headroomWithDefaults(settings.headroomManagement),
  volumeLeveling: filledIn(settings.volumeLeveling, { mode: 'auto', defaultGainDb: -5, targetLevelDb: -14 }),
  crossfeed: filledIn(settings.crossfeed, crossfeedPresets.medium),
  parametricEq: parametricEqWithDefaults(settings.parametricEq),
  headphoneEq: settings.headphoneEq,
})

/** What the headphones' equaliser does. */
export const headphoneParametricEq = ({ equalizer, isEnabled }: HeadphoneEqSettings) =>
  parametricEqWithDefaults(
    equalizer ? fromEqualizerParameters(equalizer.parameters, isEnabled) : { isEnabled: false },
  )

/** The functions that the user has switched off since their settings were read. */
const disabledByInteraction = new WeakSet<object>()

/**
 * Switches a function on or off as the user does. Using one of its controls switches it on too, but not (unless with
 * `forceState`) after the user has switched it off.
 */
export function setEnabledStateByInteraction(
  settings: { isEnabled: boolean },
  enabled: boolean,
  { forceState = false } = {},
): void {
  if (!enabled) disabledByInteraction.add(settings)
  else if (disabledByInteraction.has(settings) && !forceState) return
  settings.isEnabled = enabled
}
