import type { MediaItemDto } from '#platform/car/android_auto_api.ts'
import type { MediaKind, SourceError } from '../domain.ts'

/** A row of the car's browse tree. */
export interface BrowseChild extends Omit<MediaItemDto, 'mediaType'> {
  /** Of a thing of the library. */
  readonly mediaType?: MediaKind | undefined
}

/** With an error there are no items. */
export interface BrowseChildren {
  readonly items: readonly BrowseChild[]
  readonly error?: SourceError | undefined
}
