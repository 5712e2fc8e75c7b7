import type { Album } from '#src/library/objects/album.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { DownloadStatus } from '#src/records/downloads/download_status.ts'

/** What albums, tracks and playlists are marked with, in the order in which the marks stand. */
export const albumBadgeTypes = [
  'ExplicitAlbumBadge',
  'ListenLater',
  'DownloadCompleteAlbumBadge',
  'SmartDownloadCompleteAlbumBadge',
  'DownloadQueuedAlbumBadge',
  'FavoriteAlbumBadge',
  'LibraryAlbumBadge',
  'BannedBadge',
  'QobuzAlbumBadge',
  'TIDALAlbumBadge',
  'KKBOXAlbumBadge',
  'NugsBadge',
  'LyricsAlbumBadge',
  'iTunesAlbumBadge',
] as const
export type AlbumBadgeType = (typeof albumBadgeTypes)[number]

const all = new Set(albumBadgeTypes)
const only = (...types: AlbumBadgeType[]): ReadonlySet<AlbumBadgeType> => new Set(types)
const without = (...types: AlbumBadgeType[]): ReadonlySet<AlbumBadgeType> => all.difference(new Set(types))

/** Which badges there is room for, by where they stand. */
export const badgesIn = {
  cover: without('NugsBadge'),
  albumRow: without('LyricsAlbumBadge', 'iTunesAlbumBadge'),
  trackRow: without(
    'ExplicitAlbumBadge',
    'SmartDownloadCompleteAlbumBadge',
    'LyricsAlbumBadge',
    'iTunesAlbumBadge',
  ),
  /** A track on the page of its album or show. */
  albumTrack: only(
    'ListenLater',
    'DownloadCompleteAlbumBadge',
    'SmartDownloadCompleteAlbumBadge',
    'DownloadQueuedAlbumBadge',
    'FavoriteAlbumBadge',
    'BannedBadge',
  ),
  playlistLine: without('ExplicitAlbumBadge', 'NugsBadge', 'LyricsAlbumBadge'),
  /** On wide screens, where favourites have a place of their own. */
  playlistTableLine: without(
    'ExplicitAlbumBadge',
    'SmartDownloadCompleteAlbumBadge',
    'FavoriteAlbumBadge',
    'LyricsAlbumBadge',
    'iTunesAlbumBadge',
  ),
  /** Source and favourites have cells of their own there. */
  trackTable: only('ListenLater', 'DownloadCompleteAlbumBadge', 'DownloadQueuedAlbumBadge', 'BannedBadge'),
}

/** What a badge set knows besides the object itself. */
export interface BadgeFacts {
  /** Of a track: that of the album or playlist around it, as long as its own file isn't there. */
  readonly downloadStatus?: DownloadStatus | undefined
  readonly isSmartDownload?: boolean | undefined
  /** The services that a browsed album can be had from, by their names. */
  readonly sources?: readonly string[] | undefined
  /** Those through which it is in the library. */
  readonly librarySources?: readonly string[] | undefined
  /** The list shows only what is in the library. */
  readonly filteringByLibrary?: boolean | undefined
}

type Badges = Partial<Record<AlbumBadgeType, boolean | undefined>>

const queued: readonly (DownloadStatus | undefined)[] = [
  'pending',
  'enqueued',
  'inProgress',
  'conversionInProgress',
  'paused',
  'conversionPaused',
]

function downloadOf(object: BadgedObject, { downloadStatus, isSmartDownload = false }: BadgeFacts): Badges {
  const isCompleted = downloadStatus === 'completed'
  const isTrack = object.objectType === 'track'
  const isQueued = queued.includes(downloadStatus) || (!isTrack && downloadStatus === 'conversionEnqueued')
  return {
    SmartDownloadCompleteAlbumBadge: isCompleted && isSmartDownload,
    DownloadCompleteAlbumBadge: isCompleted && !isSmartDownload,
    // What smart downloads want to have comes by itself.
    DownloadQueuedAlbumBadge: isQueued && (isTrack || !isSmartDownload),
  }
}

const marksOf = (object: Album | Track): Badges => ({
  ListenLater: object.getStatus() === 'listenLater',
  ExplicitAlbumBadge: object.state.containsExplicitContent,
  BannedBadge: object.isBanned,
  LibraryAlbumBadge: object.isInLibrary,
  FavoriteAlbumBadge: object.isFavorite,
})

const servicesOf = ({ fromTidal, fromQobuz, fromKkbox }: BadgedObject): Badges => ({
  TIDALAlbumBadge: fromTidal,
  QobuzAlbumBadge: fromQobuz,
  KKBOXAlbumBadge: fromKkbox,
})

function servicesOfAlbum(album: Album, facts: BadgeFacts): Badges {
  const { sources, librarySources, filteringByLibrary } = facts
  const isOnlyLibrary = filteringByLibrary && sources !== undefined && librarySources !== undefined
  const named = isOnlyLibrary ? librarySources : (sources ?? [])
  const own = isOnlyLibrary
    ? {}
    : { ...servicesOf(album), NugsBadge: album.fromNugs || named.includes('Nugs') }
  return {
    ...own,
    ...(named.includes('Tidal') && { TIDALAlbumBadge: true }),
    ...(named.includes('Qobuz') && { QobuzAlbumBadge: true }),
    ...(named.includes('KKBox') && { KKBOXAlbumBadge: true }),
  }
}

function specialOf(object: BadgedObject, facts: BadgeFacts): Badges {
  switch (object.objectType) {
    case 'album':
      return { ...marksOf(object), ...servicesOfAlbum(object, facts) }
    case 'track':
      return { ...marksOf(object), ...servicesOf(object), LyricsAlbumBadge: object.state.hasLyrics }
    case 'playlist':
      return { ...servicesOf(object), iTunesAlbumBadge: object.fromItunes }
  }
}

export type BadgedObject = Album | Track | Playlist

export function badgesOf(object: BadgedObject, facts: BadgeFacts = {}): AlbumBadgeType[] {
  const badges = { ...downloadOf(object, facts), ...specialOf(object, facts) }
  return albumBadgeTypes.filter(type => badges[type])
}
