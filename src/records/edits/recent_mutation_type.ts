import * as z from 'zod'
import { renamed } from '#common/json_records.ts'
import { ListedObjectType } from '../model_object_type.ts'

/** How something came to be a recent. */
export const RecentMutationType = renamed({
  search: 'search',
  play: 'play',
  radio: 'radio',
  longNav: 'long_nav',
})
export type RecentMutationType = z.infer<typeof RecentMutationType>

/** What the server takes for a recent. */
export const RecentMutationObjectType = z.enum([...ListedObjectType.options, 'text', 'recent'])
export type RecentMutationObjectType = z.infer<typeof RecentMutationObjectType>

/** The object id that searched texts share. */
export const recentSearchId = 'recent-search-mutation'
