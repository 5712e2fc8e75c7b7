/*
 * Shows playlists as tiles, alone or in a titled carousel. PlaylistCarousel hands one look to all
 * its tiles; each tile joins the picture, the menu and the opening of the page, and Caption picks
 * the text beneath by the caption style. Search results use the same carousel, after the playlist
 * manager has turned their plain data into Playlist objects.
 */
import { type ReactNode, useMemo } from 'react'
import type { PlaylistData } from '#src/database/playlist_data.ts'
import { AdaptiveQobuzIcon } from '#src/design_system/controls/images.tsx'
import { MultiRunStyledText } from '#src/design_system/controls/texts/multi_run_styled_text.tsx'
import { BodyText, textThemeIds } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { DurationDisplayFormatter } from '#src/library/display/duration_display_formatter.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { PlaylistMenu } from '#src/ui/menus/object_menus.ts'
import { Carousel } from '#src/ui/scrolling/carousel.tsx'
import { compactTileCaptionsKey } from '#src/ui/sections/compact_tile_captions.ts'
import { Section, type SectionProps } from '#src/ui/sections/section.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { CarouselTile, type CarouselTileOptions } from '../carousel_tile.tsx'
import { PlaylistTileImage, SmartPlaylistIcon } from './playlist_image.tsx'
import { openPlaylist } from './playlist_row.tsx'

/** The library's own caption, and those of the pages of streaming services. */
export type PlaylistTileStyle =
  'standard' | 'kkboxBecauseYouListened' | 'kkboxDailyPicks' | 'kkboxCurated' | 'qobuz' | 'tidal'

interface PlaylistTileLook {
  /** Whether the covers of four albums may stand for it. */
  useCollage?: boolean | undefined
  captionStyle?: PlaylistTileStyle | undefined
  /** Above the name, for 'kkboxBecauseYouListened'. */
  captionHeaderText?: string | undefined
  /** Below the name, for 'kkboxCurated'. */
  captionAttributionText?: string | undefined
}

/**
 * The size is left out of the shared options and declared again as optional, because the tile has
 * a default for it. When displayObjectTypeCaption is omitted it follows the caption style: off for
 * 'standard', on for the styles of services.
 */
export interface PlaylistTileProps extends Omit<CarouselTileOptions, 'size'>, PlaylistTileLook {
  playlist: Playlist
  size?: number
}

/** A playlist in a carousel or a grid. */
export function PlaylistTile({
  playlist,
  size = 150,
  useCollage = true,
  captionStyle = 'standard',
  displayObjectTypeCaption = captionStyle !== 'standard',
  automationId = 'playlist_tile',
  ...captions
}: PlaylistTileProps) {
  const s = useS()
  // Covers the caption as well, which doesn't listen by itself: it is drawn again along with the
  // tile.
  useListenable(playlist)
  return (
    <CarouselTile
      size={size}
      automationId={automationId}
      displayObjectTypeCaption={displayObjectTypeCaption}
      typeText={s.playlist}
      itemDescription={`Playlist tile (playlist ID: ${playlist.objectId}, playlist name: ${playlist.name})`}
      image={<PlaylistTileImage playlist={playlist} size={size} useCollage={useCollage} />}
      caption={<Caption {...captions} playlist={playlist} captionStyle={captionStyle} />}
      onTap={context => openPlaylist(context, playlist)}
      onLongPress={context => PlaylistMenu.show(context, playlist)}
    />
  )
}

/**
 * Ends in one of three ways: the title alone, a header above the title, or the title with a line
 * below it. The hooks all stand before the first return, and a new one has to go there too, so
 * that their order is the same for each style.
 */
