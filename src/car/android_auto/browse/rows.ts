/*
 * Turns summaries, categories and actions into rows for the browse tree. Each row goes through one
 * of two base functions, which encode a typed node into the media id and fix whether the row opens
 * or plays. The id carries what is needed later, since decoding it is how a choice finds its
 * thing, its action and its place in a list. Nothing here loads data or keeps state.
 */
import type { ChildrenStyle, MediaIcon } from '#platform/car/android_auto_api.ts'
import type { PlainMessage, S } from '#src/l10n/s.ts'
import { type CarConnection, isOffline } from '../../connection.ts'
import type { CarPlayAction, MediaKind, MediaSummary } from '../domain.ts'
import type { BrowseChild } from './browse_child.ts'
import {
  type BrowseCategory,
  BrowseUriCodec,
  type IssuedNode,
  type NoticeKind,
  type PlayParent,
} from './browse_uri_codec.ts'

// The rows of the browse tree are made here alone, each with the id that opens or plays it.

type Looks = Omit<BrowseChild, 'mediaId' | 'title' | 'isBrowsable' | 'isPlayable'>

/**
 * The looks are spread last but can't overturn the fields above, because their type leaves those
 * four out.
 */
export const browsableRow = (node: IssuedNode, title: string, looks?: Looks): BrowseChild => ({
  mediaId: BrowseUriCodec.encode(node),
  title,
  isBrowsable: true,
  isPlayable: false,
  ...looks,
})

export const playableRow = (node: IssuedNode, title: string, looks?: Looks): BrowseChild => ({
  mediaId: BrowseUriCodec.encode(node),
  title,
  isBrowsable: false,
  isPlayable: true,
  ...looks,
})

/** How the page of a thing looks, and the icon that stands for it. Tracks have no page. */
const looksOfKinds: Readonly<Record<MediaKind, Pick<Looks, 'childrenStyle' | 'icon'>>> = {
  album: { childrenStyle: 'list', icon: 'albums' },
  artist: { childrenStyle: 'list', icon: 'artists' },
  composer: { childrenStyle: 'list', icon: 'artists' },
  playlist: { childrenStyle: 'list', icon: 'playlists' },
  tarnPlaylist: { childrenStyle: 'list', icon: 'playlists' },
  mix: { childrenStyle: 'list' },
  composition: { childrenStyle: 'list' },
  genre: { childrenStyle: 'gridWithListActions', icon: 'genres' },
  track: {},
}

/** Opens the page of a thing. */
export function summaryRow(summary: MediaSummary, groupTitle?: string): BrowseChild {
  const { kind, id, title, subtitle, artworkUri } = summary
  // The group title may stay undefined, which withStructuralRow takes as having no heading.
  const looks = { subtitle, artworkUri, mediaType: kind, ...looksOfKinds[kind], groupTitle }
  return browsableRow({ type: 'entity', kind, id }, title, looks)
}

/** Plays from this track on in what lists it, or the track alone when there is no such thing. */
export function trackRow(track: MediaSummary, groupTitle: string, parent?: PlayParent): BrowseChild {
  const { kind, id, title, subtitle, artworkUri, rowId } = track
  // The parent and rowId let a repeated track be told apart: track 7 in row r of album 1 is
  // decoded as album 1, starting at r. Without a rowId the track's own id marks the start; without
  // a parent just this track plays.
  const context = parent
    ? ({ action: 'playFromHere', parent, rowId } as const)
    : ({ action: 'playNow' } as const)
  const looks = { subtitle, artworkUri, mediaType: kind, groupTitle }
  return playableRow({ type: 'playable', kind, id, context }, title, looks)
}

/**
 * An action that is not listed gets no icon.
 */
const actionIcons: Readonly<Partial<Record<CarPlayAction, MediaIcon>>> = {
  playNow: 'play',
  startRadio: 'radio',
  shuffle: 'shuffle',
}

/** Plays all of a thing, on its own page. */
export const entityActionRow = (action: CarPlayAction, thing: PlayParent, title: string): BrowseChild =>
  playableRow({ type: 'playable', ...thing, context: { action } }, title, { icon: actionIcons[action] })

export const shuffleRow = (category: BrowseCategory, title: string): BrowseChild =>
  playableRow({ type: 'categoryPlay', category, action: 'shuffle' }, title, { icon: 'shuffle' })

/** Says why there is nothing else in a list. */
export const noticeRow = (notice: NoticeKind, text: string): BrowseChild =>
  browsableRow({ type: 'notice', notice }, text)

interface CategoryLooks {
  readonly title: PlainMessage
  readonly childrenStyle: ChildrenStyle
  readonly icon?: MediaIcon
}

/**
 * Titles are message keys, not texts, so the table holds for every language and is looked up in
 * the texts given at each call.
 */
const looksOfCategories: Readonly<Record<BrowseCategory, CategoryLooks>> = {
  library: { title: 'library', childrenStyle: 'list', icon: 'library' },
  browse: { title: 'browse', childrenStyle: 'grid', icon: 'browse' },
  downloads: { title: 'downloads', childrenStyle: 'list', icon: 'downloads' },
  albums: { title: 'albums', childrenStyle: 'gridWithListActions', icon: 'albums' },
  artists: { title: 'artists', childrenStyle: 'grid', icon: 'artists' },
  playlists: { title: 'playlists', childrenStyle: 'grid', icon: 'playlists' },
  genres: { title: 'genres', childrenStyle: 'grid' },
}

export const categoryTabRows = (categories: readonly BrowseCategory[], s: S): BrowseChild[] =>
  categories.map(category => {
    // Taking the key out keeps it from overwriting the translated title when the looks are spread
    // into the row.
    const { title, ...looks } = looksOfCategories[category]
    return browsableRow({ type: 'category', category }, s[title], looks)
  })

/**
 * The texts come in as an argument, so all tabs of one answer are in the same language. Home has
 * its own node type and so stands outside the category table.
 */
export const rootTabsFor = (s: S): BrowseChild[] => [
  browsableRow({ type: 'home' }, s.home, { childrenStyle: 'grid', icon: 'home' }),
  ...categoryTabRows(['library', 'browse', 'downloads'], s),
]

/** Artists aren't downloaded. */
export const libraryCategoriesFor = (connection: CarConnection): BrowseCategory[] =>
  isOffline(connection)
    ? ['albums', 'playlists', 'downloads']
    : ['albums', 'artists', 'playlists', 'downloads']
