/*
 * Draws playlists that arrive as plain PlaylistData, in two ways. The maker's editorial ones get a
 * tile and a row built around one shared picture, and both take their tap and menu handlers from
 * the same hook. Those of TIDAL, Qobuz and KKBOX are first turned into Playlist objects by the
 * playlist manager and then handed to PlaylistCarousel. The colours of an editorial playlist are
 * worked out from its name alone, so nothing about them has to be stored or passed along.
 */
import { createHash } from 'node:crypto'
import { useMemo } from 'react'
import type { PlaylistData } from '#src/database/playlist_data.ts'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { BodyText, SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { TileColorFilter } from '#src/design_system/controls/tiles/item_tiles.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { HighlightedBrowserBodyText } from '#src/ui/lists/highlighted_texts.tsx'
import { TarnEditorialPlaylistMenu } from '#src/ui/menus/object_menus.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { UriImage } from '#src/ui/pictures/uri_image.tsx'
import { Carousel } from '#src/ui/scrolling/carousel.tsx'
import { Section } from '#src/ui/sections/section.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { fill } from '#toolkit/views/style.ts'
import { CarouselTile } from '../carousel_tile.tsx'
import { type DetailItemRowOptions, GenericDetailItemRow } from '../generic_detail_item_row.tsx'
import { GenericAlbumImage } from '../generic_images.tsx'
import { PlaylistCarousel } from './playlist_tile.tsx'

/** The same for the same name, wherever and whenever it is shown. */
export const choiceFor = <T,>(name: string, choices: readonly T[]): T =>
  choices[createHash('sha256').update(name).digest().readUInt32BE() % choices.length]!

/**
 * choiceFor takes the hash modulo the length of this list, so both the length and the order decide
 * which name gets which colour. A hash number of 12 gives 12 % 5 = 2, the third tint; with a sixth
 * entry it would give 12 % 6 = 0, the first. Adding, removing or moving an entry therefore
 * recolours playlists that users already know.
 */
const tints = [
  colorIds.editorialTint1,
  colorIds.editorialTint2,
  colorIds.editorialTint3,
  colorIds.editorialTint4,
  colorIds.editorialTint5,
]
/**
 * As long as this list and the tints are equally long, a name has the same index in both: index 2
 * is editorialTint3 for the picture and editorialBar3 for the bar. A change to one list alone
 * breaks these pairs.
 */
const bars = [
  colorIds.editorialBar1,
  colorIds.editorialBar2,
  colorIds.editorialBar3,
  colorIds.editorialBar4,
  colorIds.editorialBar5,
]

interface EditorialProps {
  playlist: PlaylistData
}

/** The picture of a playlist by the maker's editors: in one colour, with the maker's name. */
export function TarnEditorialPlaylistImageTile({ playlist, size }: EditorialProps & { size: number }) {
  const core = useCore()
  // Further URIs are ignored. An empty list leaves this undefined, and then the generic picture
  // stands there without a colour filter.
  const [uri] = playlist.imageUris
  // The picture and the clipping view share this square, and the word mark is measured from the
  // same size. At 150 the mark is 6 from the top and the start, 54 wide and 18 high; at 64 it is
  // about 23 by 7.7, so it keeps its place and its shape of 3 to 1.
  const box = { width: size, height: size }
  return (
    <View style={[box, { overflow: 'hidden' }]}>
      {uri ? (
        <TileColorFilter colorId={choiceFor(playlist.name, tints)}>
          <UriImage
            core={core}
            uri={uri}
            aspectRatio="1by1"
            errorContent={<GenericAlbumImage />}
            fadeInErrorContent={false}
            style={box}
          />
        </TileColorFilter>
      ) : (
        <GenericAlbumImage />
      )}
      <TarnImage
        image="tarnWordMarkIcon"
        style={{
          position: 'absolute',
          top: 0.04 * size,
          start: 0.04 * size,
          width: 0.36 * size,
          height: 0.12 * size,
          color: useThemeColor(colorIds.white),
        }}
      />
    </View>
  )
}

/**
 * Gives the tile and the row the same behaviour. It reads the core through a hook, so it has to be
 * called while rendering, not from inside an event handler.
 */
function useHandlers({ playlist }: EditorialProps) {
  const { playlistManager } = useCore()
  return {
    onTap: (context: ViewContext) => {
      Navigate.editorialPlaylistPage(context, playlist)
    },
    // The menu needs a Playlist object, where the page makes do with the data. The manager is
    // asked for it when the menu opens, so merely drawing a long carousel of editorial playlists
    // creates no objects.
    showMenu: (context: ViewContext) =>
      TarnEditorialPlaylistMenu.show(context, playlistManager.getOrCreatePlaylist(playlist)),
  }
}

/**
 * Serves as the size of the tile, the size of its picture and the item width of the carousel.
 * These have to agree, or tiles would overlap or stand apart.
 */
const tileSize = 150

/**
 * The caption strip is fixed to the bottom and has no height of its own, so a name of two lines
 * makes it grow upwards over the picture. The coloured bar is 8 wide and lies within the strip's
 * padding of 16, which keeps it clear of the name.
 */
function TarnEditorialPlaylistTile({ playlist }: EditorialProps) {
  const s = useS()
  const { onTap, showMenu } = useHandlers({ playlist })
  const { name, curatedBy, playlistId } = playlist
  // Hashed from the name, not the ID: two playlists of the same name look alike, and a renamed one
  // may change its colour.
  const bar = useThemeColor(choiceFor(name, bars))
  const ground = useThemeColor(colorIds.editorialCaption)
  return (
    <CarouselTile
      size={tileSize}
      typeText={s.tarnEditorialPlaylist}
      itemDescription={`Tarn editorial playlist tile (playlist ID: ${playlistId}, playlist name: ${name})`}
      image={
        <View style={fill}>
          <TarnEditorialPlaylistImageTile playlist={playlist} size={tileSize} />
          <View
            style={{
              position: 'absolute',
              bottom: 0,
              start: 0,
              end: 0,
              paddingHorizontal: 16,
              paddingVertical: 8,
              backgroundColor: ground,
            }}
          >
            <SerifHeadingText
              headingType="heading5"
              colorId={colorIds.white}
              scaleFactor={0.909}
              maxTextLines={2}
              overflowType="ellipsis"
            >
              {name}
            </SerifHeadingText>
            <View
              style={{ position: 'absolute', top: 0, bottom: 0, start: 0, width: 8, backgroundColor: bar }}
            />
          </View>
        </View>
      }
      caption={
        <>
          <HighlightedBrowserBodyText
            bodyTextType="bodyText2"
            text={name}
            standardColorId={colorIds.title}
            wrapText
            maxTextLines={2}
            overflowType="ellipsis"
          />
          {curatedBy && (
            <BodyText
              bodyTextType="bodyText2"
              colorId={colorIds.title}
              wrapText={false}
              overflowType="ellipsis"
              style={{ maxWidth: '100%' }}
            >
              {curatedBy}
            </BodyText>
          )}
        </>
      }
      onTap={onTap}
      onLongPress={showMenu}
    />
  )
}

export interface TarnEditorialPlaylistRowProps extends EditorialProps, DetailItemRowOptions {
  /**
   * Colours both lines of text when given. Without it the name is left to the default of its text
   * control, and the line of the curator falls back to secondaryText.
   */
  textStandardColorId?: string | undefined
}

/**
 * The caller's row options are spread first, so the type text, description, picture and handlers
 * set here win over any of the same name.
 */
export function TarnEditorialPlaylistRow({
  playlist,
  textStandardColorId,
  ...row
}: TarnEditorialPlaylistRowProps) {
  const s = useS()
  const { onTap, showMenu } = useHandlers({ playlist })
  const { name, curatedBy, playlistId } = playlist
  return (
    <GenericDetailItemRow
      {...row}
      typeText={s.playlist}
      itemDescription={`Tarn editorial playlist row (playlist ID: ${playlistId}, playlist name: ${name})`}
      image={<TarnEditorialPlaylistImageTile playlist={playlist} size={64} />}
      onTap={onTap}
      onLongPress={showMenu}
      onContextMenuTap={showMenu}
    >
      <HighlightedBrowserBodyText
        bodyTextType="bodyText2"
        text={name}
        standardColorId={textStandardColorId}
      />
      {curatedBy && (
        <HighlightedBrowserBodyText
          bodyTextType="bodyText2"
          text={curatedBy}
          standardColorId={textStandardColorId ?? colorIds.secondaryText}
        />
      )}
    </GenericDetailItemRow>
  )
}

interface PlaylistsProps {
  playlists: readonly PlaylistData[]
}

/** The playlists by the maker's editors, on the home page. */
export function TarnEditorialPlaylists({ playlists }: PlaylistsProps) {
  const context = useViewContext()
  const s = useS()
  return (
    <Section
      title={s.playlistsByTarn}
      diagnosticName={s.playlistsByTarn}
      headerItemInfo={{
        automationId: 'section_header_more_tarn_editorial_playlists',
        // The page gets the very list that the carousel shows, so it has nothing to load before it
        // can name the playlists.
        onPressed: () => Navigate.viewAllEditorialPlaylistPage(context, playlists),
      }}
    >
      <Carousel
        height={222}
        itemWidth={tileSize}
        items={playlists.map(playlist => (
          <TarnEditorialPlaylistTile key={playlist.playlistId} playlist={playlist} />
        ))}
      />
    </Section>
  )
}

/**
 * Remembers the result by the identity of the array. A caller that builds a new array for each
 * render makes the manager look up every playlist again each time.
 */
function usePlaylists(playlists: readonly PlaylistData[]) {
  const { playlistManager } = useCore()
  return useMemo(
    () => playlists.map(data => playlistManager.getOrCreatePlaylist(data)),
    [playlistManager, playlists],
  )
}

/** Those that the user has at the service, and something in them; nothing without any. */
export function TidalPlaylistsSection({ playlists }: PlaylistsProps) {
  // The filter runs outside the memo, so each render reads the item counts afresh. If every count
  // is 0, PlaylistCarousel gets an empty list and leaves out the title and the header link too.
  const context = useViewContext()
  const s = useS()
  return (
    <PlaylistCarousel
      title={s.tidalPlaylistsTitle}
      diagnosticName="TIDAL Playlists"
      playlists={usePlaylists(playlists).filter(({ data }) => data.itemCount > 0)}
      useCollage={false}
      captionStyle="tidal"
      headerItemInfo={{
        label: s.browseTidal,
        isInCapitals: false,
        automationId: 'section_header_more_tidal_playlists',
        onPressed: () => Navigate.tidalLandingPage(context),
      }}
    />
  )
}

/** As the service recommends them; nothing without any. */
export function QobuzPlaylistsSection({ playlists }: PlaylistsProps) {
  // No filter here: a playlist with an item count of 0 is shown as well. Without a collage, one
  // that has no cover of its own is drawn with its first image.
  const context = useViewContext()
  const s = useS()
  return (
    <PlaylistCarousel
      title={s.qobuzPlaylists}
      diagnosticName="Qobuz Playlists"
      playlists={usePlaylists(playlists)}
      useCollage={false}
      captionStyle="qobuz"
      headerItemInfo={{
        label: s.browseQobuz,
        automationId: 'section_header_more_qobuz_playlists',
        onPressed: () => Navigate.qobuzLandingPage(context),
      }}
    />
  )
}

/** As the service recommends them; nothing without any. */
export function KKBoxPlaylistsSection({ playlists }: PlaylistsProps) {
  // The attribution text is drawn because the caption style is 'kkboxCurated'; with another style
  // Caption would leave it out.
  const context = useViewContext()
  const s = useS()
  return (
    <PlaylistCarousel
      title={s.kkboxPlaylists}
      diagnosticName="KKBOX Playlists"
      playlists={usePlaylists(playlists)}
      useCollage={false}
      captionStyle="kkboxCurated"
      captionAttributionText={s.byKKBOX}
      headerItemInfo={{
        label: s.browseKkbox,
        automationId: 'section_header_more_kkbox_playlists',
        onPressed: () => Navigate.kkboxLandingPage(context),
      }}
    />
  )
}
