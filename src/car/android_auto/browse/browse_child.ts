import type { MediaKind, SourceError } from '../domain.ts'

export type BrowseIcon =
  | 'home'
  | 'library'
  | 'browse'
  | 'downloads'
  | 'albums'
  | 'artists'
  | 'playlists'
  | 'genres'
  | 'play'
  | 'radio'
  | 'shuffle'

export type ItemStyle = 'list' | 'grid'
export type ChildrenStyle = ItemStyle | 'gridWithListActions'

/** A row of the car's browse tree. */
export interface BrowseChild {
  readonly mediaId: string
  readonly title: string
  readonly subtitle?: string | undefined
  readonly artworkUri?: string | undefined
  /** The car asks for its children when it is opened. */
  readonly isBrowsable: boolean
  readonly isPlayable: boolean
  /** Of a thing of the library. */
  readonly mediaType?: MediaKind | undefined
  readonly childrenStyle?: ChildrenStyle | undefined
  readonly icon?: BrowseIcon | undefined
  /** The heading that it stands under. */
  readonly groupTitle?: string | undefined
  /** Its own looks, whatever the list around it has. */
  readonly singleItemStyle?: ItemStyle | undefined
}

/** With an error there are no items. */
export interface BrowseChildren {
  readonly items: readonly BrowseChild[]
  readonly error?: SourceError | undefined
}
