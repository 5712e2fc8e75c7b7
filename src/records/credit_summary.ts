import * as z from 'zod'
import { jsonObject } from '#common/json_records.ts'
import { GivenRole } from './track_records.ts'

const roles = z.array(GivenRole)

const Summary = z.object({
  artistId: z.string(),
  roles,
  /** Such as "MainPerformer" or "Composer". */
  types: z.array(z.string()),
  trackIds: z.array(z.string()),
  productionRoles: roles,
  performanceRoles: roles,
  composerRoles: roles,
})

/** What one artist did on an album. Roles in the user's language come under keys of their own. */
export const CreditSummary = z.codec(jsonObject, Summary, {
  decode: json => {
    if (json['localizedRoles'] == null) return json as never
    return {
      ...json,
      roles: json['localizedRoles'],
      productionRoles: json['localizedProductionRoles'],
      performanceRoles: json['localizedPerformanceRoles'],
      composerRoles: json['localizedComposerRoles'],
    } as never
  },
  encode: json => json,
})
export type CreditSummary = z.infer<typeof CreditSummary>

const summaries = z.array(CreditSummary)

/** Who did what on an album. */
export const AlbumCreditsSummary = z.object({
  creditedOn: summaries,
  alsoPerformsOn: summaries,
  composers: summaries,
  production: summaries,
})
export type AlbumCreditsSummary = z.infer<typeof AlbumCreditsSummary>
