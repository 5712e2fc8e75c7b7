/*
 * Draws a mix as a large card, as a square tile, as a row in the list of mixes and as the head of
 * its menu. The title, the artists and the picture are derived from the Mix record by the shared
 * mix helpers. Tiles and list rows open the mix through openMix and show DailyMixMenu on a long
 * press, while the square tile and the list row also carry MixPlayOverlay, which starts playback
 * without opening the page. The row in the menu only displays.
 */
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { BodyText, SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { TileColorFilter } from '#src/design_system/controls/tiles/item_tiles.tsx'
import { UiLogPoint, UiLogPointBuilder } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { mixImageUri, mixTitle, mixTouchstones } from '#src/library/display/mix_texts.ts'
import { PlayBehavior } from '#src/library/objects/play_behavior.ts'
import type { Mix } from '#src/records/mix_records.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { HighlightedBrowserBodyText } from '#src/ui/lists/highlighted_texts.tsx'
import { ContextMenuButton } from '#src/ui/menus/context_menu_button.tsx'
import { DailyMixMenu } from '#src/ui/menus/object_menus.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { fill } from '#toolkit/views/style.ts'
import { Cover, type CoverProps } from '../albums/album_image.tsx'
import { GenericDetailItemRow } from '../generic_detail_item_row.tsx'

/**
 * One way in for tiles and rows, so that both hand the page the same things: the id and the title.
 * The title may be undefined, as a mix need not have one.
 */
const openMix = (context: ViewContext, mix: Mix) =>
  Navigate.mixDetailsPage(context, mix.mixId, { title: mixTitle(mix) })

/** The artists that a mix is built around; more than three are only hinted at. */
function useShortTouchstones(mix: Mix): string {
  const s = useS()
  // With names A, B, C and D the result is "A, B, C" put through the xAndMore text; with exactly
  // three it is plain "A, B, C". No names give an empty string, which CollageMixRow checks for.
  const names = mixTouchstones(mix)
  const shown = names.slice(0, 3).join(', ')
  return names.length > 3 ? s.xAndMore(shown) : shown
}

/**
 * Width over height, the proportions of the large card. MixTileImage takes only a width and
 * divides by this: 320 gives the card's full height of 232, and 64 gives 46.4.
 */
const mixRatio = 320 / 232

/** The picture of a mix, in the shades that all mixes have. */
export const MixTileImage = ({
  mix,
  size,
  ...cover
}: Pick<CoverProps, 'placeholderCacheUse'> & { mix: Mix; size: number }) => (
  <View style={{ width: size, height: size / mixRatio }}>
    <TileColorFilter colorId={colorIds.mixTint}>
      <Cover {...cover} size={size} height={size / mixRatio} uri={mixImageUri(mix)} aspectRatio="4by3" />
    </TileColorFilter>
  </View>
)

export interface MixPlayOverlayProps {
  mix: Mix
  /**
   * Of the round button. The icon grows with it, at 0.55 of the diameter: 22 for a button of 40,
   * 17.6 for one of 32.
   */
  diameter: number
  automationId?: string
}

/** Plays a mix from its picture. */
function MixPlayOverlay({ mix, diameter, automationId }: MixPlayOverlayProps) {
  const core = useCore()
  const context = useViewContext()
  const s = useS()
  // The fixed colours here and below stand in when the theme yields none, so the button keeps both
  // a ground and an icon that contrasts with it.
  const backgroundColor = useThemeColor(colorIds.accent) ?? '#4a20ff'
  const color = useThemeColor(colorIds.primaryMenuText) ?? '#ffffff'
  // The PlayBehavior is made on the press, not while rendering, so drawing a long list of mixes
  // creates none.
  const play = () =>
    new PlayBehavior(core, mix).play(context, 'playNow', { playRequestContextHint: 'explicitGrouped' })
  // The outer view fills its parent and centres the button, so the parent must have a size of its
  // own and the overlay must come after the picture to lie on top. Half the diameter as corner
  // radius makes the button a circle.
  return (
    <UiLogPoint subItemDescription={`Play mix button (mix ID: ${mix.mixId})`}>
      <View style={[fill, { alignItems: 'center', justifyContent: 'center' }]}>
        <Pressable
          testID={automationId}
          accessibilityRole="button"
          accessibilityLabel={s.playNow}
          onPress={play}
          pressedStyle={{ opacity: 0.7 }}
          style={{
            width: diameter,
            height: diameter,
            borderRadius: diameter / 2,
            alignItems: 'center',
            justifyContent: 'center',
            backgroundColor,
          }}
        >
          <Icon name="play" size={0.55 * diameter} style={{ color }} />
        </Pressable>
      </View>
    </UiLogPoint>
  )
}

/**
 * Both components are function declarations further down, which are hoisted; as const arrow
 * functions they would not be initialized yet when this line runs, and loading the module would
 * fail.
 */
const styles = { original: OriginalStyleMixTile, tidal: TidalStyleMixTile }
/**
 * Taken from the keys above, so a style added there is at once accepted as a tileStyle.
 */
export type MixTileStyle = keyof typeof styles

export interface MixTileProps {
  mix: Mix
  /** A large card, as on the home page, or a square with a button that plays it. */
  tileStyle: MixTileStyle
  /** Of the square. */
  size?: number
}

/** A mix that the server has made for the listener. */
export function MixTile({ mix, tileStyle, size = 150 }: MixTileProps) {
  // The capital letter matters: JSX reads a tag in lower case as the name of a built-in element,
  // not as a variable. Both styles are handed the size, but the original one doesn't take it and
  // stays at 320 by 232.
  const Tile = styles[tileStyle]
  return (
    <UiLogPointBuilder
      itemDescription={`Daily mix tile (mix ID: ${mix.mixId})`}
      builder={context => (
        <InteractionScaler
          automationId="mix_tile"
          onTap={() => openMix(context, mix)}
          onLongPress={() => DailyMixMenu.show(context, mix)}
          style={{ alignItems: 'flex-start' }}
        >
          <Tile mix={mix} size={size} />
        </InteractionScaler>
      )}
    />
  )
}

/**
 * The texts lie over the lower edge of the picture, on a gradient that goes from clear to
 * half-black so that white letters stay readable on a bright cover.
 */
function OriginalStyleMixTile({ mix }: { mix: Mix }) {
  const s = useS()
  // The full list, not the shortened one of the other forms. The subtitle joins all the names and
  // puts them through xAndMore whatever their number; the limit of two lines cuts what doesn't
  // fit.
  const touchstones = mixTouchstones(mix)
  // Undefined for a mix without a title. The heading is then left blank instead of putting
  // undefined into the title text.
  const name = mixTitle(mix)
  // Spread into the three texts below, so that colour and clipping stay alike. The const assertion
  // keeps the values as literals, since a plain object would widen them to string and number.
  const text = { colorId: colorIds.white, maxTextLines: 2, overflowType: 'ellipsis' } as const
  return (
    <View style={{ width: 320, height: 232, borderRadius: 8, overflow: 'hidden' }}>
      <MixTileImage mix={mix} size={320} />
      <View
        style={{
          position: 'absolute',
          bottom: 0,
          start: 0,
          end: 0,
          paddingHorizontal: 24,
          paddingBottom: 24,
          backgroundImage: 'linear-gradient(#00000000, #00000080)',
        }}
      >
        <BodyText {...text} bodyTextType="bodyText2" automationId="mix_tile_label">
          {inCapitals(s.dailyMix)}
        </BodyText>
        <SerifHeadingText
          {...text}
          headingType="heading4"
          automationId="mix_tile_title"
          style={{ marginTop: 8 }}
        >
          {name === undefined ? '' : s.mixMixTitle(name)}
        </SerifHeadingText>
        <BodyText {...text} bodyTextType="bodyText3" automationId="mix_tile_subtitle">
          {s.featuringName(touchstones.length > 0 ? s.xAndMore(touchstones.join(', ')) : '')}
        </BodyText>
      </View>
    </View>
  )
}

/**
 * The order inside the square counts: the cover first, then a translucent black veil that dims it,
 * then the play button, so that the button stands out and isn't dimmed itself. The title is shown
 * bare here, without the mixMixTitle text around it that the large card uses.
 */
function TidalStyleMixTile({ mix, size }: { mix: Mix; size: number }) {
  const touchstones = useShortTouchstones(mix)
  return (
    <View style={{ width: size, borderRadius: 8, overflow: 'hidden' }}>
      <View style={{ width: size, height: size }}>
        <Cover uri={mixImageUri(mix)} size={size} />
        <View style={[fill, { backgroundColor: '#00000040' }]} />
        <MixPlayOverlay mix={mix} diameter={40} automationId="mix_tile_button" />
      </View>
      <BodyText
        bodyTextType="bodyText2"
        highlightValue
        wrapText={false}
        overflowType="ellipsis"
        automationId="mix_tile_title"
        style={{ marginTop: 8, marginBottom: 4 }}
      >
        {mixTitle(mix) ?? ''}
      </BodyText>
      <BodyText
        bodyTextType="bodyText3"
        maxTextLines={2}
        overflowType="ellipsis"
        automationId="mix_tile_subtitle"
      >
        {touchstones}
      </BodyText>
    </View>
  )
}

/** At the head of a mix's menu. */
export function MixRow({ mix }: { mix: Mix }) {
  // The row is neither interactive nor has a menu button, as it already stands in a menu; its
  // onTap is an empty function. The picture is 64 wide but only 46.4 high, so the box around it
  // centres it vertically.
  const s = useS()
  return (
    <GenericDetailItemRow
      isInteractive={false}
      useContextMenu={false}
      typeText={s.dailyMix}
      itemDescription={`Mix row (mix ID: ${mix.mixId})`}
      image={
        <View style={[fill, { justifyContent: 'center' }]}>
          <MixTileImage mix={mix} size={64} placeholderCacheUse="forceAnyPlaceholder" />
        </View>
      }
      onTap={() => {}}
    >
      <HighlightedBrowserBodyText
        bodyTextType="bodyText2"
        highlightValue
        text={s.mixMixTitle(mixTitle(mix) ?? '')}
      />
    </GenericDetailItemRow>
  )
}

/** A mix in the list of all, with a button that plays it. */
export function CollageMixRow({ mix }: { mix: Mix }) {
  // When there are no names the second line is left out altogether, not drawn empty, so the gap of
  // 4 between the texts goes too and the title stands centred alone.
  const touchstones = useShortTouchstones(mix)
  return (
    <UiLogPointBuilder
      itemDescription={`Mix row (mix ID: ${mix.mixId})`}
      builder={context => {
        // The long press and the button at the end of the row both use this. The context is the
        // one handed over by the log point's builder, as in MixTile. The text column between
        // picture and button has a minWidth of 0, without which a long title could push the button
        // out instead of ending in an ellipsis.
        const showMenu = () => DailyMixMenu.show(context, mix)
        return (
          <InteractionScaler
            automationId="mix_row"
            onTap={() => openMix(context, mix)}
            onLongPress={showMenu}
          >
            <View
              style={{
                flexDirection: 'row',
                alignItems: 'center',
                width: '100%',
                paddingEnd: 16,
              }}
            >
              <View style={{ width: 64, height: 64, borderRadius: 4, overflow: 'hidden' }}>
                <Cover uri={mixImageUri(mix)} size={64} />
                <MixPlayOverlay mix={mix} diameter={32} />
              </View>
              <View style={{ flex: 1, minWidth: 0, marginStart: 16, gap: 4 }}>
                <BodyText bodyTextType="bodyText2" highlightValue wrapText={false} overflowType="ellipsis">
                  {mixTitle(mix) ?? ''}
                </BodyText>
                {touchstones !== '' && (
                  <BodyText bodyTextType="bodyText3" maxTextLines={2} overflowType="ellipsis">
                    {touchstones}
                  </BodyText>
                )}
              </View>
              <ContextMenuButton padding={{ padding: 8 }} onTap={showMenu} automationId="mix_row_more" />
            </View>
          </InteractionScaler>
        )
      }}
    />
  )
}
