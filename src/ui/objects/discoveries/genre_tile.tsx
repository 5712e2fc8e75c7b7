/*
 * Draws a genre as a tinted picture with its name on top, and leads to its page or its menu.
 * GenreTile looks up a caption style, stacks the picture, an optional gradient and the name in a
 * clipped box of the given size, and wraps them in a log point whose context then serves the
 * navigation and the menu. GenreImage is the tinted picture alone, for places that need no name or
 * touch.
 */
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import {
  SerifHeadingText,
  type SerifHeadingTextProps,
} from '#src/design_system/controls/texts/styled_text.tsx'
import { TileColorFilter } from '#src/design_system/controls/tiles/item_tiles.tsx'
import { UiLogPointBuilder } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { textShadowId } from '#src/design_system/themes/tarn_themes.ts'
import type { Genre } from '#src/records/genre_records.ts'
import { GenreMenu } from '#src/ui/menus/object_menus.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { fill, type Style } from '#toolkit/views/style.ts'
import { Cover, type CoverProps } from '../albums/album_image.tsx'

/**
 * The plain name is used only when localizedName is null or undefined; an empty text would count
 * as a name.
 */
export const genreName = ({ name, localizedName }: Genre): string => localizedName ?? name

/**
 * The uri and the placeholder are left out, as GenreImage sets both itself, after the spread.
 */
export interface GenreImageProps
  extends Pick<CoverProps, 'size' | 'height' | 'alignment' | 'aspectRatio' | 'placeholderCacheUse'> {
  genre: Genre
}

/** The picture of a genre, in the shades that all genres have. */
export const GenreImage = ({ genre, ...cover }: GenreImageProps) => (
  <TileColorFilter colorId={colorIds.genreTint}>
    <Cover {...cover} uri={genre.imageUri} placeholder={<View />} />
  </TileColorFilter>
)

interface Caption {
  heading: Pick<SerifHeadingTextProps, 'headingType' | 'maxTextLines' | 'shadowIds'>
  /**
   * Kept free at both the start and the end: 16 in a tile 200 wide leaves 168 for the name.
   */
  margin: number
  /**
   * Gets the height of the tile, so that a caption can stand at a share of it.
   */
  place: (height: number) => Style
}

/** How the name stands over the picture. */
const captions = {
  centredSerif: {
    heading: { headingType: 'heading4', maxTextLines: 2 },
    margin: 16,
    // With no top given, the box is as high as its text: a second line grows upwards, and the
    // lower edge stays 35 above that of the tile.
    place: () => ({ bottom: 35 }),
  },
  tabletSerif: {
    heading: { headingType: 'heading3', maxTextLines: 3, shadowIds: [textShadowId] },
    margin: 8,
    // The box reaches from the top edge down to a little under the last fifth, and the text sits
    // at its lower end. In a tile 200 high the bottom is 200 * 0.2 - 4 = 36, which leaves a box of
    // 164.
    place: height => ({ top: 0, bottom: height * 0.2 - 4, justifyContent: 'flex-end' }),
  },
} satisfies Record<string, Caption>
/**
 * The table is checked with satisfies, which keeps its keys, so this type is the union of the
 * caption names and grows with each new entry.
 */
export type GenreTileCaption = keyof typeof captions

export interface GenreTileProps {
  genre: Genre
  width: number
  height: number
  caption?: GenreTileCaption
  /** What of the picture stays where it is cut; its middle unless told otherwise. */
  imageAlignment?: 'top' | 'center'
  /** The shape in which the server is asked for the picture; a square unless told otherwise. */
  imageAspectRatio?: CoverProps['aspectRatio']
  /** Lies over the picture, below the name. */
  overlayGradient?: string
  /** In place of opening the genre's page. Such a tile has no menu. */
  onTap?: (context: ViewContext) => void
  automationId?: string
}

/** The picture of a genre with its name over it. */
export function GenreTile({
  genre,
  width,
  height,
  caption = 'centredSerif',
  imageAlignment,
  imageAspectRatio = '1by1',
  overlayGradient,
  onTap,
  automationId = 'genre_tile',
}: GenreTileProps) {
  const name = genreName(genre)
  // Widened to Caption, so both styles are handled alike, although one has no shadowIds and a
  // place that ignores the height.
  const { heading, margin, place }: Caption = captions[caption]
  // The children are layers in this order: picture, gradient, name. A gradient put after the name
  // would cover it. The log entry uses genre.name rather than the shown name, so it doesn't depend
  // on the translation. Corners are rounded here only for tabletSerif; a caller that wants them
  // with the other caption has to clip the tile itself.
  return (
    <UiLogPointBuilder
      itemDescription={`Genre tile (genre: ${genre.name})`}
      builder={context => (
        <InteractionScaler
          automationId={automationId}
          accessibilityLabel={name}
          onTap={() => (onTap ? onTap(context) : Navigate.genrePage(context, genre))}
          onLongPress={onTap ? undefined : () => GenreMenu.show(context, genre)}
        >
          <View
            style={[{ width, height, overflow: 'hidden' }, caption === 'tabletSerif' && { borderRadius: 8 }]}
          >
            <GenreImage
              genre={genre}
              size={width}
              height={height}
              alignment={imageAlignment}
              aspectRatio={imageAspectRatio}
            />
            {overlayGradient && <View style={[fill, { backgroundImage: overlayGradient }]} />}
            <View style={[{ position: 'absolute', start: margin, end: margin }, place(height)]}>
              <SerifHeadingText
                {...heading}
                colorId={colorIds.white}
                alignment="center"
                wrapText
                shrinkToFit
                wordsMustFit
                minimumFontSize={18}
                overflowType="ellipsis"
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
