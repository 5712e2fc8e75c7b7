import { TagNotFound } from './stored_tags.ts'
import type { Tag } from './tag.ts'

/** Those of the tags that the phone has; one that was just deleted may still be among them. */
export const knownTags = (
  tagManager: { getTag(tagId: string): Tag },
  tagIds: readonly string[],
): readonly Tag[] =>
  tagIds.flatMap(tagId => {
    try {
      return tagManager.getTag(tagId)
    } catch (error) {
      if (error instanceof TagNotFound) return []
      throw error
    }
  })

/** The tags that a list is filtered by. Those that have been deleted meanwhile filter nothing more. */
export const filterTags = (...wanted: Parameters<typeof knownTags>): readonly Tag[] =>
  knownTags(...wanted).filter(({ isDeleted }) => !isDeleted)
