import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { ArtistLite } from '#src/records/artist_records.ts'
import { TileImagePlaceHolder } from '#src/ui/pictures/tile_images.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { fill, type Style } from '#toolkit/views/style.ts'
import { Cover, type CoverProps } from '../albums/album_image.tsx'
import { CoreObjectWidget } from '../core_object_widget.tsx'

interface Shape {
  picture: 'avatarUri' | 'photoUri'
  box?: Style
  /** Of the picture in its box. */
  scale?: number
}

/** The avatar is a square whose corners say nothing: it is shown as a circle, or as the square within that. */
const shapes = {
  circular: { picture: 'avatarUri', box: { borderRadius: '50%' } },
  interiorCrop: { picture: 'avatarUri', scale: Math.SQRT2 },
  rectangular: { picture: 'photoUri' },
} satisfies Record<string, Shape>
export type ArtistImageShape = keyof typeof shapes

interface PictureProps extends CoverProps {
  shape: ArtistImageShape
  /** The initials of somebody without a picture have the smallest letters. */
  compactInitials?: boolean
}

export interface ArtistImageProps extends PictureProps {
  /** Whichever is at hand; none shows an empty place. */
  artist?: Artist | ArtistLite | undefined
  artistId?: string | undefined
  /** Of an artist who is given by an id: whether to ask the server. */
  fetchOnDemand?: boolean
}

/** The place of a picture that is still coming, where others stand below it. */
export const ArtistImageBlankPlaceholder = () => <TileImagePlaceHolder text="" />

/** The picture of an artist, or else the initials. */
export function ArtistImage({ artist, artistId, fetchOnDemand, ...picture }: ArtistImageProps) {
  const { size, height = size, placeholder } = picture
  const { box }: Shape = shapes[picture.shape]
  const content = artist ? (
    <PictureOf {...picture} artist={artist} />
  ) : artistId === undefined ? (
    (placeholder ?? <TileImagePlaceHolder text="" width={size} height={height} />)
  ) : (
    <CoreObjectWidget
      type="artist"
      objectId={artistId}
      fetchOnDemand={fetchOnDemand}
      builder={found => <FollowedPicture {...picture} artist={found} />}
    />
  )
  return (
    <View style={[size === undefined ? fill : { width: size, height }, { overflow: 'hidden' }, box]}>
      {content}
    </View>
  )
}

const PictureOf = ({ artist, ...picture }: PictureProps & { artist: Artist | ArtistLite }) =>
  'objectType' in artist ? (
    <FollowedPicture {...picture} artist={artist} />
  ) : (
    <Picture {...picture} artist={artist} />
  )

function FollowedPicture({ artist, ...picture }: PictureProps & { artist: Artist }) {
  const { name, avatarUri, photoUri } = useStateOf(artist)
  return <Picture {...picture} artist={{ name, avatarUri, photoUri }} />
}

function Picture({
  artist,
  shape,
  aspectRatio = '4by3',
  compactInitials = false,
  placeholder,
  ...cover
}: PictureProps & { artist: Pick<ArtistLite, 'name' | 'avatarUri' | 'photoUri'> }) {
  const { picture, scale }: Shape = shapes[shape]
  const { size, height = size } = cover
  const image = (
    <Cover
      loadingPlaceholder={null}
      {...cover}
      uri={artist[picture]}
      aspectRatio={picture === 'photoUri' ? aspectRatio : '1by1'}
      placeholder={
        placeholder ?? (
          <TileImagePlaceHolder
            text={GeneralDisplayFormatters.nameInitialsString(artist.name)}
            width={size}
            height={height}
            isCompact={compactInitials}
          />
        )
      }
    />
  )
  return scale ? <View style={[fill, { transform: [{ scale }] }]}>{image}</View> : image
}
