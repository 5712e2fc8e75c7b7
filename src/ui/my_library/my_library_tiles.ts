/*
 * Describes the library's tiles as plain data, apart from how they are drawn. `tileSettings`
 * builds the list from the localized strings, with tap handlers bound to the given view context.
 * The order of the array is the order on the screen. A tile that depends on a condition evaluates
 * to `false` when it doesn't apply, and the filter at the end takes it out. Nothing is subscribed
 * to here: a changed condition shows when the caller calls again.
 */
import { Bits } from '#src/bits/bits.ts'
import type { S } from '#src/l10n/s.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import type { IconName } from '#toolkit/text/icon_names.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

export interface LibraryTileSettings {
  title: string
  /**
   * Has to be unique in the list: it is the React key of the tile and also ends its automation id,
   * as in `library_tile_albums`.
   */
  identifier: string
  icon: IconName
  /** Opens the tile's browser. */
  onTap: () => void
  /**
   * Goes to the log point as the item's description. It is not localized, so the logs read the
   * same in every language.
   */
  logName: string
  /** In a row; 28 unless told otherwise. */
  iconSize?: number
  /** Added to what a row has between the icon and the title. */
  extraIconSpacing?: number
  /** On a card the icon is narrower than others, with more room behind it. */
  isNarrowGlyph?: boolean
}

/** One for each browser of the library, as it is now. */
export const tileSettings = (
  context: ViewContext,
  s: S,
  hasDownloadableContent: boolean,
): LibraryTileSettings[] =>
  [
    {
      title: s.albums,
      identifier: 'albums',
      icon: 'album' as const,
      onTap: () => Navigate.albumBrowser(context),
      logName: 'Albums browser',
    },
    {
      title: s.artists,
      identifier: 'artists',
      icon: 'artists' as const,
      onTap: () => Navigate.artistBrowser(context),
      logName: 'Artists browser',
    },
    {
      title: s.tracks,
      identifier: 'tracks',
      icon: 'track' as const,
      onTap: () => Navigate.trackBrowser(context),
      logName: 'Tracks browser',
    },
    {
      title: s.composers,
      identifier: 'composers',
      icon: 'composer' as const,
      onTap: () => Navigate.composerBrowser(context),
      logName: 'Composers browser',
    },
    {
      title: s.compositions,
      identifier: 'compositions',
      icon: 'grid' as const,
      onTap: () => Navigate.compositionBrowser(context),
      logName: 'Compositions browser',
    },
    {
      title: s.playlists,
      identifier: 'playlists',
      icon: 'playlist' as const,
      onTap: () => Navigate.playlistBrowser(context),
      logName: 'Playlists browser',
    },
    {
      title: s.tags,
      identifier: 'tags',
      icon: 'tag' as const,
      onTap: () => Navigate.tagBrowser(context),
      logName: 'Tags browser',
    },
    Bits.get('tarnmobile.live_radio.enabled').getBool(false) && {
      title: s.myLiveRadio,
      identifier: 'live_radio',
      icon: 'liveRadio' as const,
      // This tile is there only when the flag is on. The flag is read with `false` as its default,
      // so without a value for it the tile stays away.
      onTap: () => Navigate.libraryStationBrowser(context),
      logName: 'My Live Radio browser',
    },
    {
      title: s.folders,
      identifier: 'folders',
      icon: 'folder' as const,
      onTap: () => Navigate.folderBrowser(context),
      logName: 'Folder browser',
    },
    hasDownloadableContent && {
      title: s.downloads,
      identifier: 'downloads',
      icon: 'downloads' as const,
      // The only tile with settings for its icon: the first two adjust the row, the last one the
      // card.
      onTap: () => Navigate.downloadBrowser(context),
      logName: 'Downloads browser',
      iconSize: 24,
      extraIconSpacing: 4,
      isNarrowGlyph: true,
    },
  ].filter(tile => tile !== false)
