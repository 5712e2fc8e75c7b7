/*
 * Holds one table of menu actions with the message, icon and icon size of each, and derives the
 * rest from it. The keys of the table form the type ListId, and from a key come the text a menu
 * closes with and the automation id. ListIdHelper turns an entry into a translated title and a
 * drawn icon, which rowForId uses as the defaults of a row. The small components at the end draw
 * the icons that have no icon name.
 */
import type { ReactNode } from 'react'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { LetterRatingBadge } from '#src/design_system/controls/indicators/rating_displays.tsx'
import { useColorTheme } from '#src/design_system/themes/main_theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { type PlainMessage, S } from '#src/l10n/s.ts'
import type { IconName } from '#toolkit/text/icon_names.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'

interface Look {
  /** Without one, the menu that shows the action says what it does. */
  title?: PlainMessage
  /**
   * A function stands for an icon that has to be drawn by a component. It is called only when a
   * row is built: ListenLaterRemoveIcon is a constant declared further down, so making its element
   * while the table is being filled would fail at load.
   */
  icon?: IconName | (() => ReactNode)
  /**
   * Used for icons given by name, 20 when left out. Icons given as functions set their own size.
   */
  size?: number
}

/**
 * Title and icon are told apart by position, so an action without a title needs an explicit
 * undefined before its icon. With no arguments it makes an entry that only reserves the id.
 */
const look = (title?: PlainMessage, icon?: Look['icon'], size?: number): Look => ({ title, icon, size })

/**
 * A key is more than a label: the automation id is always made from it, and so is the closing text
 * unless wireTexts has one. Renaming a key therefore changes strings that code elsewhere may
 * compare with. A new action needs an entry here first, since ListId accepts only these keys.
 */
const looks = {
  saveChanges: look('saveChanges', 'check', 30),
  makeACopy: look('makeACopy', 'add', 30),
  revertChanges: look('revertChanges', 'revert', 29),
  editPreset: look('editPreset', 'edit', 30),
  deleteEqPreset: look('deleteEqPreset', 'remove', 30),
  deletePreset: look('deletePreset', 'remove', 30),
  playNow: look('playNow', 'play', 21),
  addNext: look('addNext', 'addNext', 26),
  addToQueue: look('addToQueue', 'addToQueue', 29),
  shuffle: look('shuffle', 'shuffle', 29),
  addArtistImage: look('addAnImageAndEllipsis', 'info', 30),
  addNextFromHere: look('addNextFromHere'),
  addToLibrary: look('addToLibrary', 'addToLibrary', 30),
  addToPlaylist: look('addToPlaylistDots', 'playlist', 30),
  addToTag: look('addToTagDots', 'tag', 30),
  albumMenuHeader: look(undefined, 'album', 29),
  banAlbum: look('banThisAlbum', 'ban', 29),
  banShow: look('banThisShow', 'ban', 29),
  banArtist: look('banThisArtist', 'ban', 29),
  banComposition: look('banThisComposition', 'ban', 29),
  banFolder: look('banThisFolder', 'ban', 29),
  banTrack: look('banThisTrack', 'ban', 29),
  cancelDownload: look('cancelDownload', 'ban', 29),
  clearPreset: look('clearPreset', 'close', 30),
  copyPlaylist: look('copyPlaylist', 'add', 30),
  deleteFolder: look('delete', 'remove', 24),
  deletePlaylist: look('deletePlaylist', 'remove', 30),
  deleteTag: look('deleteTag', 'remove', 30),
  disableBand: look('disable', 'ban', 29),
  dismissFromThisList: look('dismissFromThisList', 'close', 30),
  download: look('download', 'download', 29),
  enableBand: look('enable', 'check', 30),
  equalizerPresets: look('equalizerPresets', 'info', 30),
  saveAsEqualizerPreset: look('exportToParametricEq', 'export', 24),
  favorite: look('favorite', 'notFavorite', 29),
  filterTarnRadioExplicit: look('filterExplicitContentInTarnRadio', () => <ExplicitBadge />, 20),
  goToAlbumName: look('goToAlbum', 'album', 29),
  goToShow: look('goToShow', 'album', 29),
  goToArtistName: look(undefined, 'artist', 30),
  goToComposerName: look(undefined, 'artist', 30),
  goToComposition: look('goToComposition', 'composition', 29),
  goToFolder: look('goToFolder', 'folder', 29),
  goToPlaylistFolderName: look(undefined, 'folder', 29),
  improveArtistImage: look('improveThisImageAndEllipsis', 'info', 30),
  keepInDownloads: look('keepInDownloads', 'download', 29),
  limitTarnRadioToLibrary: look('limitTarnRadioToLibrary', 'composition', 29),
  listenLaterAdd: look('listenLater', 'listenLater', 32),
  listenLaterRemove: look('removeFromListenLater', () => <ListenLaterRemoveIcon />, 32),
  shareLink: look(),
  massDeleteAlbums: look(undefined, 'remove', 30),
  massDeleteItems: look(undefined, 'remove', 30),
  moveFolder: look('moveDots', 'folder', 24),
  movePlaylist: look('movePlaylistDots', 'folder', 29),
  newEqualizerPreset: look('createEqPreset', 'add', 30),
  newFolder: look('newFolderDots', 'newFolder', 27),
  newPlaylist: look('newPlaylistDots', 'add', 24),
  newPreset: look('newPresetDots', 'add', 30),
  newTag: look('newTagDots', 'add', 24),
  pauseDownload: look('pauseDownload', 'pauseDownload', 30),
  permanentlyDeleteFromLibrary: look('permanentlyDeleteFromLibrary', 'remove', 30),
  playFromHere: look('playFromHere'),
  queue: look('queue', 'queue'),
  queueFromHere: look('queueFromHere'),
  removeBand: look('remove', 'close', 30),
  removeFailedDownloads: look('removeFailedDownloads', 'remove', 30),
  removeFromDownloads: look('removeFromDownloads', 'remove', 30),
  removeFromFavorites: look('removeFromFavorites', 'favorite', 29),
  removeFromLibrary: look('removeFromLibrary', 'remove', 30),
  removeFromPlaylist: look('removeFromPlaylist', 'remove', 30),
  removeFromQueue: look('removeFromQueue', 'remove', 30),
  removeFromTag: look('removeFromTag', 'remove', 30),
  removeQueuedDownloads: look('removedQueued', 'close', 30),
  removeSmartDownload: look('removeSmartDownload', 'remove', 30),
  renameEqPreset: look('renameEqPreset', 'edit', 30),
  renameFolder: look('renameDots', 'edit', 24),
  renamePlaylist: look('renamePlaylistDots', 'edit', 30),
  renamePreset: look('renamePreset', 'edit', 30),
  renameTag: look('renameTagDots', 'edit', 30),
  resetBandToDefault: look('resetToDefault', 'reset', 29),
  resetEqualizerPresetChanges: look('resetEqualizer', 'reset', 29),
  resumeDownload: look('resumeDownload', 'download', 29),
  retryFailedDownloads: look('retryFailedDownloads', 'reset', 29),
  saveDailyMixAsAPlaylist: look('saveAsAPlaylistDots', 'playlist', 30),
  smartdownload: look(undefined, 'smartDownload', 30),
  startRadio: look('startRadio', 'radio', 30),
  transcodeDownloadedItem: look(undefined, 'convert', 30),
  unbanAlbum: look('unbanThisAlbum', 'ban', 29),
  unbanShow: look('unbanThisShow', 'ban', 29),
  unbanArtist: look('unbanThisArtist', 'ban', 29),
  unbanComposition: look('unbanThisComposition', 'ban', 29),
  unbanFolder: look('unbanThisFolder', 'ban', 29),
  unbanTrack: look('unbanThisTrack', 'ban', 29),
  viewAllDownloads: look('viewAllDownloads', 'downloads', 26),
  viewCredits: look('viewCredits', 'credits', 34),
  viewLyrics: look('viewLyrics', 'lyrics', 32),
}

