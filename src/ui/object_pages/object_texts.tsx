import type { TagData } from '#src/database/tag_data.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { Composition } from '#src/library/objects/composition.ts'
import { filterTags } from '#src/library/tags/filter_tags.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { TagSection, type TagSectionProps } from '#src/ui/objects/tag_views.tsx'
import { LocalizedBlobAttribution } from '#src/ui/objects/texts/localized_blob_attribution.tsx'
import { MultiLanguageBlob, type MultiLanguageBlobProps } from '#src/ui/objects/texts/multi_language_blob.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'

/** What the title of a page is about. */
export const titleOf = ({ state }: Album | Artist | Composition): string =>
  'title' in state ? state.title : state.name

/** By whom the texts are that are reviews. */
const reviewers = { album: 'rovi-albums', artist: 'rovi-artists', composition: 'rovi-compositions' }

export interface ObjectTextsProps
  extends Omit<MultiLanguageBlobProps, 'reviewSources' | 'attributionBuilder'> {
  type: keyof typeof reviewers
  objectId: string
}

/** What has been written about an object, in the languages that the user reads. */
export function ObjectTexts({ type, objectId, ...texts }: ObjectTextsProps) {
  const padding = usePagePadding()
  return (
    <MultiLanguageBlob
      contentPadding={{ ...padding, paddingTop: 0, paddingBottom: 0 }}
      {...texts}
      reviewSources={[reviewers[type]]}
      attributionBuilder={blob => (
        <CoreObjectWidget
          type={type}
          objectId={objectId}
          builder={object => <LocalizedBlobAttribution blob={blob} fallbackSourceTitle={titleOf(object)} />}
        />
      )}
    />
  )
}

export interface ObjectTagsProps extends Omit<TagSectionProps, 'tags'> {
  tags: readonly Pick<TagData, 'tagId'>[] | undefined
}

/** What an object is marked with, and its genres; each leads to more like it. Nothing without any. */
export function ObjectTags({ tags = [], genres = [], ...section }: ObjectTagsProps) {
  const { tagManager } = useCore()
  useListenable(tagManager)
  const known = filterTags(
    tagManager,
    tags.map(({ tagId }) => tagId),
  )
  return known.length + genres.length > 0 && <TagSection {...section} tags={known} genres={genres} />
}
