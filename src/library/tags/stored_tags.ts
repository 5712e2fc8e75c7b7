import type { Box } from '#platform/object_store/box.ts'
import type { TagData } from '#src/database/tag_data.ts'
import { Loggers } from '#src/logging/logging_category.ts'

type Tags = Box<TagData>

export class TagNotFound extends Error {
  override name = 'TagNotFound'

  constructor(tagId: string) {
    super(`tag with id ${tagId} not found`)
  }
}

/** The server's tags, as stored on the phone. */
export const StoredTags = {
  get: (tagId: string, tags: Tags): TagData | undefined => tags.query({ tagId }).findFirst(),

  fromTagId(tagId: string, tags: Tags): TagData {
    const tag = StoredTags.get(tagId, tags)
    if (!tag) throw new TagNotFound(tagId)
    return tag
  },

  /** Takes over what the server now says of a tag, except its times. */
  updateTag(news: TagData, tags: Tags): void {
    const stored = StoredTags.fromTagId(news.tagId, tags)
    const { profileId, name, imageUris, itemCount, items, expansion } = news
    Loggers.dbOperation.fine(`Update tag ${name}`)
    tags.put(Object.assign(stored, { profileId, name, imageUris, itemCount, items, expansion }))
  },

  /** Does nothing when it isn't there. */
  removeTag(tagId: string, tags: Tags): void {
    tags.query({ tagId }).remove()
  },
}
