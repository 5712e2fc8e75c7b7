/*
 * Chooses the one object that a search most likely means and shows it large, on wide screens
 * together with the first tracks found. A search answer is first reduced to a type and an id. On
 * narrow screens these become a row under a heading, on wide ones a card for albums, artists and
 * composers or a row for the others. The wide view measures its room to put the tracks beside or
 * below. The choice between the library and everything is passed on to the tracks too, so both
 * parts draw on the same source.
 */
import type { ReactNode } from 'react'
import { InteractionHighlighter } from '#src/design_system/controls/interaction_highlighter.tsx'
import { BodyText, HeadingText, SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { useColorTheme } from '#src/design_system/themes/main_theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { Album } from '#src/library/objects/album.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { TopResult, TracksSearchResults } from '#src/server_answers/search_records.ts'
import { TabletTrackTableRow } from '#src/ui/browsers/tablet/tablet_track_table_row.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { ContextMenuButton, contextMenuButtonAttributesKey } from '#src/ui/menus/context_menu_button.tsx'
import { AlbumMenu, ArtistMenu } from '#src/ui/menus/object_menus.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { AlbumImage } from '#src/ui/objects/albums/album_image.tsx'
import { ArtistImage } from '#src/ui/objects/artists/artist_image.tsx'
import { CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { rowOfNamed } from '#src/ui/objects/named_objects.tsx'
import { TrackRowActions } from '#src/ui/objects/tracks/track_actions.ts'
import { Section } from '#src/ui/sections/section.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'

/**
 * Composers have a type of their own although their id is an artist's. It is kept apart so that
 * the wide card can name a composer, and it is turned back into an artist wherever the object is
 * loaded.
 */
interface TopObject {
  readonly type: 'album' | 'artist' | 'composer' | 'track' | 'composition'
  readonly id: string
}

/** The first that a search means most likely, in the library or anywhere. */
function topObjectOf(result: TopResult, inLibraryOnly: boolean): TopObject | undefined {
  // Both lists have to name the kinds in the same order, because the destructuring goes by
  // position.
  const [album, artist, composer, track, composition] = inLibraryOnly
    ? [
        result.libraryAlbum,
        result.libraryArtist,
        result.libraryComposer,
        result.libraryTrack,
        result.libraryComposition,
      ]
    : [result.album, result.artist, result.composer, result.track, result.composition]
  // The order of these checks is the ranking: with a composer and a track but no album or artist,
  // the composer is chosen and the track is left out.
  if (album) return { type: 'album', id: album.albumId }
  if (artist) return { type: 'artist', id: artist.artistId }
  if (composer) return { type: 'composer', id: composer.artistId }
  if (track) return { type: 'track', id: track.trackId }
  // Without a composition either, this gives nothing, and the callers take that as no top result.
  return composition && { type: 'composition', id: composition.compositionId }
}

/**
 * Puts padding or a heading around the content of a row that is built elsewhere, so that one row
 * component serves both narrow and wide screens.
 */
type ContentWrapper = (content: ReactNode) => ReactNode

/**
 * Stands outside the component so that the inherited value stays the same object from one
 * rendering to the next.
 */
const narrowMenuButton = { width: 44 }

const HeadinglessContent = ({ children }: { children?: ReactNode }) => (
  <Inherited of={contextMenuButtonAttributesKey} value={narrowMenuButton}>
    <View style={{ padding: 16, gap: 16 }}>{children}</View>
  </Inherited>
)
const headinglessContentWrapper = (content: ReactNode) => <HeadinglessContent>{content}</HeadinglessContent>

/**
 * The heading goes inside the padded content here, because on narrow screens no section with a
 * title stands around the row.
 */
const TopResultContent = ({ children }: { children?: ReactNode }) => (
  <HeadinglessContent>
    <HeadingText headingType="heading4" automationId="search_result_section_title">
      {useS().topResult}
    </HeadingText>
    {children}
  </HeadinglessContent>
)
const topResultContentWrapper = (content: ReactNode) => <TopResultContent>{content}</TopResultContent>

const look = {
  automationId: 'search_result_row',
  transparentBackground: false,
  showType: true,
}

function TopResultRow({ top, contentWrapper }: { top: TopObject; contentWrapper: ContentWrapper }) {
  // The id of a composer is an artistId, so the row has to be asked for as an artist's.
  const objectType = top.type === 'composer' ? 'artist' : top.type
  return rowOfNamed(useCore(), { objectType, objectId: top.id }, { ...look, contentWrapper })
}

interface TopSearchResultProps {
  result: TopResult
  inLibraryOnly: boolean
}

/** What a search means most likely; nothing when that isn't known. */
export function TopSearchResult({ result, inLibraryOnly }: TopSearchResultProps) {
  const top = topObjectOf(result, inLibraryOnly)
  if (!top) return null
  return (
    <UiLogPoint sectionName="TopResult">
      <View style={{ paddingHorizontal: 16, paddingBottom: 40 }}>
        <TopResultRow top={top} contentWrapper={topResultContentWrapper} />
      </View>
    </UiLogPoint>
  )
}

// — On wide screens —

function tabletViewOf(top: TopObject): ReactNode {
  const { type, id } = top
  switch (type) {
    case 'album':
      return <CoreObjectWidget type="album" objectId={id} builder={album => <AlbumCard album={album} />} />
    case 'artist':
    case 'composer':
      return (
        <CoreObjectWidget
          type="artist"
          objectId={id}
          builder={artist => <ArtistCard artist={artist} isComposer={type === 'composer'} />}
        />
      )
    // Tracks and compositions come here. They have no card, so they get the row of narrow screens,
    // with its padding but without its heading, which the section around it already shows.
    default:
      return <TopResultRow top={top} contentWrapper={headinglessContentWrapper} />
  }
}

/**
 * Used for the picture and for the frame that holds it. A card of 240 with 24 of padding above and
 * below has 192 left, so 80 remain for the texts and the menu button.
 */
const imageSize = 112
const cardTitle = { fontSize: 20 }

function AlbumCard({ album }: { album: Album }) {
  // Only the texts come from the followed state; the picture, the menu and the navigation take the
  // album itself or its id.
  const { title, albumArtist } = useStateOf(album)
  return (
    <TabletTopResultCard
      image={<AlbumImage album={album} size={imageSize} placeholderCacheUse="forceAnyPlaceholder" />}
      title={title}
      subtitle={albumArtist}
      onTap={context => Navigate.albumPage(context, album.id)}
      onMenu={context => AlbumMenu.show(context, album)}
    />
  )
}

/**
 * The flag changes the caption alone: a tap or a long press leads to the artist's page or menu in
 * both cases.
 */
function ArtistCard({ artist, isComposer }: { artist: Artist; isComposer: boolean }) {
  const s = useS()
  const { name } = useStateOf(artist)
  return (
    <TabletTopResultCard
      image={
        <ArtistImage
          artist={artist}
          shape="circular"
          size={imageSize}
          placeholderCacheUse="forceAnyPlaceholder"
        />
      }
      title={name}
      subtitle={isComposer ? s.composer : s.artist}
      onTap={context => Navigate.artistPage(context, artist.id)}
      onMenu={context => ArtistMenu.show(context, artist)}
    />
  )
}

interface TabletTopResultCardProps {
  image: ReactNode
  title: string
  subtitle: string
  onTap: (context: ViewContext) => void
  onMenu: (context: ViewContext) => void
}

function TabletTopResultCard({ image, title, subtitle, onTap, onMenu }: TabletTopResultCardProps) {
  // Tied by its ref to the view inside the card. Taps, long presses and the menu button hand it to
  // the callbacks, so the album and artist cards need no context of their own.
  const context = useViewContext()
  const { brightness, mutedInk } = useColorTheme()
  return (
    <InteractionHighlighter
      automationId="search_top_result_card"
      height={240}
      defaultColor={brightness === 'light' ? '#f5f7fa' : '#242424'}
      shape={{ borderRadius: 12 }}
      onTap={() => onTap(context)}
      onLongPress={() => onMenu(context)}
    >
      <View ref={context.ref} style={{ height: 240, padding: 24, justifyContent: 'space-between' }}>
        <View style={{ width: imageSize, height: imageSize }}>{image}</View>
        <View style={{ flexDirection: 'row', alignItems: 'flex-end' }}>
          <View style={{ flex: 1, minWidth: 0 }}>
            <SerifHeadingText
              headingType="heading2"
              textStyle={cardTitle}
              wrapText={false}
              overflowType="ellipsis"
            >
              {title}
            </SerifHeadingText>
            <BodyText bodyTextType="bodyText2" color={mutedInk} wrapText={false} overflowType="ellipsis">
              {subtitle}
            </BodyText>
          </View>
          <ContextMenuButton width={44} automationId="search_top_result_menu" onTap={() => onMenu(context)} />
        </View>
      </View>
    </InteractionHighlighter>
  )
}

const tabletSection = {
  titleAutomationId: 'search_result_section_title',
  padding: { paddingBottom: 40 },
  headerPadding: { paddingBottom: 13 },
} as const

/**
 * At exactly 920 the first column takes 360 and the gap 40, which leaves 520 for the tracks; at
 * 919 they go below.
 */
const widthBeside = 920
/** Keeps a heading on the line of one beside it that has a button. */
const besideButton = { height: 20, marginBottom: 12 }

/** What a search means most likely, with the tracks that it has found beside it where there is room. */
export function TabletTopResultAndTracks({
  result,
  tracks,
  inLibraryOnly,
}: TopSearchResultProps & { tracks: TracksSearchResults | undefined }) {
  const s = useS()
  const top = topObjectOf(result, inLibraryOnly)
  const trackList = tracks && <TabletTrackSearchResults results={tracks} inLibraryOnly={inLibraryOnly} />
  // Has to ask the same question as the table does for its own button, or the space kept beside
  // the first heading would not match the header next to it.
  const hasMoreTracks = tracks && trackIdsOf(tracks, inLibraryOnly).length > mostTracks
  // The tracks then stand alone and nothing has to be measured. Without an answer for tracks this
  // is undefined, which draws nothing.
  if (!top) return trackList
  return (
    <Measured>
      {({ width }) => {
        // When it is false, the styles that depend on it are false too, and the parts stack in a
        // column with the first still 360 wide.
        const isBeside = width >= widthBeside
        return (
          <View style={isBeside && { flexDirection: 'row', alignItems: 'flex-start', gap: 40 }}>
            <View style={{ width: 360 }}>
              <Section
                {...tabletSection}
                title={s.topResult}
                diagnosticName="TopResult"
                headerItem={isBeside && hasMoreTracks && <View style={besideButton} />}
              >
                {tabletViewOf(top)}
              </Section>
            </View>
            <View style={isBeside && { flex: 1, minWidth: 0 }}>{trackList}</View>
          </View>
        )
      }}
    </Measured>
  )
}

/**
 * Limits the rows and also decides whether there is a button for the rest. With separate limits,
 * tracks could be cut off with no way to reach them.
 */
const mostTracks = 4

/**
 * Keeps the order of the search answer, so the rows shown are the ones that it lists first.
 */
const trackIdsOf = ({ tracks, libraryTracks }: TracksSearchResults, inLibraryOnly: boolean) =>
  (inLibraryOnly ? libraryTracks : tracks).map(({ trackId }) => trackId)

/** The first of the tracks that a search has found, in a table; nothing without any. */
export function TabletTrackSearchResults({
  results,
  inLibraryOnly,
}: {
  results: TracksSearchResults
  inLibraryOnly: boolean
}) {
  // Tied to the view around the rows and shared by all of them, for playing, for the menu and for
  // the page of all tracks.
  const context = useViewContext()
  const core = useCore()
  const s = useS()
  const trackIds = trackIdsOf(results, inLibraryOnly)
  if (trackIds.length === 0) return null
  // Passes on every id, not only those in the table. The section draws no button when it gets
  // undefined in place of this, so four tracks have none and five have one.
  const showAll = () =>
    Navigate.viewAllTracks(context, { title: s.allTracks, trackIds, playAction: 'playNow' })
  return (
    <Section
      {...tabletSection}
      title={s.tracks}
      diagnosticName="Track Search Results"
      headerItemInfo={{
        automationId: 'section_header_more_tracks',
        onPressed: trackIds.length > mostTracks ? showAll : undefined,
      }}
    >
      <View ref={context.ref}>
        {trackIds.slice(0, mostTracks).map(trackId => (
          <TabletTrackTableRow
            key={trackId}
            trackId={trackId}
            automationId="search_track_row"
            onTap={() => TrackRowActions.play(context, core, trackId)}
            onMenu={() => TrackRowActions.showMenu(context, core, trackId)}
          />
        ))}
      </View>
    </Section>
  )
}
