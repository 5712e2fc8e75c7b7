/*
 * Holds what is true of bands apart from any view: the ranges of their parameters, which type has
 * which, and how the bands of the selected preset are listed and found. Everything about types
 * derives from one table. A band has no identity of its own; its id is its index in the list
 * written as text, which both the listing and the search depend on.
 */
import type { Core } from '#src/core/core.ts'
import { bandColorIds } from '#src/design_system/themes/colors.ts'
import type { DspFilterParameterType } from '#src/dsp/filter_parameter_text.ts'
import { S } from '#src/l10n/s.ts'
import {
  orderOf,
  type ParametricEqBand,
  type ParametricEqBandType,
} from '#src/records/sound/parametric_eq.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

/** What the views of the equaliser read of the `Core`. */
export type EqualizerCore = Pick<Core, 'dspPresetsManager'>

// — Parameters —

export interface DSPSettingBounds {
  readonly min: number
  readonly max: number
  readonly step?: number
}

/**
 * Both ends belong to the range.
 */
export const parameterBounds: Readonly<Record<DspFilterParameterType, DSPSettingBounds>> = {
  gain: { min: -24, max: 24 },
  frequency: { min: 20, max: 22_000 },
  quality: { min: 0.01, max: 10 },
  order: { min: 1, max: 6 },
}

/** The value, or the end of its range that it is beyond. */
export function clampedParameter(type: DspFilterParameterType, value: number): number {
  const { min, max } = parameterBounds[type]
  return Math.min(Math.max(value, min), max)
}

/**
 * The one source for which parameters a type has. The order of its keys is also that of
 * `bandTypes`, and so of the rows in the menu of types.
 */
const parametersByBandType: Readonly<Record<ParametricEqBandType, readonly DspFilterParameterType[]>> = {
  peakDip: ['frequency', 'gain', 'quality'],
  highShelf: ['frequency', 'gain', 'quality'],
  lowShelf: ['frequency', 'gain', 'quality'],
  lowPass: ['frequency', 'order'],
  highPass: ['frequency', 'order'],
  bandPass: ['frequency', 'quality'],
  bandStop: ['frequency', 'quality'],
}

/**
 * An undefined type, as when there is no band, has no parameter at all.
 */
export const isValidParameterForBandType = (
  bandType: ParametricEqBandType | undefined,
  type: DspFilterParameterType,
): boolean => bandType !== undefined && parametersByBandType[bandType].includes(type)

// — Types of bands —

export const bandTypes = Object.keys(parametersByBandType) as readonly ParametricEqBandType[]

/** The messages are called after the types. */
export const titleForBandType = (context: Pick<ViewContext, 'read'>, type: ParametricEqBandType): string =>
  S.of(context)[type]

// — Bands of the selected preset —

export const mostBands = 20

/**
 * Starts again with the first colour when the colours run out. The index has to be a whole number
 * from 0 up; a negative one or NaN would give undefined in spite of the declared type.
 */
export const bandColorIdOf = (index: number): string => bandColorIds[index % bandColorIds.length]!

/** What the graph shows of a band. */
export interface BandLocusEntry {
  readonly type: ParametricEqBandType
  /** The band's place in the list, from 0. */
  readonly id: string
  readonly frequency: number
  readonly gainDb: number
  readonly q: number | undefined
  /**
   * Worked out from the band for every type, so its presence does not mean that the type uses an
   * order.
   */
  readonly order: number | undefined
  readonly isEnabled: boolean
}

const selectedBands = ({ dspPresetsManager }: EqualizerCore): readonly ParametricEqBand[] =>
  dspPresetsManager?.selectedPreset.dspSettings.parametricEq.bands ?? []

/**
 * Entries are fresh copies of the values, so changing one does not touch the settings. As ids are
 * indexes, removing band '1' makes the former '2' the new '1'.
 */
export const locusEntriesFromParametricEqSettings = (core: EqualizerCore): BandLocusEntry[] =>
  selectedBands(core).map((band, index) => ({
    type: band.type,
    id: String(index),
    frequency: band.frequency,
    gainDb: band.gainDb,
    q: band.q,
    order: orderOf(band),
    isEnabled: band.isEnabled,
  }))

/** The settings' own band, to be changed in place. */
export const bandByIdFromSelectedPresetEqParameters = (
  core: EqualizerCore,
  id: string | undefined,
): ParametricEqBand | undefined =>
  id !== undefined && /^\d+$/.test(id) ? selectedBands(core)[Number(id)] : undefined

/**
 * A new object for each call, since bands are changed in place and a shared one would change in
 * several lists at once.
 */
export const defaultNewEqBand = (): ParametricEqBand => ({
  type: 'peakDip',
  isEnabled: true,
  frequency: 1000,
  gainDb: 0,
  q: 1,
  slope: 1,
})
