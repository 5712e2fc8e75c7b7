import { TarnImage } from '#src/design_system/controls/images.tsx'
import { GenericTileImage, tileGround } from '#src/ui/pictures/tile_images.tsx'
import { View } from '#toolkit/views/basic.ts'
import { fill } from '#toolkit/views/style.ts'

/** A disc with a hole. It is a single element, since lists that fly by show it for every row. */
const disc = 'radial-gradient(circle closest-side, #0000 11.4%, #c4c4c4 12%, #c4c4c4 53.6%, #0000 54.2%)'

/** Stands for a cover. */
export const GenericAlbumImage = () => <View style={[fill, { backgroundImage: `${disc},${tileGround}` }]} />

export const GenericTrackImage = () => (
  <View style={fill}>
    <GenericTileImage>
      <TarnImage image="trackIcon" style={{ width: '100%', height: '100%', color: '#9a9a9a' }} />
    </GenericTileImage>
  </View>
)
