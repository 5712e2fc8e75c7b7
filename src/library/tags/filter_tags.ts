import type { Tag } from './tag.ts'

/** The tags that a list is filtered by, or a page shows. Those that have been deleted meanwhile filter nothing more. */
export const filterTags = (
  tagManager: { findTag(tagId: string): Tag | undefined },
  tagIds: readonly string[],
): readonly Tag[] =>
  tagIds.flatMap(tagId => tagManager.findTag(tagId) ?? []).filter(({ isDeleted }) => !isDeleted)
