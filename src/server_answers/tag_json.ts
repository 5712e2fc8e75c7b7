/*
 * Translates a tag between the server's JSON and `TagData`: decoding checks the written fields and
 * hands them to the constructor, while encoding hands the instance itself to the object schema,
 * which reads the same fields from it.
 */
import * as z from 'zod'
import { listOf, orElse, orNone, wholeNumber } from '#common/json_records.ts'
import { TagData } from '#src/database/tag_data.ts'
import { TagItem } from '#src/records/collection_items.ts'
import { TagExpansion } from '#src/records/tag_expansion.ts'

const WrittenTag = z.object({
  tagId: z.string(),
  profileId: orNone(z.string()),
  name: z.string(),
  imageUris: listOf(z.string()),
  itemCount: orElse(wholeNumber, () => 0),
  items: listOf(TagItem),
  modificationTime: orNone(z.string()),
  creationTime: orNone(z.string()),
  expansion: orNone(TagExpansion),
})

/** A tag, as the server describes it. */
export const TagJson = z.codec(WrittenTag, z.instanceof(TagData), {
  decode: fields => new TagData(fields),
  encode: tag => tag,
})
