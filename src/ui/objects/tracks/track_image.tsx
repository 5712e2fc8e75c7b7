/*
 * Shows the cover of a track's album in a square with a shadow, and badges on top where they are
 * asked for. The address is followed from the track's state, while the other cover settings pass
 * through as given.
 */
import { DropShadowContainer } from '#src/design_system/controls/surfaces.tsx'
import { useColorTheme } from '#src/design_system/themes/main_theme.tsx'
import type { Track } from '#src/library/objects/track.ts'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { CoverBadges } from '../album_badge_set.tsx'
import { Cover, type CoverProps } from '../albums/album_image.tsx'
import { GenericTrackImage } from '../generic_images.tsx'

/**
 * `placeholder` is left out because the component sets it itself. The track's own address also
 * stands after the spread props, so it wins over one among them.
 */
export interface TrackTileImageProps extends Omit<CoverProps, 'placeholder'> {
  track: Track
  size: number
  /** On a tile the badges stand on the picture, and in a row below the texts. */
  hasBadges?: boolean
}

/** The cover of the track's album. */
export function TrackTileImage({ track, hasBadges = false, ...cover }: TrackTileImageProps) {
  const { brightness } = useColorTheme()
  const uri = useStateOf(track, ({ album }) => album.imageUri)
  // `size` stays in `cover` too, so the container and the picture get the same measure.
  const { size } = cover
  return (
    <DropShadowContainer
      shadowColor={brightness === 'light' ? '#00000040' : '#00000080'}
      style={{ width: size, height: size }}
    >
      <Cover {...cover} uri={uri} placeholder={<GenericTrackImage />} />
      {hasBadges && <CoverBadges object={track} displayRow="both" inset={8} />}
    </DropShadowContainer>
  )
}