function Caption({
  playlist,
  captionStyle,
  captionHeaderText,
  captionAttributionText,
}: PlaylistTileLook & { playlist: Playlist }) {
  const s = useS()
  const context = useViewContext()
  const tertiary = useThemeColor(colorIds.tertiaryText)
  // An inherited limit wins over that of the style; without one, titles of services get 2 lines
  // and standard ones as many as they need. For the line of count and length it matters only that
  // a limit is set: with an inherited 1, the title has 1 line but that line may still take 2.
  const maxTitleLines = useInherited(compactTileCaptionsKey)
  const isOfService = captionStyle !== 'standard'
  // Missing or empty text is handed back as it is, and React draws nothing for it, so callers
  // needn't check first.
  const lineOf = (text: string | undefined, automationId?: string) =>
    text && (
      <BodyText
        bodyTextType="bodyText3"
        colorId={colorIds.tertiaryText}
        maxTextLines={1}
        overflowType="ellipsis"
        automationId={automationId}
      >
        {text}
      </BodyText>
    )
  // The margin evens out the space between icon and name. Qobuz passes -4, which pulls the name
  // closer to its icon; TIDAL keeps 0 and puts a margin of 4 on the icon instead.
  const brand = (icon: ReactNode, name: string, marginStart = 0) => (
    <View testID="playlist_tile_label" style={{ flexDirection: 'row', alignItems: 'center' }}>
      {icon}
      <BodyText
        bodyTextType="bodyText2"
        colorId={colorIds.tertiaryText}
        wrapText={false}
        style={{ marginStart }}
      >
        {name}
      </BodyText>
    </View>
  )
  // The smart icon is a run within the text, not a view beside it, so it follows the last word
  // when the name wraps.
  const title = (
    <MultiRunStyledText
      automationId="playlist_tile_title"
      style={{ maxWidth: '100%' }}
      maxTextLines={maxTitleLines ?? (isOfService ? 2 : undefined)}
      overflowType="ellipsis"
      styleRunSpecs={[
        {
          text: playlist.name,
          textThemeId: textThemeIds.body('bodyText2', true),
          colorId: colorIds.sectionTitle,
        },
        ...(playlist.type === 'smart'
          ? [
              {
                child: (
                  <View style={{ marginStart: 4 }}>
                    <SmartPlaylistIcon />
                  </View>
                ),
                alignment: 'middle' as const,
              },
            ]
          : []),
      ]}
    />
  )
  if (captionStyle === 'kkboxDailyPicks') return title
  // Without a header text this style goes on to the end. It has no entry among the lines below, so
  // it shows count and length like 'standard'.
  if (captionStyle === 'kkboxBecauseYouListened' && captionHeaderText)
    return (
      <>
        {lineOf(captionHeaderText, 'playlist_tile_label')}
        {title}
      </>
    )
  const { itemCount, lengthSeconds } = playlist.data
  // Can be dropped from the subtitle: empty parts are filtered out before joining, so no dot is
  // left hanging after the count.
  const length = DurationDisplayFormatter.ofSeconds(lengthSeconds).shortDurationPhrase(context)
  // Functions, so that only the chosen line is built. A style without an entry gets count and
  // length, and the check with 'in' is what makes the cast of the key hold.
  const below = {
    kkboxCurated: () => lineOf(captionAttributionText),
    qobuz: () => brand(<AdaptiveQobuzIcon />, s.qobuzBrandName, -4),
    tidal: () => brand(<Icon name="tidal" size={16} style={{ color: tertiary, marginEnd: 4 }} />, 'TIDAL'),
  }
  return (
    <>
      {title}
      {captionStyle && captionStyle in below ? (
        below[captionStyle as keyof typeof below]()
      ) : (
        <BodyText
          bodyTextType="bodyText3"
          colorId={colorIds.tertiaryText}
          maxTextLines={maxTitleLines !== undefined || isOfService ? 2 : undefined}
          overflowType="ellipsis"
          automationId="playlist_tile_subtitle"
        >
          {[s.xItems(itemCount), length].filter(Boolean).join(' · ')}
        </BodyText>
      )}
    </>
  )
}

/**
 * Children are left out because the carousel itself is the content of the section.
 */
export interface PlaylistCarouselProps extends PlaylistTileLook, Omit<SectionProps, 'children' | 'tabs'> {
  playlists: readonly Playlist[]
  /**
   * Goes to the carousel inside the section; the tiles keep their own default ID.
   */
  automationId?: string
}

/** A section with a row of playlists; nothing without any. */
export function PlaylistCarousel({
  playlists,
  automationId,
  useCollage,
  captionStyle = 'standard',
  captionHeaderText,
  captionAttributionText,
  ...section
}: PlaylistCarouselProps) {
  // Returns before the section, so no title is left standing over nothing. This component calls no
  // hooks; one added later would have to go above this line.
  if (playlists.length === 0) return null
  // useCollage may be undefined here. Passing it on is harmless, since an undefined prop still
  // gets the tile's default of true.
  const look = { useCollage, captionStyle, captionHeaderText, captionAttributionText }
  // The tiles are 150 wide with a square picture, so 220 leaves 70 for a standard caption and 240
  // leaves 90 for those of services.
  return (
    <Section {...section}>
      <Carousel
        height={captionStyle === 'standard' ? 220 : 240}
        automationId={automationId}
        itemWidth={150}
        items={playlists.map(playlist => (
          <PlaylistTile key={playlist.objectId} {...look} playlist={playlist} />
        ))}
      />
    </Section>
  )
}

/** The playlists that a search has found. */
export function PlaylistSearchResults({ playlists }: { playlists: readonly PlaylistData[] }) {
  const { playlistManager } = useCore()
  // Draws the results again when the manager reports a change. The memo then keeps the same
  // objects, while the filter below stands outside it and reads isDeleted afresh, so a playlist
  // deleted in the meantime drops out of the results.
  useListenable(playlistManager)
  // A deleted one, asked for again, would be there again.
  const found = useMemo(
    () => playlists.map(data => playlistManager.getOrCreatePlaylist(data)),
    [playlists, playlistManager],
  )
  return (
    <UiLogPoint itemDescription="Playlist Search Results">
      <PlaylistCarousel
        title={useS().playlists}
        titleAutomationId="search_result_section_title"
        playlists={found.filter(({ isDeleted }) => !isDeleted)}
      />
    </UiLogPoint>
  )
}
