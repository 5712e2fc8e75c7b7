import type { TagData } from '#src/database/tag_data.ts'

export type TagTargetType = 'album' | 'artist' | 'composer' | 'track' | 'composition'
type Tag = Pick<TagData, 'items' | 'expansion'>

/** The ids of the objects that chosen tags cover: as the server expands them, or else what was tagged itself. */
export const TagFilterExpander = {
  expand(tags: readonly Tag[], target: TagTargetType): Set<string> {
    const objectType = target === 'composer' ? 'artist' : target
    return new Set(
      tags.flatMap(
        ({ expansion, items }) =>
          expansion?.[`${target}Ids`] ??
          items.filter(item => item.objectType === objectType).map(item => item.objectId),
      ),
    )
  },

  /** Albums and tracks. */
  expandMany(tags: readonly Tag[]): Set<string> {
    return TagFilterExpander.expand(tags, 'album').union(TagFilterExpander.expand(tags, 'track'))
  },
}
