/*
 * Draws a single live show, or a track played at one, as a row, a tile or a carousel of tiles. A
 * row is given an Album, while a tile is given an id that CoreObjectWidget resolves before
 * TileOfShow draws it. Both then follow the object's state, so their texts and pictures change
 * with it. Tiles for shows and tracks prepare up to four lines of text and leave it to Caption to
 * style them and to skip the missing ones. Taps open the show's page or play the track; long
 * presses open the matching menu.
 */
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { addedDaysAgoText } from '#src/library/display/added_days_ago.ts'
import { badgesIn } from '#src/library/display/album_badges.ts'
import { showDateAndLocation, venueLocation } from '#src/library/display/album_texts.ts'
import { localizedDate } from '#src/library/display/localized_date.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { ShowData } from '#src/records/album_records.ts'
import type { AlbumId } from '#src/records/object_id.ts'
import { shownDate } from '#src/records/performance_date.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { HighlightedBrowserBodyText, HighlightedRowTitle } from '#src/ui/lists/highlighted_texts.tsx'
import { LiveShowMenu, LiveShowTrackMenu } from '#src/ui/menus/object_menus.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { Carousel } from '#src/ui/scrolling/carousel.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { AlbumBadgeSet, CoverBadges } from '../album_badge_set.tsx'
import { CarouselTile, type CarouselTileOptions } from '../carousel_tile.tsx'
import { CoreObjectWidget } from '../core_object_widget.tsx'
import { type DetailItemRowOptions, GenericDetailItemRow } from '../generic_detail_item_row.tsx'
import { playTrackOfTile } from '../tracks/track_tile.tsx'
import { ShowCard } from './show_card.tsx'

/**
 * Gives undefined when there is no show data or no performance date, which lets callers drop the
 * date together with its separator.
 */
const dateOf = (show: ShowData | undefined): string | undefined =>
  show?.performanceDate && localizedDate(shownDate(show.performanceDate), 'yMMMd')

export interface LiveShowRowProps extends Omit<DetailItemRowOptions, 'showType'> {
  show: Album
  /** In a list of shows the date stands above the texts; in one of other things too, beside the place. */
  mode?: 'viewAll' | 'listenLater'
  /** In place of the date. */
  showDateAdded?: boolean
  /** Of the title and the artist. */
  textStandardColorId?: string | undefined
  /** Of what the field above searches for in all texts. */
  textHighlightColorId?: string | undefined
}

/** A live show in a list. */
export function LiveShowRow({
  show,
  mode = 'viewAll',
  showDateAdded = false,
  textStandardColorId: standardColorId,
  textHighlightColorId: highlightColorId,
  ...row
}: LiveShowRowProps) {
  // What is left in row goes to GenericDetailItemRow first; the props written after that spread
  // win over equal names in it.
  const s = useS()
  const state = useStateOf(show)
  // The || also replaces an empty automationId, not just a missing one, so the parts of a row have
  // a usable base for their ids.
  const part = (name: string) => derivedAutomationId(row.automationId || 'live_show_row', name)
  // Shared by the long press and the context menu button, so both open the same menu.
  const showMenu = (context: ViewContext) => LiveShowMenu.show(context, show)
  const colors = { standardColorId, highlightColorId }
  // Without a date the filter leaves the bare word for a show, with no dangling bullet. This text
  // is also the fallback when showDateAdded is set but no text about the import date results.
  const type = [s.show, dateOf(state.showData)].filter(Boolean).join(' • ')
  return (
    <GenericDetailItemRow
      {...row}
      showType={mode === 'viewAll'}
      typeText={(showDateAdded && addedDaysAgoText(s, state.importDate)) || type}
      itemDescription={`Show row (show ID: ${show.id})`}
      image={<ShowCard imageUri={state.imageUri} size={64} />}
      onTap={context => Navigate.showPage(context, show.id)}
      onLongPress={showMenu}
      onContextMenuTap={showMenu}
    >
      <HighlightedRowTitle {...colors} text={state.title} automationId={part('title')} />
      <HighlightedBrowserBodyText
        {...colors}
        bodyTextType="bodyText3"
        text={state.albumArtist}
        automationId={part('subtitle')}
        style={{ marginVertical: 2 }}
      />
      <HighlightedBrowserBodyText
        bodyTextType="bodyText3"
        text={mode === 'viewAll' ? (venueLocation(state) ?? '') : showDateAndLocation(state)}
        standardColorId={colorIds.caption}
        highlightColorId={highlightColorId}
        automationId={part('value')}
        style={{ marginBottom: 2 }}
      />
      <AlbumBadgeSet
        object={show}
        includedBadgeTypes={badgesIn.albumRow}
        style={{ paddingStart: 3, marginTop: 4 }}
      />
    </GenericDetailItemRow>
  )
}

/**
 * An undefined or empty line takes up no room in the caption, and that holds for the required
 * title and subtitle too.
 */
interface CaptionLines {
  label?: string | undefined
  title: string
  subtitle: string
  value?: string | undefined
}

/**
 * The keys have to match those of CaptionLines, because Caption uses one name to look up both the
 * text and its style.
 */
const looks = {
  label: { bodyTextType: 'bodyText3', colorId: colorIds.caption },
  title: { bodyTextType: 'bodyText1', colorId: colorIds.sectionTitle, highlightValue: true },
  subtitle: { bodyTextType: 'bodyText2', colorId: colorIds.sectionTitle },
  value: { bodyTextType: 'bodyText3', colorId: colorIds.caption },
} as const
/**
 * The order here is the order on screen, from top to bottom.
 */
