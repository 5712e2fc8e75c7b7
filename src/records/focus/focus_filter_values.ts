import * as z from 'zod'
import { orElse } from '#common/json_records.ts'

export const FocusCategory = z.enum([
  'genres',
  'releaseDate',
  'performers',
  'composers',
  'production',
  'mostPlayed',
  'playedInTheLast',
  'addedInTheLast',
  'labels',
  'rating',
  'other',
  'inspector',
  'sampleRate',
  'bitDepth',
  'channelLayout',
  'albumType',
  'storageLocations',
  'format',
  'countries',
  'performerType',
  'periods',
  'birthPlaces',
  'deathPlaces',
  'instrumentations',
  'forms',
])
export type FocusCategory = z.infer<typeof FocusCategory>

/** Whether an item must match all values that are chosen in a category, or any of them. */
export const CriteriaMode = z.codec(z.literal([0, 1]), z.enum(['and', 'or']), {
  decode: number => (number === 0 ? 'and' : 'or'),
  encode: mode => (mode === 'and' ? 0 : 1),
})
export type CriteriaMode = z.infer<typeof CriteriaMode>

export const FilterableType = z.enum([
  'histogramNumber',
  'histogramString',
  'histogramGenre',
  'histogramPerformer',
  'histogramAlbumType',
  'histogramLocation',
  'histogramFileFormat',
  'histogramImageSize',
  'booleanFilterOption',
  'releasedDateOption',
  'dayRangeOption',
  'mostPlayedOption',
  'rangeFilterOption',
  'ratingFilterOption',
])
export type FilterableType = z.infer<typeof FilterableType>

export const FilterItem = z.object({
  category: FocusCategory,
  excluded: orElse(z.boolean(), () => false),
  value: z.looseObject({ valueType: FilterableType }),
})
export type FilterItem = z.infer<typeof FilterItem>

/** What narrows a library browser. */
export const FocusFilterValues = z.object({
  filters: z.array(FilterItem),
  /** A category without a mode counts as `and`. */
  criteriaModes: orElse(z.partialRecord(FocusCategory, CriteriaMode), () => ({})),
})
export type FocusFilterValues = z.infer<typeof FocusFilterValues>
