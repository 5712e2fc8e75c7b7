import * as z from 'zod'
import { IirFilter, type IirSos } from '#common/iir_filter.ts'
import { orElse, orNone, renamed, snakeKeyed, wholeNumber } from '#common/json_records.ts'
import { filledIn } from './filled_in.ts'

export const ParametricEqBandType = renamed({
  peakDip: 'peak_dip',
  highShelf: 'high_shelf',
  lowShelf: 'low_shelf',
  lowPass: 'low_pass',
  highPass: 'high_pass',
  bandPass: 'band_pass',
  bandStop: 'band_stop',
})
export type ParametricEqBandType = z.infer<typeof ParametricEqBandType>

/** Read as the usual value where the JSON has none, but written as none. */
const orUsual = (schema: z.ZodType<number, number>, usual: number) =>
  z.codec(orNone(schema), z.number().optional(), { decode: value => value ?? usual, encode: value => value })

/** Editors change it in place. */
export const ParametricEqBand = snakeKeyed(
  z.object({
    type: ParametricEqBandType,
    isEnabled: orElse(z.boolean(), () => false),
    frequency: wholeNumber,
    gainDb: orElse(z.number(), () => 0),
    q: orUsual(z.number(), 1),
    /** In dB per octave. */
    slope: orUsual(wholeNumber, 6),
  }),
)
export type ParametricEqBand = z.infer<typeof ParametricEqBand>

export const ParametricEqSettings = snakeKeyed(
  z.object({
    isEnabled: orElse(z.boolean(), () => false),
    gainDb: orNone(z.number()),
    bands: orNone(z.array(ParametricEqBand)),
  }),
)
export type ParametricEqSettings = z.infer<typeof ParametricEqSettings>

/** The order of a low or high pass, from 1 to 6; none without a slope. */
export const orderOf = ({ slope }: Pick<ParametricEqBand, 'slope'>): number | undefined =>
  slope === undefined ? undefined : Math.min(Math.max(Math.round(slope / 6), 1), 6)

export const slopeOfOrder = (order: number): number => order * 6

const flatBand = (type: ParametricEqBandType, frequency: number): ParametricEqBand => ({
  type,
  isEnabled: true,
  frequency,
  gainDb: 0,
  q: 1,
  slope: 6,
})

const defaultBands = (): ParametricEqBand[] => [
  flatBand('lowShelf', 100),
  flatBand('peakDip', 200),
  flatBand('peakDip', 1000),
  flatBand('peakDip', 2000),
  flatBand('highShelf', 6000),
]

/** The equaliser with its effective values. Bands that it has are shared, not copied. */
export const parametricEqWithDefaults = (settings: ParametricEqSettings) =>
  filledIn(settings, { gainDb: 0, bands: defaultBands() })

const filter = new IirFilter()

/** The filters whose response the equaliser's curve shows; its overall gain isn't in them. */
export const secondOrderSections = ({ bands = [] }: ParametricEqSettings): IirSos[] =>
  bands
    .filter(band => band.isEnabled)
    .flatMap(band => filter.sectionsOf({ ...band, order: orderOf(band) ?? 1 }))
