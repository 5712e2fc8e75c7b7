import * as z from 'zod'
import { orNone, wholeNumber } from '#common/json_records.ts'

/** A genre as named in lists and filters. */
export const Genre = z.object({
  /** In the server's vocabulary. */
  name: z.string(),
  get parentGenre(): z.ZodType<Genre | undefined> {
    return orNone(Genre)
  },
  localizedName: orNone(z.string()),
  imageUri: orNone(z.string()),
})
export interface Genre {
  name: string
  parentGenre?: Genre | undefined
  localizedName?: string | undefined
  imageUri?: string | undefined
}

/** What a genre's own page shows. It names its parent instead of holding it. */
export const GenreFull = z.object({
  name: z.string(),
  localizedName: orNone(z.string()),
  imageUri: orNone(z.string()),
  subGenres: z.array(Genre),
  parent: orNone(z.string()),
  localizedParent: orNone(z.string()),
  description: orNone(z.string()),
})
export type GenreFull = z.infer<typeof GenreFull>

export const GenreWithMinutesPlayed = z.object({ genre: Genre, minutesPlayed: wholeNumber })
export type GenreWithMinutesPlayed = z.infer<typeof GenreWithMinutesPlayed>

/** A genre of the Qobuz catalogue, which has ids of its own. */
export const QobuzGenre = z.object({ name: z.string(), id: z.string() })
export type QobuzGenre = z.infer<typeof QobuzGenre>
