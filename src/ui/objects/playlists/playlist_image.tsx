/*
 * Draws the square picture of a playlist at the size a row or tile asks for, and the icon of smart
 * playlists. A cover of its own comes first, then a grid of four images or just the first of them.
 * Single pictures and parts of the grid go through one helper, which rounds them and can add a
 * shadow.
 */
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { DropShadowContainer } from '#src/design_system/controls/surfaces.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { useBit } from '#src/ui/layout/use_bit.ts'
import { View } from '#toolkit/views/basic.ts'
import { Cover, type CoverProps } from '../albums/album_image.tsx'

export interface PlaylistTileImageProps extends Pick<CoverProps, 'placeholderCacheUse'> {
  playlist: Playlist
  size: number
  /** Whether the covers of four albums may stand for a playlist that has no picture of its own. */
  useCollage?: boolean
  showDropShadow?: boolean
}

/** The picture of a playlist, or the covers of what is in it. */
export function PlaylistTileImage({
  playlist: { data },
  size,
  useCollage = true,
  showDropShadow = false,
  placeholderCacheUse,
}: PlaylistTileImageProps) {
  // When this is off, a playlist with a cover is treated like one without, and can become a
  // collage.
  const hasCovers = useBit('tarnmobile.playlist_cover_images.enabled.prod').getBool(true)
  const coverUri = hasCovers ? data.coverImageUri : undefined
  const radius = size > 32 ? 4 : 2
  const pictureOf = (uri: string | undefined, side: number) => {
    const style = { width: side, height: side }
    const picture = <Cover uri={uri} size={side} placeholderCacheUse={placeholderCacheUse} />
    if (showDropShadow)
      return (
        <DropShadowContainer radius={radius} style={style}>
          {picture}
        </DropShadowContainer>
      )
    return <View style={[style, { borderRadius: radius, overflow: 'hidden' }]}>{picture}</View>
  }
  if (coverUri || !useCollage) return pictureOf(coverUri ?? data.imageUris[0], size)
  // Taken off before halving, so that two pictures and the gap fill the width exactly: at 150,
  // (150 - 6) / 2 = 72, and 72 + 6 + 72 = 150. Anything wider would wrap the second picture onto a
  // new line.
  const gap = size > 80 ? 6 : size > 32 ? 2 : 1
  return (
    <View style={{ width: size, height: size, flexDirection: 'row', flexWrap: 'wrap', gap }}>
      {[0, 1, 2, 3].map(index => (
        <View key={index}>{pictureOf(data.imageUris[index], (size - gap) / 2)}</View>
      ))}
    </View>
  )
}

/** Marks playlists that fill themselves. */
export const SmartPlaylistIcon = ({ colorId = colorIds.dimmedIcon }: { colorId?: string }) => (
  <TarnImage
    image="smartPlaylistIcon"
    style={{ width: 16, height: 16, color: useThemeColor(colorId) ?? '#808080' }}
  />
)
