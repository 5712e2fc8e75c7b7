/*
 * Draws a genre as a tappable tile: a tinted picture, an optional gradient over it, and the name
 * on top. The log point's builder supplies the context that is handed to the tap handler, which
 * opens the genre's page unless the caller passes another. Nothing is kept between renders; what
 * is shown follows from the genre and the props.
 */
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { TileColorFilter } from '#src/design_system/controls/item_tiles.tsx'
import { SerifHeadingText } from '#src/design_system/controls/styled_text.tsx'
import { UiLogPointBuilder } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import type { Genre } from '#src/records/genre_records.ts'
import { Navigate } from '#src/ui/app_body/navigate.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { UriImage } from '#src/ui/scaffold/uri_image.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

/**
 * With all four edges at 0 the box takes its size from the one around it. The clipping box and the
 * gradient both use it, so they cover the same area.
 */
const fill = { position: 'absolute', top: 0, bottom: 0, start: 0, end: 0 } as const

export interface GenreTileProps {
  genre: Genre
  /**
   * Width and height size both the tile and the picture, which is requested as a square and so is
   * cut when the two differ. The name is inset by 16 on either side: a tile 150 wide leaves it
   * 118.
   */
  width: number
  height: number
  /** What of the picture stays where it is cut; its middle unless told otherwise. */
  imageAlignment?: 'top' | 'center'
  /** Lies over the picture, below the name. */
  overlayGradient?: string
  /** In place of opening the genre's page. */
  onTap?: (context: ViewContext) => void
  /**
   * Names the tappable tile only; the text inside is `genre_tile_name` whatever is passed here.
   */
  automationId?: string
}

/** The picture of a genre with its name over it. */
export function GenreTile({
  genre,
  width,
  height,
  imageAlignment,
  overlayGradient,
  onTap = context => Navigate.genrePage(context, genre),
  automationId = 'genre_tile',
}: GenreTileProps) {
  const core = useCore()
  // Falls back only when there is no localized name at all; an empty one would be shown as it is.
  // The log entry below uses `genre.name` instead, so it reads the same in every language.
  const name = genre.localizedName ?? genre.name
  return (
    <UiLogPointBuilder
      itemDescription={`Genre tile (genre: ${genre.name})`}
      builder={context => (
        <InteractionScaler automationId={automationId} accessibilityLabel={name} onTap={() => onTap(context)}>
          <View style={{ width, height }}>
            <View style={[fill, { overflow: 'hidden' }]}>
              <TileColorFilter colorId={colorIds.genreTint}>
                <UriImage
                  core={core}
                  uri={genre.imageUri}
                  aspectRatio="1by1"
                  alignment={imageAlignment}
                  errorContent={<View />}
                  style={{ width, height }}
                />
              </TileColorFilter>
              {overlayGradient && <View style={[fill, { backgroundImage: overlayGradient }]} />}
            </View>
            <View style={{ position: 'absolute', bottom: 35, start: 16, end: 16 }}>
              <SerifHeadingText
                headingType="heading4"
                colorId={colorIds.white}
                alignment="center"
                wrapText
                maxTextLines={2}
                shrinkToFit
                wordsMustFit
                minimumFontSize={18}
                automationId="genre_tile_name"
              >
                {name}
              </SerifHeadingText>
            </View>
          </View>
        </InteractionScaler>
      )}
    />
  )
}
