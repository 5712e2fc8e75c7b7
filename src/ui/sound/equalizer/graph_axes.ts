import type { ResponseRange } from '#toolkit/response_line.ts'
import { parameterBounds } from './band_rules.ts'

/** What the equaliser's graphs show. */
export const equalizerRange: ResponseRange = {
  minFrequency: parameterBounds.frequency.min,
  maxFrequency: parameterBounds.frequency.max,
  minDb: parameterBounds.gain.min,
  maxDb: parameterBounds.gain.max,
}

// Places are parts of the graph's width, from its start, and of its height, from its top.

const spanOf = ({ minFrequency, maxFrequency }: ResponseRange) => Math.log(maxFrequency / minFrequency)

export const placeOfFrequency = (range: ResponseRange, frequency: number): number =>
  Math.log(frequency / range.minFrequency) / spanOf(range)

export const frequencyAt = (range: ResponseRange, place: number): number =>
  range.minFrequency * Math.exp(place * spanOf(range))

export const placeOfGain = ({ minDb, maxDb }: ResponseRange, gainDb: number): number =>
  (maxDb - gainDb) / (maxDb - minDb)

export const gainAt = ({ minDb, maxDb }: ResponseRange, place: number): number =>
  maxDb - place * (maxDb - minDb)
