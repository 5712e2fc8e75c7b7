import * as z from 'zod'
import { jsonObject } from '#common/json_records.ts'

const image = z
  .union([z.string(), z.object({ uri: z.string().min(1) }).transform(({ uri }) => uri)])
  .optional()
  .catch(undefined)

/** What isn't an object is no chip. */
function chipsOf(what: 'Genre' | 'Mood') {
  const error = `${what} payload must include non-empty name and path values.`
  const text = z.string({ error }).trim().min(1, { error })
  const chip = z
    .object({ name: text, path: text, image })
    .transform(({ image, ...chip }) => ({ ...chip, imageUri: image }))
  return z
    .array(z.unknown())
    .nullish()
    .transform(list => (list ?? []).filter(item => jsonObject.safeParse(item).success))
    .pipe(z.array(chip))
}

export const TidalLandingGenreChips = z.object({ genres: chipsOf('Genre') }).transform(({ genres }) => genres)
export const TidalLandingMoodChips = z.object({ moods: chipsOf('Mood') }).transform(({ moods }) => moods)

/** A genre or a mood that leads to a page of its own. */
export type TidalLandingChip = z.infer<typeof TidalLandingGenreChips>[number]