/** What an entry of a menu does. */
export type ListId = keyof typeof looks

/** Those that aren't called after their member. */
const wireTexts: { [Id in ListId]?: string } = {
  massDeleteAlbums: 'Id_DeleteAllDownloadAlbums',
  massDeleteItems: 'Id_DeleteAllDownloadItems',
  smartdownload: 'Id_SmartDownload',
}

/**
 * Both strings come from the key's spelling. For the automation id, the first replacement splits a
 * run of capitals before a new word, the second splits a small letter or digit from a capital:
 * makeACopy becomes makeA_Copy, then make_A_Copy, and is put in small letters last, because both
 * patterns need the capitals. The exceptions in wireTexts don't count there: smartdownload closes
 * with "Id_SmartDownload" but has the automation id "menu_item_smartdownload".
 */
export const ListId = {
  /** With this a menu closes that the action leads away from: "Id_GoToAlbumName". */
  wireText: (id: ListId): string => wireTexts[id] ?? `Id_${id[0]!.toUpperCase()}${id.slice(1)}`,

  /** "menu_item_make_a_copy" */
  automationId: (id: ListId): string =>
    `menu_item_${id
      .replace(/([A-Z]+)([A-Z][a-z])/g, '$1_$2')
      .replace(/([a-z0-9])([A-Z])/g, '$1_$2')
      .toLowerCase()}`,
}

export const ListIdHelper = {
  // Gives an empty string for entries without a title, such as goToArtistName, so whoever builds
  // such a row has to pass a title of its own. rowForId calls this only when its options have
  // none.
  stringForId(context: Pick<ViewContext, 'read'>, id: ListId): string {
    const { title } = looks[id]
    // This one is the same in all languages.
    if (id === 'shareLink') return 'Share'
    return title ? S.of(context)[title] : ''
  },

  // Entries without an icon, such as playFromHere, get the "info" icon at size 20 rather than an
  // empty place.
  itemIcon(id: ListId): ReactNode {
    const { icon, size = 20 } = looks[id]
    return typeof icon === 'function' ? icon() : <Icon name={icon ?? 'info'} size={size} />
  },
}

/**
 * Without `as const` the values would widen to plain strings, which the style types of the views
 * don't take.
 */
const centred = { alignItems: 'center', justifyContent: 'center' } as const

/**
 * The image is smaller than its box: 18.5 centred in 32, which leaves 6.75 free on each side and
 * matches the size named in the table.
 */
const ListenLaterRemoveIcon = () => (
  <View style={[centred, { width: 32, height: 32 }]}>
    <TarnImage image="listenLaterRemove" style={{ width: 18.5, height: 18.5 }} />
  </View>
)

/**
 * Has to be a component, not a plain function that returns a view, because it uses hooks: the
 * table's function only makes the element, and the theme and the language are read when it
 * renders. The letter is the translated abbreviation, light on dark in the light theme and dark on
 * white otherwise.
 */
function ExplicitBadge() {
  const isLight = useColorTheme().brightness === 'light'
  return (
    <View style={[centred, { width: 20, height: 20 }]}>
      <LetterRatingBadge
        letter={useS().explicitOneLetterAbbreviation}
        letterColor={isLight ? '#ffffff' : '#181818'}
        backgroundColor={isLight ? '#2c2c2e' : '#ffffff'}
      />
    </View>
  )
}
