/*
 * Draws the landing page of the library's tab as tiles that each open a browser. The content puts
 * a header and a scrolling body together. The tile list asks `tileSettings` for the tiles on each
 * render and follows a cubit that says whether there is anything to download. Wide screens get two
 * columns of cards, others a single column of rows that slide in. Both kinds are wrapped in the
 * same `Tile`, so logging, tapping and highlighting are alike and only the inside differs.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { di } from '#common/service_locator.ts'
import { InteractionHighlighter } from '#src/design_system/controls/interaction_highlighter.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { interactionMotions, looksOf } from '#src/design_system/controls/interaction_state.ts'
import { BodyText, HeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useTheme, useThemeColor } from '#src/design_system/themes/theme.tsx'
import { DownloadableContentCubit } from '#src/downloads/status/download_hints.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { HomeBackgroundAccentContentGenerator } from '#src/ui/backgrounds/home_background_accent.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { PageMargin } from '#src/ui/layout/page_margin.tsx'
import { NullPageState } from '#src/ui/page_states/page_state.ts'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import { StandardAppBarHeaderSliver } from '#src/ui/pages/headers/page_headers.tsx'
import { StandardScrollViewPageBody } from '#src/ui/pages/page_body.tsx'
import { easeOutQuad } from '#toolkit/curves.ts'
import { type IconName, iconCodes } from '#toolkit/text/icon_names.ts'
import { measureText } from '#toolkit/text/measure_text.ts'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { screenKey, useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import type { Color, Style } from '#toolkit/views/style.ts'
import { type LibraryTileSettings, tileSettings } from './my_library_tiles.ts'

/**
 * Fixed English text for the page label and the page state. The title the user sees comes from the
 * localized strings in `Content` instead.
 */
const name = 'My Library'
/**
 * Made once for the module, so that every render hands the same object to the header and the body
 * instead of a new generator each time.
 */
const accent = new HomeBackgroundAccentContentGenerator()

/** The first page of the library's tab: a tile for each of the browsers. */
export const MyLibraryPage = () => (
  <BasePage
    pageLabel={name}
    createPageState={() => new NullPageState(name)}
    isSupportingInteractiveRefresh={false}
  >
    {() => <Content />}
  </BasePage>
)

function Content() {
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  // The header and the body must agree on this: both get the accent on a wide screen, and neither
  // gets it elsewhere.
  const pageAccent = isWideScreen ? accent : undefined
  const header = (
    <StandardAppBarHeaderSliver
      title={isWideScreen ? s.myLibraryTabletTitle : s.myLibrary}
      expandedHeight={60}
      accent={pageAccent}
      showBackButton={false}
      automationIdPrefix="my_library"
    />
  )
  return (
    <StandardScrollViewPageBody
      accent={pageAccent}
      revivedOffsetIdentity="MyLibraryPage"
      header={isWideScreen ? header : <PageMargin margin={24}>{header}</PageMargin>}
    >
      <View style={{ paddingTop: isWideScreen ? 20 : 18 }}>
        <MyLibraryTileList />
      </View>
    </StandardScrollViewPageBody>
  )
}

function MyLibraryTileList() {
  const s = useS()
  const context = useViewContext()
  const { isWideScreen } = useAppUiConfiguration()
  // The initializer runs on the first render only, so the cubit lives as long as the list does.
  // Built directly in the body, a new one would be made, and left open, with each render.
  const [downloadable] = useState(
    () => new DownloadableContentCubit(di.get(PreferencesManager).downloadsPreferences),
  )
  // The list made the cubit and so has to close it. As the cubit never changes, the cleanup comes
  // when the list goes away.
  useEffect(() => () => downloadable.close(), [downloadable])
  // Worked out anew on each render, so titles follow the language and the downloads tile comes or
  // goes as the cubit's state changes.
  const tiles = tileSettings(context, s, useStateOf(downloadable))
  if (isWideScreen) return <MyLibraryTabletGrid tiles={tiles} />
  return (
    <View ref={context.ref} style={{ paddingHorizontal: 16 }}>
      {tiles.map(tile => (
        <SlideUpFadeIn key={tile.identifier}>
          <MyLibraryPageRow tile={tile} />
        </SlideUpFadeIn>
      ))}
    </View>
  )
}

/** Rows come up from the foot of the screen, the lower ones more slowly. */
function SlideUpFadeIn({ children }: { children: ReactNode }) {
  // Every row starts a whole window height below its place: with a window 800 high, `translateY`
  // runs from 800 to 0 while `progress` runs from 0 to 1. Without a known window the way is 0, and
  // the row just fades in where it stands.
  const way = useInherited(screenKey)?.window.value?.height ?? 0
  return (
    <View
      motion={{ duration: 400, curve: easeOutQuad, slowing: 1.5, from: { progress: 0 } }}
      style={{
        progress: 1,
        opacity: { from: 0, to: 1, power: 5 },
        transform: [{ translateY: { from: way, to: 0 } }],
      }}
    >
      {children}
    </View>
  )
}

interface TileProps {
  tile: LibraryTileSettings
}

