import type * as z from 'zod'
import { renamed } from '#common/json_records.ts'

/** How something came to be a recent. */
export const RecentMutationType = renamed({
  search: 'search',
  play: 'play',
  radio: 'radio',
  longNav: 'long_nav',
})
export type RecentMutationType = z.infer<typeof RecentMutationType>