const lineNames = ['label', 'title', 'subtitle', 'value'] as const

interface CaptionProps {
  lines: CaptionLines
  titleColorId?: string | undefined
  automationId?: string
}

/**
 * The title's own colour is spread after its look and therefore replaces the default; the other
 * lines ignore titleColorId.
 */
const Caption = ({ lines, titleColorId, automationId }: CaptionProps) =>
  lineNames.map(name => {
    // Empty strings count as missing here, so an album without an artist name shows no blank line.
    const text = lines[name]
    return text ? (
      <BodyText
        key={name}
        {...looks[name]}
        {...(name === 'title' && titleColorId && { colorId: titleColorId })}
        wrapText={false}
        overflowType="ellipsis"
        automationId={derivedAutomationId(automationId, name)}
        style={{ maxWidth: '100%', marginBottom: 2 }}
      >
        {text}
      </BodyText>
    ) : undefined
  })

export interface LiveShowTileProps extends Omit<CarouselTileOptions, 'displayObjectTypeCaption'> {
  /**
   * The id alone is enough, since the Album is looked up by CoreObjectWidget; fetchOnDemand is
   * passed on to it and doesn't reach the drawn tile.
   */
  showId: string
  titleColorId?: string | undefined
  /** Whether to ask the server for a show that the phone doesn't know. */
  fetchOnDemand?: boolean | undefined
  /** The artist whose page the tile stands on. */
  fromArtistId?: string | undefined
  /** In place of the date. */
  showDateAdded?: boolean | undefined
}

/** A live show among others. */
export const LiveShowTile = ({ showId, fetchOnDemand, ...tile }: LiveShowTileProps) => (
  <CoreObjectWidget
    type="album"
    objectId={showId}
    fetchOnDemand={fetchOnDemand}
    builder={show => <TileOfShow {...tile} show={show} />}
  />
)

/**
 * A component of its own because useStateOf needs the Album, which exists only once the builder of
 * LiveShowTile is called with it.
 */
function TileOfShow({
  show,
  titleColorId,
  fromArtistId,
  showDateAdded = false,
  ...tile
}: Omit<LiveShowTileProps, 'showId' | 'fetchOnDemand'> & { show: Album }) {
  const s = useS()
  const state = useStateOf(show)
  const date = dateOf(state.showData)
  const { automationId } = tile
  // The label tries the import date first if asked to, then the type with the performance date.
  // Unlike in LiveShowRow, a show without a date gets no label at all, not the bare word.
  const lines = {
    label: (showDateAdded && addedDaysAgoText(s, state.importDate)) || (date && `${s.show} · ${date}`),
    title: state.title,
    subtitle: state.albumArtist,
    value: venueLocation(state),
  }
  return (
    <CarouselTile
      {...tile}
      imageToCaptionSpacing={12}
      itemDescription={`Show tile (${show.id})`}
      image={
        <>
          <ShowCard imageUri={state.imageUri} size={tile.size} />
          <CoverBadges
            object={show}
            displayRow="bottom"
            includedBadgeTypes={badgesIn.albumRow}
            inset={tile.size * 0.08}
          />
        </>
      }
      caption={
        <Caption
          lines={lines}
          titleColorId={titleColorId}
          automationId={derivedAutomationId(automationId, 'caption') ?? 'live_show_tile'}
        />
      }
      onTap={context => Navigate.showPage(context, show.id)}
      onLongPress={context => LiveShowMenu.show(context, show, { fromArtistId })}
    />
  )
}

/** A track that was played at a live show. */
export function LiveShowTrackTile({ track, size }: { track: Track; size: number }) {
  const core = useCore()
  const s = useS()
  // The album is taken from the track's state, so this tile subscribes to the track and not to the
  // album itself.
  const { title, album } = useStateOf(track)
  const date = dateOf(album.showData)
  // Show data may be missing: then the label is undefined, the venue's name drops out of the
  // subtitle with its separator, and no card is drawn. With an artist and a venue the subtitle
  // reads "artist · venue".
  const lines = {
    label: date && `${s.track} · ${date}`,
    title,
    subtitle: [album.albumArtist, album.showData?.venue?.name].filter(Boolean).join(' · '),
    value: venueLocation(album),
  }
  return (
    <CarouselTile
      size={size}
      image={album.showData && <ShowCard imageUri={album.imageUri} size={size} />}
      caption={<Caption lines={lines} />}
      onTap={() => playTrackOfTile(core, track.id)}
      onLongPress={context => LiveShowTrackMenu.show(context, track)}
    />
  )
}

export interface LiveShowCarouselProps {
  /**
   * The albumId of each entry is used as a key, so a show should occur once in the list.
   */
  shows: readonly AlbumId[]
  fromArtistId?: string | undefined
  automationId?: string
}

/**
 * The tile size of 150 matches itemWidth; change both together. Tiles fetch on demand because the
 * list consists of ids whose albums may not be known yet.
 */
export const LiveShowCarousel = ({ shows, fromArtistId, automationId }: LiveShowCarouselProps) => (
  <Carousel
    height={240}
    itemWidth={150}
    automationId={automationId}
    items={shows.map(({ albumId }) => (
      <LiveShowTile
        key={albumId}
        showId={albumId}
        titleColorId={colorIds.title}
        fetchOnDemand
        size={150}
        fromArtistId={fromArtistId}
        automationId="live_show_tile"
      />
    ))}
  />
)
