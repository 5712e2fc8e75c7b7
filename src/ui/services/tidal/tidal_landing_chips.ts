import * as z from 'zod'
import { jsonObject } from '#common/json_records.ts'

const name = z.string().trim().min(1)

const image = z
  .union([z.string(), z.object({ uri: z.string().min(1) }).transform(({ uri }) => uri)])
  .optional()
  .catch(undefined)

/** A genre or a mood that leads to a page of its own. */
export const TidalLandingChip = z
  .object({ name, path: name, image })
  .transform(({ image, ...chip }) => ({ ...chip, imageUri: image }))
export type TidalLandingChip = z.infer<typeof TidalLandingChip>

/** What isn't an object is no chip. */
const chips = z
  .array(z.unknown())
  .nullish()
  .transform(list => (list ?? []).filter(item => jsonObject.safeParse(item).success))
  .pipe(z.array(TidalLandingChip))

export const TidalLandingGenreChips = z.object({ genres: chips }).transform(({ genres }) => genres)
export const TidalLandingMoodChips = z.object({ moods: chips }).transform(({ moods }) => moods)