/** What tiles look like under the finger and the pointer, around what they show. */
function Tile({
  tile: { logName, identifier, onTap, title },
  style,
  children,
}: TileProps & { style: Style; children: ReactNode }) {
  // A theme colour can be undefined, and the highlighter is then given a transparent one. The
  // surface serves as both the default and the activated colour, so activation leaves the
  // background alone, and a row shows a press by its text colour.
  const [surface, hoverColor, disabledColor] = [
    useThemeColor(colorIds.dialogSurface) ?? 'transparent',
    useThemeColor(colorIds.tint) ?? 'transparent',
    useThemeColor(colorIds.raisedSurface) ?? 'transparent',
  ]
  return (
    <UiLogPoint itemDescription={logName}>
      <InteractionScaler automationId={`library_tile_${identifier}`} accessibilityLabel={title} onTap={onTap}>
        <InteractionHighlighter
          defaultColor={surface}
          activatedColor={surface}
          hoverColor={hoverColor}
          disabledColor={disabledColor}
          shape={{ borderRadius: 8 }}
          style={style}
        >
          {children}
        </InteractionHighlighter>
      </InteractionScaler>
    </UiLogPoint>
  )
}

function MyLibraryPageRow({ tile }: TileProps) {
  // The defaults make the icon's size and the gap add up to 28 + 10 = 38. The downloads tile asks
  // for 24 and 4 more, which gives 24 + 14 = 38 as well, so its title starts in line with the
  // others. Change one of these numbers and the other has to follow.
  const { icon, iconSize = 28, extraIconSpacing = 0, title } = tile
  const theme = useTheme()
  const standard = useThemeColor(colorIds.secondaryText)
  const activated = useThemeColor(colorIds.primaryText)
  // The colour is set on the surrounding view, and the title inherits it, so one change of state
  // recolours the content without a handler of its own.
  const looks = looksOf(states => ({ color: states.has('pressed') ? activated : standard }), new Set())
  return (
    <View style={{ paddingVertical: 4 }}>
      <Tile tile={tile} style={{ padding: 17 }}>
        <View
          {...interactionMotions(theme)}
          {...looks}
          style={[looks.style, { flexDirection: 'row', alignItems: 'center', gap: 10 + extraIconSpacing }]}
        >
          <Icon name={icon} size={iconSize} />
          <BodyText
            bodyTextType="bodyText1"
            highlightValue
            color="inherit"
            automationId="library_tile_title"
            style={{ flexShrink: 1 }}
          >
            {title}
          </BodyText>
        </View>
      </Tile>
    </View>
  )
}

function MyLibraryTabletGrid({ tiles }: { tiles: readonly LibraryTileSettings[] }) {
  const { pageMargin } = useAppUiConfiguration()
  // Rounded up, so an odd tile goes to the first column: 9 tiles give 5 and 4. The order runs down
  // the first column and goes on in the second, not from left to right.
  const half = Math.ceil(tiles.length / 2)
  return (
    <View style={{ flexDirection: 'row', alignItems: 'flex-start', gap: 24, paddingHorizontal: pageMargin }}>
      {[tiles.slice(0, half), tiles.slice(half)].map(column => (
        <View key={column[0]?.identifier} style={{ flex: 1, gap: 24 }}>
          {column.map(tile => (
            <MyLibraryTabletCard key={tile.identifier} tile={tile} />
          ))}
        </View>
      ))}
    </View>
  )
}

function MyLibraryTabletCard({ tile }: TileProps) {
  // `iconSize` and `extraIconSpacing` are for rows and have no effect here. A card sizes its icon
  // by the drawn glyph instead, through `GlyphWidthIcon`.
  const { icon, isNarrowGlyph = false, title } = tile
  const color = useThemeColor(colorIds.plainText)
  return (
    <Tile
      tile={tile}
      style={{
        height: 112,
        paddingHorizontal: 16,
        flexDirection: 'row',
        alignItems: 'center',
        gap: isNarrowGlyph ? 32 : 16,
      }}
    >
      <GlyphWidthIcon icon={icon} width={isNarrowGlyph ? 24 : 32} color={color} />
      <HeadingText
        headingType="heading4"
        color={color}
        maxTextLines={1}
        overflowType="ellipsis"
        automationId="library_tile_title"
        style={{ flexShrink: 1 }}
      >
        {title}
      </HeadingText>
    </Tile>
  )
}

/** An icon of which the glyph, not the font, is as wide as told. */
function GlyphWidthIcon({ icon, width, color }: { icon: IconName; width: number; color: Color | undefined }) {
  // A trial measurement with the wanted width as the font size. It is of use only while `Icon`
  // draws with this same font.
  const glyph = measureText(String.fromCodePoint(iconCodes[icon]), {
    fontFamily: 'Tarn Icon',
    fontSize: width,
  })
  // Glyph width grows in proportion to font size, so the trial is scaled by `width / glyph.width`.
  // For a width of 32 and a glyph measured at 20, the size is 1024 / 20 = 51.2, at which the glyph
  // is 32 wide. A measured width of 0 would divide by zero, so the plain width is used then.
  const size = glyph.width > 0 ? width ** 2 / glyph.width : width
  return (
    <View style={{ width, height: size, alignItems: 'center' }}>
      <Icon name={icon} size={size} style={{ color }} />
    </View>
  )
}
