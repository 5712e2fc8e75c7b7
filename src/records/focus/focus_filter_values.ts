import * as z from 'zod'
import { orElse } from '#common/json_records.ts'
import { Filterable, isSameValue } from './filterable.ts'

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

/** How a category is shown and chosen from. The message that names it is called as it is. */
interface CategoryTraits {
  /** One value at a time, besides those that an item has or hasn't. */
  isSingleSelection?: boolean
  /** Items may be asked to match all of its values, or any. */
  hasCriteriaMode?: boolean
  /** The server looks for values by text. */
  isSearchable?: boolean
  isChipItemView?: boolean
  /** All values are offered at once, not only the first few. */
  showsAllOptions?: boolean
}

const many = { hasCriteriaMode: true, isSearchable: true }
const oneChip = { isSingleSelection: true, isChipItemView: true, showsAllOptions: true }

export const categoryTraits: Partial<Record<FocusCategory, CategoryTraits>> = {
  genres: { hasCriteriaMode: true },
  releaseDate: { isSingleSelection: true },
  performers: many,
  composers: many,
  production: many,
  mostPlayed: oneChip,
  playedInTheLast: oneChip,
  addedInTheLast: oneChip,
  labels: many,
  rating: oneChip,
  other: { showsAllOptions: true },
  inspector: { showsAllOptions: true },
  albumType: { showsAllOptions: true },
  countries: many,
  performerType: { isChipItemView: true, showsAllOptions: true },
  periods: { hasCriteriaMode: true },
  birthPlaces: many,
  deathPlaces: many,
  instrumentations: many,
  forms: many,
}

export const FilterItem = z.object({
  category: FocusCategory,
  excluded: orElse(z.boolean(), () => false),
  value: Filterable,
})
export type FilterItem = z.infer<typeof FilterItem>

/** What narrows a library browser. */
export const FocusFilterValues = z.object({
  filters: z.array(FilterItem),
  /** A category without a mode counts as `and`. */
  criteriaModes: orElse(z.partialRecord(FocusCategory, CriteriaMode), () => ({})),
})
export type FocusFilterValues = z.infer<typeof FocusFilterValues>

/** The same value of the same category, whether it is asked for or excluded. */
export const hasSameIdentity = (one: FilterItem, other: FilterItem): boolean =>
  one.category === other.category && isSameValue(one.value, other.value)
