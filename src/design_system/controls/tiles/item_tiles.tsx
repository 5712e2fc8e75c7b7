/*
 * Draws pressable tiles, each a picture with an optional caption below it. A shared base sizes the
 * picture, lays a highlight over it during a press and reports taps and long presses through the
 * view context. The exported tiles differ in what they put round that base: one centres its
 * content and scales with interaction, the other builds a caption of three lines and stays aligned
 * to the start. A separate colour filter can be wrapped round a picture before it is passed in.
 */
import type { ReactNode } from 'react'
import { reported } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useTheme, useThemeColor, useThemeMotion } from '#src/design_system/themes/theme.tsx'
import type { Outline } from '#src/design_system/themes/theme_specs.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { fill } from '#toolkit/views/style.ts'
import type { TappableProps } from '../control_props.ts'
import { InteractionScaler } from '../interaction_scaler.tsx'
import { interactionMotions } from '../interaction_state.ts'
import { BodyText } from '../texts/styled_text.tsx'
import { OneBoxImageColorFilter } from './one_box_images.tsx'

export interface ItemTileProps extends Omit<TappableProps, 'style'> {
  /** Fills the place that it is given. */
  image: ReactNode
  /** Of the picture. */
  width: number
  height: number
}

interface BaseItemTileProps extends ItemTileProps {
  caption?: ReactNode
  /**
   * Falls back to the picture's width, so a tile 160 wide has a caption 160 wide unless told
   * otherwise.
   */
  captionWidth?: number
  /** Of what is laid over the picture while a finger is on the tile. */
  highlightOverlayShape?: Outline
  /**
   * 8 if not given; without a caption there is no gap at all.
   */
  imageToCaptionSpacing?: number
  isCentered?: boolean
}

/**
 * The default of captionWidth reads width, so width has to stand before it in this list.
 */
function BaseItemTile({
  image,
  width,
  height,
  onTap,
  onLongPress,
  automationId,
  accessibilityLabel,
  caption,
  captionWidth = width,
  highlightOverlayShape,
  imageToCaptionSpacing = 8,
  isCentered,
}: BaseItemTileProps) {
  const context = useViewContext()
  const theme = useTheme()
  // Goes to the picture's box, whose width and height are the values that can change; the
  // caption's box gets no motion.
  const size = useThemeMotion('generalWidgetStateTransition')
  const overlay = useThemeColor(colorIds.restingHighlight)
  // A long press handler is passed on only if there is one. The overlay comes after the image so
  // that it lies on top, starts at opacity 0 and goes to 1 while pressed, and takes no pointer
  // events itself.
  return (
    <Pressable
      ref={context.ref}
      testID={automationId}
      accessibilityLabel={accessibilityLabel}
      pressLook={{ until: 'released' }}
      onPress={reported(context, 'item tile', 'pressed', onTap)}
      onLongPress={onLongPress && reported(context, 'item tile', 'long pressed', onLongPress)}
      style={{ alignItems: isCentered ? 'center' : 'flex-start', width: 'fit-content' }}
    >
      <View motion={size} style={{ width, height }}>
        {image}
        <View
          {...interactionMotions(theme)}
          pointerEvents="none"
          pressedStyle={{ opacity: 1 }}
          style={[fill, { opacity: 0, backgroundColor: overlay }, highlightOverlayShape]}
        />
      </View>
      {caption && <View style={{ width: captionWidth, marginTop: imageToCaptionSpacing }}>{caption}</View>}
    </Pressable>
  )
}

/**
 * Centring is left out because the tile below always sets it, after the spread.
 */
export type GenericItemTileProps = Omit<BaseItemTileProps, 'isCentered'>

/** A picture with any caption below it, which shrinks while it is pressed. */
export const GenericItemTile = (props: GenericItemTileProps) => (
  <InteractionScaler style={{ width: 'fit-content' }}>
    <BaseItemTile {...props} isCentered />
  </InteractionScaler>
)

export interface DiscographyTileProps extends ItemTileProps {
  dateText: string
  title: string
  albumArtist: string
}

/** An album among others of its artist. */
export function DiscographyTile({ dateText, title, albumArtist, ...props }: DiscographyTileProps) {
  // Shared by title and artist, which stay on one line each and fade out where they are too long
  // for the caption. The date is not limited this way.
  const line = { maxTextLines: 1, wrapText: false, overflowType: 'fade' } as const
  // Neither caption width nor spacing is among this tile's props, so the base's defaults apply: as
  // wide as the picture, and 8 below it.
  return (
    <BaseItemTile
      {...props}
      caption={
        <>
          <BodyText bodyTextType="bodyText3" style={{ marginBottom: 4 }}>
            {dateText}
          </BodyText>
          <BodyText {...line} bodyTextType="bodyText2" highlightValue>
            {title}
          </BodyText>
          <BodyText {...line} bodyTextType="bodyText2">
            {albumArtist}
          </BodyText>
        </>
      }
    />
  )
}

/** Shows a tile's picture in the shades of one of the theme's colours. */
export const TileColorFilter = ({ colorId, children }: { colorId: string; children: ReactNode }) => (
  <OneBoxImageColorFilter color={useThemeColor(colorId) ?? '#ffffff'}>{children}</OneBoxImageColorFilter>
)
