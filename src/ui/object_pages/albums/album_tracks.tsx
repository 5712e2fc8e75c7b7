/*
 * Lists the tracks of an album's page and starts playback or opens menus from them. The album is
 * loaded first and then its tracks, with a blank area of the estimated height standing in
 * meanwhile. The two are turned into one listing of lines, shown flat or, once more than one disc
 * is known, in sections with headers and a disc filter. Rows are built from the full run of lines
 * shown, since playing from a row depends on its position among them. The disc list also reports
 * labels for the scroll bar and clears them when it ends or goes away.
 */
import { type ReactNode, useEffect, useState } from 'react'
import type { ValueListenable } from '#common/change_notifier.ts'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { MultiRunStyledText } from '#src/design_system/controls/texts/multi_run_styled_text.tsx'
import {
  TrackDetails,
  TrackDetailsCollectionView,
} from '#src/design_system/controls/tracks/track_details.tsx'
import { UiLogPointBuilder } from '#src/design_system/log_points/ui_log_point.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { AlbumTrackListing, TrackLine } from '#src/library/album_listing/album_track_listing.ts'
import type { TrackInfo } from '#src/library/album_listing/track_info.ts'
import { DurationDisplayFormatter } from '#src/library/display/duration_display_formatter.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { AlbumDiscs } from '#src/records/album_discs.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { ContextMenuButton } from '#src/ui/menus/context_menu_button.tsx'
import { TrackMenu, TracksMenu } from '#src/ui/menus/object_menus.ts'
import { AlbumDiscHeader } from '#src/ui/objects/albums/album_disc_header.tsx'
import {
  type AlbumInfoAndTracks,
  albumTrackListing,
  type DiscSection,
  discThumbLabel,
  isHeading,
  listedDiscs,
  playableFrom,
  playableOnDisc,
  tracksOf,
} from '#src/ui/objects/albums/album_track_lines.ts'
import { TrackDetailsLine } from '#src/ui/objects/albums/track_details_line.tsx'
import { trackInfoRuns } from '#src/ui/objects/albums/track_info_runs.ts'
import { CoreObjectsWidget, CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { UriImage } from '#src/ui/pictures/uri_image.tsx'
import { useRevivedRows } from '#src/ui/scrolling/revived_list.tsx'
import { ScrollLabelCubitReportWidget } from '#src/ui/scrolling/scroll_bar.tsx'
import { scrollLabelKey } from '#src/ui/scrolling/scroll_label.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { ScrollPlace } from '#toolkit/views/scroll_place.tsx'
import { AlbumDiscFilterButton } from './album_disc_filter_button.tsx'
import { AlbumDiscVersionsDrawer } from './album_disc_versions_drawer.tsx'

export interface AlbumTracksProps {
  albumId: string
  page: AlbumInfoAndTracks
  /** Of an album that is shown disc by disc, once they are known. */
  discs?: ValueListenable<AlbumDiscs | undefined> | undefined
  /** Rows as wide screens have them, with a play button and the track's length. */
  tabletRows?: boolean
}

/** Of a line with nothing below its title. */
const lineHeight = 52
/**
 * Added below the placeholder and below the finished list alike, so both end with the same space.
 */
const roomBelow = 47 + 6

/** The track list on the page of an album. A tap plays on from there. */
export function AlbumTracks({ albumId, page, ...look }: AlbumTracksProps) {
  // The placeholder is sized from these ids before any track is loaded: 10 tracks reserve 52 * 10
  // + 53 = 573.
  const trackIds = page.tracks.map(({ trackId }) => trackId)
  // What stands below the tracks must not be pushed away by them.
  const room = () => <View style={{ height: lineHeight * trackIds.length + roomBelow }} />
  // Both loading stages use the same placeholder, so the height does not jump when the album is
  // there and its tracks are not.
  return (
    <CoreObjectWidget
      type="album"
      objectId={albumId}
      loadingBuilder={room}
      builder={album => (
        <CoreObjectsWidget
          type="track"
          objectIds={trackIds}
          leavesOutMissing
          loadingBuilder={room}
          builder={tracks => <Listing {...look} album={album} page={page} tracks={tracks} />}
        />
      )}
    />
  )
}

/**
 * The id is replaced by the loaded objects, which is why this can be drawn only inside both
 * builders.
 */
interface ListingProps extends Omit<AlbumTracksProps, 'albumId'> {
  album: Album
  tracks: readonly Track[]
}

function Listing({ album, page, tracks, discs, tabletRows = false }: ListingProps) {
  // The discs may become known after the tracks are drawn; listening makes the list switch to its
  // disc form then.
  useListenable(discs)
  const albumDiscs = discs?.value
  // Called in the disc form too, where it goes unused, because hooks must run in the same order on
  // each render. The disc list keeps its own rows under another name.
  const rows = useRevivedRows('tracks')
  // An album with a single disc stays flat even when its discs are known.
  const isByDisc = albumDiscs !== undefined && albumDiscs.discs.length > 1
  const listing = albumTrackListing({ album, page, tracks, isByDisc })
  // With no lines the space below is dropped too, so nothing at all is left of the list.
  if (listing.lines.length === 0) return null
  return (
    <>
      {isByDisc ? (
        <DiscList album={album} listing={listing} albumDiscs={albumDiscs} tabletRows={tabletRows} />
      ) : (
        <TrackDetailsCollectionView
          useSliver
          rows={rows}
          headerWidgets={[<AllTracksInfo key="all tracks" info={listing.allTrackInfo} />]}
          trackItems={lineRows(album, listing.lines, tabletRows)}
        />
      )}
      <View style={{ height: roomBelow }} />
    </>
  )
}

/**
 * Each row receives the whole array and its index instead of just its line, because playableFrom
 * needs both to find what to play.
 */
const lineRows = (album: Album, lines: readonly TrackLine[], isTabletRow: boolean) =>
  lines.map((line, index) => (
    <LineRow key={keyOf(line)} album={album} lines={lines} index={index} isTabletRow={isTabletRow} />
  ))

/**
 * A heading line also carries a track, possibly the same as a line of type 'track'. Putting the
 * line type in front keeps the two keys apart, as React needs among siblings.
 */
const keyOf = ({ lineType, track }: TrackLine) =>
  lineType === 'track' ? track.id : `${lineType} ${track.id}`

/** Who has made and played all of the music. */
function AllTracksInfo({ info }: { info: TrackInfo }) {
  const runs = trackInfoRuns(useS(), info, { isOfAllTracks: true })
  // An empty text would still take up its margins.
  if (runs.length === 0) return null
  return <MultiRunStyledText styleRunSpecs={runs} style={{ marginTop: 24, marginHorizontal: 16 }} />
}

// — Discs —

interface DiscListProps {
  album: Album
  listing: AlbumTrackListing
  albumDiscs: AlbumDiscs
  tabletRows: boolean
}

/**
 * Shows the sections that listedDiscs picks for the wanted disc, each as a header followed by its
 * rows. Header and rows become items of one flat list, each wrapped so that it reports its
 * section's label to the scroll bar.
 */
function DiscList({ album, listing, albumDiscs, tabletRows }: DiscListProps) {
  const s = useS()
  // Undefined until a disc is chosen. It is only a wish: the filter button is given the selection
  // that listedDiscs returns.
  const [wantedDisc, setWantedDisc] = useState<number>()
  const { mediaNumbers, selected, sections, rulerMode } = listedDiscs(listing.lines, albumDiscs, wantedDisc)
  useClearedScrollLabel()
  const revivedRows = useRevivedRows('discs')
  // Built over the lines of all shown sections together, so that indexes run on from one disc to
  // the next and playing from a row is not confined to its own section.
  const rows = lineRows(
    album,
    sections.flatMap(({ lines }) => lines),
    tabletRows,
  )
  // Marks how far the joint rows have been dealt out. With sections of 3 and 2 lines, the first
  // takes slice(0, 3) and the second slice(3, 5). This relies on the sections being walked in the
  // order in which their lines were joined above.
  let count = 0
  const items = sections.flatMap((section, index) => {
    const label = discThumbLabel(s, section, rulerMode)
    // The wrapper is now the item in the list, so it has to carry the key; a row passes on the one
    // it got from lineRows.
    const reported = (key: string, view: ReactNode) => (
      <ScrollLabelCubitReportWidget key={key} label={label}>
        {view}
      </ScrollLabelCubitReportWidget>
    )
    const start = count
    count += section.lines.length
    return [
      reported(`disc ${index}`, <DiscHeader album={album} section={section} isTabletRow={tabletRows} />),
      ...rows.slice(start, count).map(row => reported(row.key!, row)),
    ]
  })
  return (
    <>
      <TrackDetailsCollectionView
        useSliver
        rows={revivedRows}
        headerWidgets={[
          <AllTracksInfo key="all tracks" info={listing.allTrackInfo} />,
          <View key="filter" style={{ paddingTop: 16, paddingStart: 16 }}>
            <AlbumDiscFilterButton
              discNumbers={mediaNumbers}
              albumDiscs={albumDiscs}
              selectedDisc={selected}
              onDiscSelected={setWantedDisc}
            />
          </View>,
        ]}
        trackItems={items}
      />
      {rulerMode !== 'none' && <EndOfDiscs />}
    </>
  )
}

/** The label doesn't outlive the list. */
function useClearedScrollLabel(): void {
  const labels = useInherited(scrollLabelKey)
  // The effect does nothing but return its cleanup, which runs when the list is unmounted or
  // another label holder takes over.
  useEffect(
    () => () => {
      // The holder may have been closed before this cleanup runs, and is then left alone.
      if (labels && !labels.isClosed) labels.clearLabel()
    },
    [labels],
  )
}

/** What comes after the discs, has no label. */
function EndOfDiscs() {
  const labels = useInherited(scrollLabelKey)
  return (
    <ScrollPlace
      style={{ height: 1 }}
      onMove={({ own, scroller }) => {
        // Clears the label once the end of the list has reached the middle of the viewport or gone
        // above it. With a scroller at 0 that is 800 high, that is when the bottom of this strip
        // is at 400 or less.
        if (own.y + own.height <= scroller.y + scroller.height / 2) labels?.clearLabel()
      }}
    />
  )
}

interface DiscHeaderProps {
  album: Album
  section: DiscSection
  isTabletRow: boolean
}

/**
 * Connects the plain header to playback and to the drawer of versions. Either action is passed as
 * undefined when there is nothing behind it.
 */
function DiscHeader({ album, section, isTabletRow }: DiscHeaderProps) {
  const context = useViewContext()
  const core = useCore()
  const { disc } = section
  const isPlayable = playableOnDisc(section).length > 0
  // A section may come without a disc, and then it has neither an image nor versions to open.
  const { openAlbumId } = disc ?? {}
  return (
    <View ref={context.ref}>
      <AlbumDiscHeader
        {...section}
        discNumber={section.mediaNumber}
        image={
          disc?.imageUri && (
            <UriImage core={core} uri={disc.imageUri} aspectRatio="1by1" style={{ width: 88, height: 88 }} />
          )
        }
        onPlay={isPlayable ? () => playFrom(album, playableOnDisc(section)) : undefined}
        onShowVersions={openAlbumId ? () => AlbumDiscVersionsDrawer.show(context, openAlbumId) : undefined}
        playButtonBoxWidth={isTabletRow ? playButtonWidth : undefined}
      />
    </View>
  )
}

// — Rows —

const playButtonWidth = 48

/**
 * Disc headers and rows both start playback here, so the guard and the context hint apply to both.
 */
function playFrom(album: Album, tracks: readonly Track[]): void {
  // Playing nothing would stop what is playing.
  if (tracks.length > 0) album.play('playNow', tracks, { playRequestContextHint: 'leadingExplicitGrouped' })
}

/**
 * A heading with several tracks gets a menu for all of them. A heading with one track, or an
 * ordinary line, gets the menu of its own track, with the credits as the row gives them. Both
 * menus are told which album they were opened from.
 */
function showMenu(context: ViewContext, { id: fromAlbumId }: Album, line: TrackLine): void {
  const parts = isHeading(line) ? tracksOf(line.parts) : []
  if (parts.length > 1) TracksMenu.show(context, parts, { fromAlbumId })
  else TrackMenu.show(context, line.track, { fromAlbumId, overrideCredits: line.row.credits })
}

interface LineRowProps {
  album: Album
  /**
   * All the lines shown, of which this row is the one at index.
   */
  lines: readonly TrackLine[]
  index: number
  isTabletRow: boolean
}

function LineRow({ album, lines, index, isTabletRow }: LineRowProps) {
  // The index comes from mapping over these same lines, so there is an entry.
  const line = lines[index]!
  const { track, lineType, lengthSeconds } = line
  // What to play is worked out at the tap. A row with nothing playable can still be tapped, and
  // playFrom then does nothing.
  const play = () => playFrom(album, playableFrom(lines, index))
  // The row and its play button share one action, and the long press opens the same menu as the
  // button at the end. The play button and the length are given only to tablet rows, the length
  // only where it is known.
  return (
    <UiLogPointBuilder
      itemDescription={`Track Row (${track.state.title}/${track.id})`}
      builder={context => (
        <TrackDetails
          automationId="track_row"
          type={lineType === 'section' ? 'multiTrackRepresentation' : 'singleTrackRepresentation'}
          detailsLine={<TrackDetailsLine line={line} />}
          leadingPadding={16}
          leadingAccessoryWidgets={
            isTabletRow && (
              <PlayFromHereButton isEnabled={playableFrom(lines, index).length > 0} onTap={play} />
            )
          }
          timeDisplayLabel={
            isTabletRow && lengthSeconds !== undefined
              ? DurationDisplayFormatter.ofSeconds(lengthSeconds).numericDurationString()
              : undefined
          }
          trailingWidget={
            <ContextMenuButton automationId="track_row_more" onTap={() => showMenu(context, album, line)} />
          }
          onTap={play}
          onLongPress={() => showMenu(context, album, line)}
        />
      )}
    />
  )
}

/**
 * As wide as the box that the disc header is given for its own play button on tablet rows.
 */
function PlayFromHereButton({ isEnabled, onTap }: { isEnabled: boolean; onTap: () => void }) {
  return (
    <InteractiveIcon
      icon="play"
      size={20}
      automationId="track_row_play"
      accessibilityLabel={useS().playFromHere}
      enabledState={isEnabled ? 'enabled' : 'disabled'}
      onTap={onTap}
      style={{ width: playButtonWidth, height: playButtonWidth }}
    />
  )
}
