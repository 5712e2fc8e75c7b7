import type { ReactNode } from 'react'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { LetterRatingBadge } from '#src/design_system/controls/rating_displays.tsx'
import { useColorTheme } from '#src/design_system/themes/main_theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { S } from '#src/l10n/s.ts'
import type { IconCode } from '#toolkit/text/icon_names.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'

/** Texts without a place for anything. */
type PlainText = { [Name in keyof S]: S[Name] extends string ? Name : never }[keyof S]

interface Look {
  /** Without one, the menu that shows the action says what it does. */
  title?: PlainText
  icon?: IconCode | (() => ReactNode)
  size?: number
}

const look = (title?: PlainText, icon?: Look['icon'], size?: number): Look => ({ title, icon, size })

const looks = {
  saveChanges: look('saveChanges', 0xf113, 30),
  makeACopy: look('makeACopy', 0xf105, 30),
  revertChanges: look('revertChanges', 0xf176, 29),
  editPreset: look('editPreset', 0xf12e, 30),
  deleteEqPreset: look('deleteEqPreset', 0xf121, 30),
  deletePreset: look('deletePreset', 0xf121, 30),
  playNow: look('playNow', 0xf165, 21),
  addNext: look('addNext', 0xf103, 26),
  addToQueue: look('addToQueue', 0xf104, 29),
  shuffle: look('shuffle', 0xf17d, 29),
  addArtistImage: look('addAnImageAndEllipsis', 0xf13e, 30),
  addNextFromHere: look('addNextFromHere'),
  addToLibrary: look('addToLibrary', 0xf146, 30),
  addToPlaylist: look('addToPlaylistDots', 0xf166, 30),
  addToTag: look('addToTagDots', 0xf186, 30),
  albumMenuHeader: look(undefined, 0xf107, 29),
  banAlbum: look('banThisAlbum', 0xf10e, 29),
  banShow: look('banThisShow', 0xf10e, 29),
  banArtist: look('banThisArtist', 0xf10e, 29),
  banComposition: look('banThisComposition', 0xf10e, 29),
  banFolder: look('banThisFolder', 0xf10e, 29),
  banTrack: look('banThisTrack', 0xf10e, 29),
  cancelDownload: look('cancelDownload', 0xf10e, 29),
  clearPreset: look('clearPreset', 0xf116, 30),
  copyPlaylist: look('copyPlaylist', 0xf105, 30),
  deleteFolder: look('delete', 0xf121, 30),
  deletePlaylist: look('deletePlaylist', 0xf121, 30),
  deleteTag: look('deleteTag', 0xf121, 30),
  disableBand: look('disable', 0xf10e, 29),
  dismissFromThisList: look('dismissFromThisList', 0xf116, 30),
  download: look('download', 0xf127, 29),
  enableBand: look('enable', 0xf113, 30),
  equalizerPresets: look('equalizerPresets', 0xf13e, 30),
  saveAsEqualizerPreset: look('exportToParametricEq', 0xf130, 24),
  favorite: look('favorite', 0xf133, 29),
  filterTarnRadioExplicit: look('filterExplicitContentInTarnRadio', () => <ExplicitBadge />, 20),
  goToAlbumName: look('goToAlbum', 0xf107, 29),
  goToShow: look('goToShow', 0xf107, 29),
  goToArtistName: look(undefined, 0xf10a, 30),
  goToComposerName: look(undefined, 0xf10a, 30),
  goToComposition: look('goToComposition', 0xf11b, 29),
  goToFolder: look('goToFolder', 0xf136, 29),
  goToPlaylistFolderName: look(undefined, 0xf136, 29),
  improveArtistImage: look('improveThisImageAndEllipsis', 0xf13e, 30),
  keepInDownloads: look('keepInDownloads', 0xf127, 29),
  limitTarnRadioToLibrary: look('limitTarnRadioToLibrary', 0xf11b, 29),
  listenLaterAdd: look('listenLater', 0xf148, 32),
  listenLaterRemove: look('removeFromListenLater', () => <ListenLaterRemoveIcon />, 32),
  shareLink: look(),
  massDeleteAlbums: look(undefined, 0xf121, 30),
  massDeleteItems: look(undefined, 0xf121, 30),
  moveFolder: look('moveDots', 0xf136, 29),
  movePlaylist: look('movePlaylistDots', 0xf136, 29),
  newEqualizerPreset: look('createEqPreset', 0xf105, 30),
  newFolder: look('newFolderDots', 0xf101, 30),
  newPlaylist: look('newPlaylistDots', 0xf105, 30),
  newPreset: look('newPresetDots', 0xf105, 30),
  newTag: look('newTagDots', 0xf105, 30),
  pauseDownload: look('pauseDownload', 0xf15e, 30),
  permanentlyDeleteFromLibrary: look('permanentlyDeleteFromLibrary', 0xf121, 30),
  playFromHere: look('playFromHere'),
  queue: look('queue', 0xf16e),
  queueFromHere: look('queueFromHere'),
  removeBand: look('remove', 0xf116, 30),
  removeFailedDownloads: look('removeFailedDownloads', 0xf121, 30),
  removeFromDownloads: look('removeFromDownloads', 0xf121, 30),
  removeFromFavorites: look('removeFromFavorites', 0xf132, 29),
  removeFromLibrary: look('removeFromLibrary', 0xf121, 30),
  removeFromPlaylist: look('removeFromPlaylist', 0xf121, 30),
  removeFromQueue: look('removeFromQueue', 0xf121, 30),
  removeFromTag: look('removeFromTag', 0xf121, 30),
  removeQueuedDownloads: look('removedQueued', 0xf116, 30),
  removeSmartDownload: look('removeSmartDownload', 0xf121, 30),
  renameEqPreset: look('renameEqPreset', 0xf12e, 30),
  renameFolder: look('renameDots', 0xf12e, 30),
  renamePlaylist: look('renamePlaylistDots', 0xf12e, 30),
  renamePreset: look('renamePreset', 0xf12e, 30),
  renameTag: look('renameTagDots', 0xf12e, 30),
  resetBandToDefault: look('resetToDefault', 0xf175, 29),
  resetEqualizerPresetChanges: look('resetEqualizer', 0xf175, 29),
  resumeDownload: look('resumeDownload', 0xf127, 29),
  retryFailedDownloads: look('retryFailedDownloads', 0xf175, 29),
  saveDailyMixAsAPlaylist: look('saveAsAPlaylistDots', 0xf166, 30),
  smartdownload: look(undefined, 0xf180, 30),
  startRadio: look('startRadio', 0xf16f, 30),
  transcodeDownloadedItem: look(undefined, 0xf11f, 30),
  unbanAlbum: look('unbanThisAlbum', 0xf10e, 29),
  unbanShow: look('unbanThisShow', 0xf10e, 29),
  unbanArtist: look('unbanThisArtist', 0xf10e, 29),
  unbanComposition: look('unbanThisComposition', 0xf10e, 29),
  unbanFolder: look('unbanThisFolder', 0xf10e, 29),
  unbanTrack: look('unbanThisTrack', 0xf10e, 29),
  viewAllDownloads: look('viewAllDownloads', 0xf128, 26),
  viewCredits: look('viewCredits', 0xf120, 34),
  viewLyrics: look('viewLyrics', 0xf14f, 32),
}

/** What an entry of a menu does. */
export type ListId = keyof typeof looks

/** Those that aren't called after their member. */
const wireTexts: { [Id in ListId]?: string } = {
  massDeleteAlbums: 'Id_DeleteAllDownloadAlbums',
  massDeleteItems: 'Id_DeleteAllDownloadItems',
  smartdownload: 'Id_SmartDownload',
}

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
  stringForId(context: Pick<ViewContext, 'read'>, id: ListId): string {
    const { title } = looks[id]
    // This one is the same in all languages.
    if (id === 'shareLink') return 'Share'
    return title ? S.of(context)[title] : ''
  },

  itemIcon(id: ListId): ReactNode {
    const { icon, size = 20 } = looks[id]
    return typeof icon === 'function' ? icon() : <Icon code={icon ?? 0xf13e} size={size} />
  },
}

const centred = { alignItems: 'center', justifyContent: 'center' } as const

const ListenLaterRemoveIcon = () => (
  <View style={[centred, { width: 32, height: 32 }]}>
    <TarnImage image="listenLaterRemove" style={{ width: 18.5, height: 18.5 }} />
  </View>
)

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
