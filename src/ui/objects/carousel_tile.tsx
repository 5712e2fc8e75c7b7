import type { ReactNode } from 'react'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { TextLinkTile } from '#src/design_system/controls/buttons/text_links.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { GenericItemTile } from '#src/design_system/controls/tiles/item_tiles.tsx'
import { UiLogPointBuilder } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import type { Outline } from '#src/design_system/themes/theme_specs.ts'
import { View } from '#toolkit/views/basic.ts'
import type { RowHandler } from './generic_detail_item_row.tsx'

/** What whoever places the tile of an object may ask of it. */
export interface CarouselTileOptions {
  /** Of the picture, which is as wide as the tile. */
  size: number
  /** In place of the one that all tiles of this kind have. Its parts are called after it: "album_tile_title". */
  automationId?: string | undefined
  /** The caption begins with what kind of thing it is. */
  displayObjectTypeCaption?: boolean | undefined
}

export interface CarouselTileProps extends CarouselTileOptions {
  image: ReactNode
  caption: ReactNode
  captionAlignment?: 'flex-start' | 'center'
  typeText?: string | undefined
  /** Of what is laid over the picture while a finger is on the tile. */
  highlightOverlayShape?: Outline
  imageToCaptionSpacing?: number
  /** For the log: "Album tile (…)". */
  itemDescription?: string | undefined
  onTap: RowHandler
  onLongPress?: RowHandler | undefined
}

/** The one look of all tiles of objects, in carousels and in grids. */
export const CarouselTile = ({
  size,
  automationId,
  displayObjectTypeCaption = false,
  image,
  caption,
  captionAlignment = 'flex-start',
  typeText = '',
  itemDescription,
  onTap,
  onLongPress,
  ...looks
}: CarouselTileProps) => (
  <UiLogPointBuilder
    itemDescription={itemDescription}
    builder={context => (
      <GenericItemTile
        {...looks}
        width={size}
        height={size}
        automationId={automationId}
        image={image}
        caption={
          <View style={{ alignItems: captionAlignment }}>
            {displayObjectTypeCaption && (
              <BodyText
                bodyTextType="bodyText3"
                colorId={colorIds.tertiaryText}
                automationId={derivedAutomationId(automationId, 'label')}
                style={{ marginBottom: 4 }}
              >
                {typeText}
              </BodyText>
            )}
            {caption}
          </View>
        }
        onTap={() => onTap(context)}
        onLongPress={() => onLongPress?.(context)}
      />
    )}
  />
)

/** Stands in a row of tiles for what has none of its own. */
export const TextTile = ({ text, size }: { text: string; size: number }) => (
  <TextLinkTile text={text} width={size} height={size} />
)
