/*
 * Makes the rows that other screens are put together from, and the actions behind them. The
 * general row sets the defaults, and the more special ones go through it. A thing's row opens the
 * thing's screen if its kind has one and plays it otherwise, unless the caller passes an action.
 */
import type {
  ActionRef,
  MediaKind,
  PlaceholderKind,
  PlayTarget,
  RowData,
  ScreenKind,
} from '#platform/car/carplay_api.ts'
import { S } from '#src/l10n/s.ts'
import type { MediaItem } from '../facades.ts'

// The rows of all screens are made here, each with what a tap does.

export const opening = (kind: ScreenKind, loadingTitle: string, id?: string): ActionRef => ({
  kind: 'pushScreen',
  screenRef: { kind, id },
  loadingTitle,
})

/**
 * Shuffling is off unless the target says otherwise, since the target is spread over the default.
 */
export const playing = (
  playTarget: Omit<PlayTarget, 'shuffle'> & { readonly shuffle?: boolean },
): ActionRef => ({
  kind: 'playItem',
  playTarget: { shuffle: false, ...playTarget },
})

/**
 * Must be passed explicitly where a tap shall do nothing: leaving out the action makes itemRow
 * open or play the thing.
 */
export const nothing: ActionRef = { kind: 'none' }

/**
 * The looks go over the defaults, but the action comes after them, so looks can't replace it.
 */
export const row = (
  rowId: string,
  title: string,
  action: ActionRef,
  looks: Partial<Omit<RowData, 'rowId' | 'title' | 'action'>> = {},
): RowData => ({
  rowId,
  title,
  placeholder: 'none',
  enabled: true,
  downloadBadge: false,
  explicitBadge: false,
  showsSpinnerOnTap: false,
  ...looks,
  action,
})

/** Starts something that takes a moment. */
export const playRow = (
  rowId: string,
  title: string,
  placeholder: PlaceholderKind,
  target: Parameters<typeof playing>[0],
  enabled = true,
): RowData => row(rowId, title, playing(target), { placeholder, enabled, showsSpinnerOnTap: true })

/**
 * Leaving out the last argument, or passing undefined, gives an enabled row through the default of
 * playRow.
 */
export const shuffleRow = (
  rowId: string,
  target: Pick<PlayTarget, 'behavior' | 'objectId'>,
  enabled?: boolean,
): RowData => playRow(rowId, S.current.shuffle, 'shuffle', { ...target, shuffle: true }, enabled)

/** Whose picture a thing has, and the screen that it opens. */
const kinds: Readonly<
  Record<MediaItem['kind'], { readonly picture: Exclude<MediaKind, 'image'>; readonly opens?: ScreenKind }>
> = {
  album: { picture: 'album', opens: 'albumDetail' },
  artist: { picture: 'artist', opens: 'artistDetail' },
  track: { picture: 'album' },
  playlist: { picture: 'playlist', opens: 'playlistDetail' },
  tarnPlaylist: { picture: 'playlist', opens: 'tarnPlaylistDetail' },
  mix: { picture: 'mix', opens: 'mixDetail' },
  genre: { picture: 'genre', opens: 'genreDetail' },
}

/** Opens a thing's screen, or does something else. */
export function itemRow(item: MediaItem, action?: ActionRef, changes: Partial<RowData> = {}): RowData {
  // The changes are applied last and win over everything derived from the item, even if their
  // value is undefined, which is how a picture is removed.
  const { kind, id, title, subtitle, albumId, isPlayable, isDownloaded, isExplicit } = item
  // A track borrows the picture of its album: track t1 with album a7 asks for the album picture of
  // a7. Without an album id, its own id is used.
  const { picture, opens } = kinds[kind]
  // Tracks have no screen and are played. That function calls back with an action, so this branch
  // isn't taken a second time.
  if (!action && !opens) return playedRow(item)
  return {
    ...row(id, title, action ?? opening(opens!, title, id), {
      subtitle,
      imageKey: { kind: picture, objectId: albumId ?? id },
      placeholder: kind === 'track' ? 'track' : picture,
      enabled: isPlayable,
      downloadBadge: isDownloaded,
      explicitBadge: isExplicit,
    }),
    ...changes,
  }
}

/** Plays an album or a track at once. */
export const playedRow = (item: MediaItem): RowData =>
  itemRow(item, playing({ behavior: item.kind === 'album' ? 'album' : 'track', objectId: item.id }), {
    showsSpinnerOnTap: true,
  })
