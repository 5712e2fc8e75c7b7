/*
 * Reads a JSON text into checked settings and derives three things from them: the numbers for the
 * sound processing, the gain that levels one sound against others, and the list of stages for the
 * signal path. Text becomes settings in `readEngineSettings`, and what comes out of it is handed
 * to the others, which keep no state between calls. `processingOf` and `stagesOf` both get their
 * headroom from `headroomDb`, so what is shown matches what is applied. The gain of `levelingDb`
 * isn't part of the processing, and `stagesOf` takes such a gain from its caller.
 */
import * as z from 'zod'
import { type EqualizerBand, IirFilter, magnitudeAt } from '#common/iir_filter.ts'
import { listOf, orElse, orNone, renamed, snakeKeyed } from '#common/json_records.ts'
import type { SoundProcessing } from '#common/sound.ts'
import type { PlayRecord } from './engine_library.ts'

const isEnabled = orElse(z.boolean(), () => false)
const decibels = orElse(z.number(), () => 0)

const Band = snakeKeyed(
  z.object({
    type: renamed({
      peakDip: 'peak_dip',
      highShelf: 'high_shelf',
      lowShelf: 'low_shelf',
      lowPass: 'low_pass',
      highPass: 'high_pass',
      bandPass: 'band_pass',
      bandStop: 'band_stop',
    }),
    isEnabled,
    frequency: z.number().positive(),
    gainDb: decibels,
    q: orNone(z.number().positive()),
    /** In dB per octave. */
    slope: orNone(z.number()),
  }),
)
/** One that makes no sense, such as a preset's with a Q of 0, isn't heard; the others are. */
const bands = listOf(z.unknown()).transform(all =>
  all.map(band => Band.safeParse(band).data).filter(band => band !== undefined),
)
const Equalizer = snakeKeyed(z.object({ isEnabled, gainDb: decibels, bands }))
type Equalizer = z.infer<typeof Equalizer>

/** As much of the application's settings as changes what is heard here. */
const EngineSettings = snakeKeyed(
  z.object({
    balance: snakeKeyed(
      z.object({
        isEnabled,
        channelGainDb: orElse(z.tuple([z.number(), z.number()]), (): [number, number] => [0, 0]),
        monoMode: isEnabled,
      }),
    ),
    headroomManagement: snakeKeyed(
      z.object({ mode: z.enum(['off', 'auto', 'manual']), manualGainDb: decibels }),
    ),
    volumeLeveling: snakeKeyed(
      z.object({
        isEnabled,
        mode: z.enum(['auto', 'track', 'album']),
        defaultGainDb: decibels,
        targetLevelDb: z.number(),
      }),
    ),
    crossfeed: snakeKeyed(z.object({ isEnabled, feedLevelDb: z.number(), frequency: z.number().positive() })),
    parametricEq: Equalizer,
    headphoneEq: Equalizer,
  }),
)
export type EngineSettings = z.infer<typeof EngineSettings>

/** None for a text that isn't made of settings. */
export function readEngineSettings(text: string): EngineSettings | undefined {
  try {
    // Broken JSON and JSON of another shape both throw here, and the caller gets the same
    // `undefined` for either.
    return EngineSettings.parse(JSON.parse(text))
  } catch {
    return undefined
  }
}

/**
 * Drops the bands that are switched off and turns a slope into a filter order, at 6 dB per octave
 * for each order. A slope of 24 gives order 4, a missing one or 0 gives 1, and 100 is held at 6.
 */
const bandsOf = ({ bands }: Equalizer): EqualizerBand[] =>
  bands
    .filter(band => band.isEnabled)
    .map(({ type, frequency, gainDb, q, slope }) => ({
      type,
      frequency,
      gainDb,
      q,
      order: Math.min(Math.max(Math.round((slope ?? 6) / 6), 1), 6),
    }))

/**
 * Used for the processing as well as for the headroom, so that the headroom counts just those
 * equalisers that are applied.
 */
const equalizersOf = ({ parametricEq, headphoneEq }: EngineSettings) =>
  [parametricEq, headphoneEq].filter(equalizer => equalizer.isEnabled)

/** What the equalisers add where they add most. */
function largestBoostDb(settings: EngineSettings): number {
  const filter = new IirFilter()
  // The bands of both equalisers go into one list, so a cut in one can make up for a boost in the
  // other at the same frequency.
  const equalizers = equalizersOf(settings)
  const bands = equalizers.flatMap(bandsOf)
  const sections = bands.flatMap(band => filter.sectionsOf(band))
  // Evenly spaced to the ear, from 20 Hz at step 0 to 20,000 Hz at step 199, each about 3.5 %
  // above the one before.
  const steps = Array.from({ length: 200 }, (_, step) => 20 * 1000 ** (step / 199))
  // The peak of a narrow band may lie between two steps.
  const frequencies = [...steps, ...bands.map(band => band.frequency)]
  const largest = Math.max(...frequencies.map(frequency => magnitudeAt(sections, frequency)))
  // The magnitude is a factor: 2 makes about 6 dB. The equalisers' own gains are the same at every
  // frequency, so they can be added afterwards.
  return 20 * Math.log10(largest) + equalizers.reduce((sum, { gainDb }) => sum + gainDb, 0)
}

