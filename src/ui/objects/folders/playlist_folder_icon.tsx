import { type ReactNode, useMemo } from 'react'
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { TarnImage, type TarnImageName } from '#src/design_system/controls/images.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { withOpacity } from '#src/design_system/themes/color_values.ts'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { PlaylistFolder } from '#src/library/playlists/playlist_folder.ts'
import { contentSourceLabels, contentSourceOf } from '#src/records/content_source.ts'
import type { PlaylistFolderType } from '#src/records/playlist_folder_type.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'

interface Look {
  image: TarnImageName
  /** Where there is hardly any room. */
  tiny: TarnImageName
  /** Of the large one. */
  opacity?: number
}

const plain: Look = { image: 'folderIcon', tiny: 'folderIconTiny' }
const looks: Readonly<Record<PlaylistFolderType, Look>> = {
  custom: plain,
  profile: plain,
  shared: plain,
  imported: { image: 'importedFolderIcon', tiny: 'importedFolderIconTiny' },
  itunes: { image: 'iTunesFolderIcon', tiny: 'iTunesFolderIconTiny' },
  tidal: { image: 'tidalIcon', tiny: 'tidalFolderIconTiny', opacity: 0.9 },
  qobuz: { image: 'qobuzLogoMedium', tiny: 'qobuzFolderIconTiny', opacity: 0.55 },
  kkbox: { image: 'kkboxSimpleOpaque', tiny: 'kkBoxFolderIconTiny', opacity: 0.55 },
}

export interface PlaylistFolderIconProps {
  folder: PlaylistFolder
  /** Of the square that it fits into. */
  size: number
  /** In place of the folder's own. */
  folderType?: PlaylistFolderType | undefined
  colorId?: string
  /** In place of that which the picture and the colour have. */
  opacity?: number
  /** Whether small ones have a simpler picture. */
  usesTinyImage?: boolean
}

/** By its picture one sees where a folder comes from. */
export function PlaylistFolderIcon({
  folder,
  size,
  folderType = folder.data.folderType,
  colorId = colorIds.objectIcon,
  opacity,
  usesTinyImage = true,
}: PlaylistFolderIconProps) {
  const isTiny = usesTinyImage && size <= 20
  const look = looks[folderType]
  const shownOpacity = opacity ?? (isTiny ? undefined : look.opacity)
  const color = useThemeColor(colorId)
  return (
    <CrossFadeSwitcher rate="slow" style={{ width: size, height: size }}>
      <TarnImage
        key={`${folderType}-${isTiny}`}
        image={isTiny ? look.tiny : look.image}
        style={{
          width: size,
          height: size,
          color: shownOpacity === undefined ? color : color && withOpacity(color, 1),
          opacity: shownOpacity,
        }}
      />
    </CrossFadeSwitcher>
  )
}

/** The folder as it is now; none while there isn't one, and for the root unless that is wanted too. */
export function usePlaylistFolder(folderId: string | undefined, { orRoot = false } = {}) {
  const core = useCore()
  const folder = useMemo(
    () => (folderId === undefined ? undefined : core.playlistManager.getPlaylistFolder(folderId)),
    [core, folderId],
  )
  useListenable(folder)
  const isHidden = !orRoot && folder && PlaylistFolder.hasRootFolder(core) && folder.isRootFolder
  return isHidden ? undefined : folder
}

// — Where a playlist is —

/** A small icon and a name. */
const Line = ({ icon, children }: { icon: ReactNode; children: string }) => (
  <InteractionScaler style={{ flexDirection: 'row', alignItems: 'center', gap: 3 }}>
    <View style={{ paddingTop: 1 }}>{icon}</View>
    <BodyText
      bodyTextType="bodyText3"
      colorId={colorIds.secondaryText}
      wrapText={false}
      overflowType="fade"
      style={{ flexShrink: 1 }}
    >
      {children}
    </BodyText>
  </InteractionScaler>
)

export interface PlaylistParentFolderIndicatorProps {
  playlist: Playlist
  /** What stands before it in the line, if there is such a folder. */
  leading?: ReactNode
}

/** The folder that holds a playlist; nothing for those that are in none. */
export function PlaylistParentFolderIndicator({ playlist, leading }: PlaylistParentFolderIndicatorProps) {
  const s = useS()
  const folder = usePlaylistFolder(playlist.parentId)
  if (!folder) return null
  return (
    <>
      {leading}
      <Line icon={<PlaylistFolderIcon folder={folder} size={12} colorId={colorIds.dimmedIcon} />}>
        {folder.getName(s)}
      </Line>
    </>
  )
}

/** The service that a playlist comes from, by its folder or by itself. */
export function PlaylistParentFolderTypeIndicator({ playlist }: { playlist: Playlist }) {
  const folder = usePlaylistFolder(playlist.parentId, { orRoot: true })
  const source = folder?.service ?? contentSourceOf(playlist)
  if (!folder || source === 'unknown' || source === 'nugs') return null
  return (
    <Line
      icon={
        <PlaylistFolderIcon folder={folder} folderType={source} size={12} opacity={1} usesTinyImage={false} />
      }
    >
      {contentSourceLabels[source]}
    </Line>
  )
}