function headroomDb(settings: EngineSettings): number {
  const { mode, manualGainDb } = settings.headroomManagement
  // Taken as it stands, neither rounded nor kept below 0 as in the automatic mode.
  if (mode === 'manual') return manualGainDb
  if (mode === 'off') return 0
  // The louder channel decides. A balance that only lowers channels counts as 0 and doesn't use up
  // a boost of the equalisers.
  const balance = settings.balance.isEnabled ? Math.max(0, ...settings.balance.channelGainDb) : 0
  // In tenths of a dB and never above 0: a boost of 4.26 with a balance of 1.5 gives -5.8, while
  // equalisers that only lower the sound give 0.
  return Math.min(0, -Math.round((largestBoostDb(settings) + balance) * 10) / 10)
}

export function processingOf(settings: EngineSettings): SoundProcessing {
  const { balance, crossfeed } = settings
  const [leftDb, rightDb] = balance.channelGainDb
  return {
    headroomDb: headroomDb(settings),
    equalizers: equalizersOf(settings).map(equalizer => ({
      gainDb: equalizer.gainDb,
      bands: bandsOf(equalizer),
    })),
    crossfeed: crossfeed.isEnabled
      ? { levelDb: crossfeed.feedLevelDb, frequency: crossfeed.frequency }
      : undefined,
    balance: balance.isEnabled ? { leftDb, rightDb, isMono: balance.monoMode } : undefined,
  }
}

/** The loudness that the server's gains lead to, in LUFS. */
const servedLevelDb = -14

/** `neighbour` plays before or after the sound. Tracks of one album keep their differences. */
export function levelingDb(
  settings: EngineSettings | undefined,
  sound: PlayRecord,
  neighbour: PlayRecord | undefined,
): number {
  // Missing settings end here too, so the lines below can rely on them.
  if (!settings?.volumeLeveling.isEnabled || sound.isRadioStream) return 0
  const { mode, defaultGainDb, targetLevelDb } = settings.volumeLeveling
  // Without a neighbour, a sound counts as part of its album. Two sounds without any album values
  // also match, which does no harm, since `isByAlbum` needs an album gain.
  const isOfAlbum =
    !neighbour || (neighbour.albumGainDb === sound.albumGainDb && neighbour.albumPeakDb === sound.albumPeakDb)
  const wantsAlbum = mode === 'album' || (mode === 'auto' && isOfAlbum)
  // Each kind of gain stands in for the other: the album's is used in track mode if the track has
  // none, and the track's in album mode if the album has none.
  const isByAlbum = sound.albumGainDb !== undefined && (wantsAlbum || sound.trackGainDb === undefined)
  const gain = isByAlbum ? sound.albumGainDb : sound.trackGainDb
  // The default is used as it is, without the target level or the limit by the peak.
  if (gain === undefined) return defaultGainDb
  // An unknown peak counts as 0 dB, so such a sound is never made louder. With a gain of 3, a
  // target of -11 and a peak of -2, the sum is 6, but the result is 2.
  const peak = (isByAlbum ? sound.albumPeakDb : sound.trackPeakDb) ?? 0
  // Louder than this, the loudest moment would be cut off.
  return Math.min(gain + targetLevelDb - servedLevelDb, -peak)
}

export type Stage = Readonly<Record<string, unknown>>

/** What the sound goes through here, as the signal path shows it. */
export function stagesOf(
  settings: EngineSettings | undefined,
  { channels = 2, levelingGainDb }: { channels: number | undefined; levelingGainDb: number },
): Stage[] {
  const isMono = channels === 1
  const adapting: [boolean, Stage][] = [
    [isMono, { type: 'mono_to_stereo', quality: 'lossless' }],
    [channels > 2, { type: 'channel_mixing', description: `${channels}ch to 2ch`, quality: 'high' }],
  ]
  const processing = settings ? processingStages(settings, isMono, levelingGainDb) : []
  // Keeps the order of the lists, with the adapting to two channels in front.
  return [...adapting, ...processing].flatMap(([isThere, stage]) => (isThere ? [stage] : []))
}

/** What is switched on but leaves the sound as it is isn't there. */
function processingStages(
  settings: EngineSettings,
  isMono: boolean,
  levelingGainDb: number,
): [boolean, Stage][] {
  const { balance, crossfeed, headphoneEq, parametricEq } = settings
  const headroom = headroomDb(settings)
  const [left, right] = balance.channelGainDb
  // A band that is switched on counts even when its own gain is 0, since a low pass, for instance,
  // is heard without any.
  const isHeard = ({ isEnabled, gainDb, bands }: Equalizer) =>
    isEnabled && (gainDb !== 0 || bands.some(band => band.isEnabled))
  const quality = 'enhanced'
  return [
    [levelingGainDb !== 0, { type: 'volume_normalization', gain_db: levelingGainDb, quality }],
    [headroom !== 0, { type: 'headroom_gain', gain_db: headroom, quality }],
    [isHeard(parametricEq), { type: 'parametric_eq', filter_count: bandsOf(parametricEq).length, quality }],
    [isHeard(headphoneEq), { type: 'headphone_eq', quality }],
    [
      crossfeed.isEnabled && !isMono,
      { type: 'crossfeed', description: `${crossfeed.frequency} Hz`, quality },
    ],
    [balance.isEnabled && balance.monoMode && !isMono, { type: 'downmix_to_mono', quality }],
    [
      balance.isEnabled && (left !== 0 || right !== 0),
      { type: 'balance', left_gain_db: left, right_gain_db: right, quality },
    ],
  ]
}
