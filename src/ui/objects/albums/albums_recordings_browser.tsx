/*
 * Draws the albums or the recordings of a page from one state object, which holds both lists,
 * their sorting, the filters and the chosen view. The outermost component listens to that object
 * and redraws everything below it, while the bar on top writes the user's choices back into it.
 * Below the bar stands a lazy list of recordings, a flat list of albums or a grid for each group.
 * Rows look up their tracks or albums by id and report a label for the scroll bar that fits the
 * current sort.
 */
import { type ReactNode, useMemo } from 'react'
import { di } from '#common/service_locator.ts'
import { TarnImage, type TarnImageName } from '#src/design_system/controls/images.tsx'
import type { SortIndicatorOrientation } from '#src/design_system/controls/menus/menu_items.tsx'
import { HeadingText, SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import { albumShownReleaseDate } from '#src/library/display/date_string_display_formatter.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { Track } from '#src/library/objects/track.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { AlbumLite } from '#src/records/album_records.ts'
import type { AlbumBrowserItem, AlbumsGroup, TracksGroup } from '#src/server_answers/browser_answers.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import type {
  AlbumsRecordingsBrowserPageState,
  SelectedBrowser,
} from '#src/ui/lists/albums_recordings_browser_state.ts'
import type { SortMenuItemInfo } from '#src/ui/menus/sort_menu_items.tsx'
import { NoContentIndicator } from '#src/ui/pages/page_messages.tsx'
import { ScrollLabelCubitReportWidget } from '#src/ui/scrolling/scroll_bar.tsx'
import { CommonScrollLabels, type ScrollLabel, type ScrollLabelInfo } from '#src/ui/scrolling/scroll_label.ts'
import { useListenable, useStateOf } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { Measured } from '#toolkit/views/measured.tsx'
import { ArtistCollectionManagementBar } from '../artists/artist_collection_management_bar.tsx'
import { CoreObjectWidget, TrackListWidget } from '../core_object_widget.tsx'
import { AlbumBrowserTile, AlbumGridRows } from './album_groups_grid.tsx'
import { AlbumRow } from './album_row.tsx'
import { RecordingTile } from './recording_tile.tsx'

export interface AlbumsRecordingsBrowserProps {
  /**
   * The object stays the same while its contents change, so a change is noticed by listening to it
   * and not by comparing props.
   */
  state: AlbumsRecordingsBrowserPageState
  /** On the page of an artist, who then stands in the titles of groups. */
  artistId?: string
  /** On the page of a composition. */
  compositionId?: string
  showTitle?: boolean
  /**
   * Only the grouped grid heeds this; the flat list and the recordings have no group titles.
   */
  showGroupTitles?: boolean
  /** Albums as one list of rows, instead of a grid for each group. */
  flatAlbumList?: boolean
}

/** All albums, or all recordings, of an artist or a composition. It stands in the page's scroll view. */
export function AlbumsRecordingsBrowser({ showTitle = false, ...browser }: AlbumsRecordingsBrowserProps) {
  const s = useS()
  const { state } = browser
  // The parts below don't listen for themselves. They show new filters, sorts and data because
  // this component renders again.
  useListenable(state)
  return (
    <>
      {showTitle && (
        <SerifHeadingText headingType="heading4" alignment="center" style={{ marginBottom: 32 }}>
          {state.selectedBrowser === 'albums' ? s.albums : s.allRecordings}
        </SerifHeadingText>
      )}
      <BrowserSelector state={state} />
      {!state.albums.loading && <Content {...browser} />}
      {state.hasFailed && <NoContentIndicator message={s.somethingWentWrong} />}
    </>
  )
}

/**
 * Goes by shownBrowser, while the title and the bar go by selectedBrowser. These are separate
 * fields of the state, so one can't simply stand in for the other.
 */
function Content(browser: AlbumsRecordingsBrowserProps) {
  const { state, flatAlbumList = false } = browser
  if (state.shownBrowser === 'recordings') return <Recordings {...browser} />
  return flatAlbumList ? <FlatAlbums state={state} /> : <GroupedAlbums {...browser} />
}

// — How it is sorted and filtered —

interface Sort {
  title: (s: S) => string
  /** What the menu's button reads. */
  scheme: (s: S) => string
}

/**
 * The inner keys are the menu's identifiers and are compared with each list's current sort. The
 * functions that make scroll labels test for some of the same strings, so a key has to be renamed
 * there too.
 */
const sorts: Record<SelectedBrowser, Readonly<Record<string, Sort>>> = {
  albums: {
    'AlbumsDetailsBrowserSort.date': { title: s => s.releaseDate, scheme: s => s.albumsByReleaseDate },
    'AlbumsDetailsBrowserSort.popularity': { title: s => s.popularity, scheme: s => s.albumsByPopularity },
    'AlbumsDetailsBrowserSort.title': { title: s => s.title, scheme: s => s.albumsByTitle },
  },
  recordings: {
    'RecordingsDetailsBrowserSort.date': {
      title: s => s.recordingDate,
      scheme: s => s.recordingsByRecordingDate,
    },
    'RecordingsDetailsBrowserSort.releaseDate': {
      title: s => s.releaseDate,
      scheme: s => s.recordingsByReleaseDate,
    },
    'RecordingsDetailsBrowserSort.popularity': {
      title: s => s.popularity,
      scheme: s => s.recordingsByPopularity,
    },
    'RecordingsDetailsBrowserSort.title': { title: s => s.track, scheme: s => s.recordingsByTrackTitle },
  },
}

/** Recordings turn their arrow the other way. */
const orientationOf = (browser: SelectedBrowser, isAscending: boolean): SortIndicatorOrientation =>
  isAscending === (browser === 'albums') ? 'up' : 'down'

/**
 * These ids reach the same selection handler as the sort identifiers, so no id may equal a key of
 * the sort table.
 */
const views: readonly {
  id: string
  browser: SelectedBrowser
  title: (s: S) => string
  icon: TarnImageName
}[] = [
  { id: 'AlbumsView', browser: 'albums', title: s => s.albums, icon: 'grid' },
  { id: 'RecordingsView', browser: 'recordings', title: s => s.recordings, icon: 'list' },
]

/**
 * The choice between albums and recordings is offered only while the filters leave at least one
 * group of recordings. Sorting always acts on the list of the selected view, and each list keeps
 * its own sort and direction.
 */
function BrowserSelector({ state }: { state: AlbumsRecordingsBrowserPageState }) {
  const s = useS()
  const { selectedBrowser, filters, recordings } = state
  const list = state[selectedBrowser]
  const sortItems = Object.entries(sorts[selectedBrowser]).map(
    ([identifier, { title }]): SortMenuItemInfo => ({
      identifier,
      title: title(s),
      orientation: orientationOf(selectedBrowser, list.browserSpec.ascending),
      // The inversion returns the new direction, which is turned into an arrow. If the list is now
      // ascending, albums answer 'up' and recordings 'down'.
      onInverted: () => orientationOf(selectedBrowser, list.invertSortOrder()),
      isSelected: list.sort === identifier,
    }),
  )
  // Counts as zero until the recordings have arrived, so the filter for complete performances
  // isn't offered before then.
  const hasComplete = (recordings.data?.filterInfo.isCompleteCount ?? 0) > 0
  return (
    <ArtistCollectionManagementBar
      initialSelection="albums"
      menuTitle={sorts[selectedBrowser][list.sort]?.scheme(s) ?? ''}
      sortItems={sortItems}
      viewItems={
        state.filteredTrackGroups.length === 0
          ? []
          : views.map(({ id, browser, title, icon }) => ({
              identifier: id,
              title: title(s),
              icon: <ViewIcon image={icon} isSelected={browser === selectedBrowser} />,
              isSelected: browser === selectedBrowser,
            }))
      }
      filters={filters}
      groups={list.data?.groups ?? []}
      completeWorksFilter={
        selectedBrowser === 'recordings' && hasComplete
          ? {
              title: 'Only complete performances',
              isActive: recordings.requireIsComplete,
              // The requirement is kept by the recordings list in the state, not by the bar.
              onChanged: isRequired => {
                recordings.requireIsComplete = isRequired
              },
            }
          : undefined
      }
      onSelected={identifier => {
        // One handler serves both menus, so a view is looked for first and a sort second.
        // 'RecordingsView' switches the view, whereas 'AlbumsDetailsBrowserSort.date' sorts the
        // list while albums are selected.
        const view = views.find(({ id }) => id === identifier)
        // A sort is passed on only if it belongs to the selected view's table, so an identifier of
        // the other view changes nothing.
        if (view) state.selectBrowser(view.browser)
        else if (identifier in sorts[selectedBrowser]) list.sortBy(identifier)
        // The identifier is handed back even when it matched neither a view nor a sort.
        return identifier
      }}
    />
  )
}

/**
 * A component of its own because it calls a hook for the colour. Called directly while the view
 * items are mapped, the hook would run a varying number of times, as those items come and go with
 * the recordings.
 */
const ViewIcon = ({ image, isSelected }: { image: TarnImageName; isSelected: boolean }) => (
  <TarnImage
    image={image}
    style={{
      width: 16,
      height: 16,
      color: useThemeColor(isSelected ? colorIds.action : colorIds.dimmedIcon),
    }}
  />
)

// — Recordings —

function Recordings({ state, compositionId }: AlbumsRecordingsBrowserProps) {
  // Each group makes one row, and its items are the tracks shown together in that row.
  const groups = state.filteredTrackGroups
  return (
    <LazyList
      count={groups.length}
      estimatedRowExtent={180}
      render={index => (
        <Recording
          key={keyOf(groups[index]!)}
          group={groups[index]!}
          compositionId={compositionId}
          sort={state.recordings.sort}
        />
      )}
    />
  )
}

/**
 * Made of the track ids in their order, as 'a' and 'b' give 'ab'. A group so keeps its row when a
 * new sort moves it, and counts as a new row when a filter changes its tracks.
 */
const keyOf = ({ items }: TracksGroup) => items.map(({ trackId }) => trackId).join('')

interface RecordingProps {
  group: TracksGroup
  compositionId: string | undefined
  /**
   * Decides only what the scroll label says; the groups arrive already in order.
   */
  sort: string
}

/** Its tracks are asked for when it comes into view. */
const Recording = ({ group, compositionId, sort }: RecordingProps) => (
  <TrackListWidget
    trackIds={group.items.map(({ trackId }) => trackId)}
    loadingBuilder={() => <RecordingTile tracks={[]} />}
    builder={tracks => (
      <ScrollLabelCubitReportWidget label={recordingLabel(tracks, sort)}>
        <RecordingTile tracks={tracks} compositionId={compositionId} />
      </ScrollLabelCubitReportWidget>
    )}
  />
)

/** Of the date that the server has sorted them by. */
function releaseYearLabel({
  originalReleaseDate,
  releaseDate,
}: Partial<Pick<AlbumLite, 'originalReleaseDate' | 'releaseDate'>>): ScrollLabelInfo {
  // Read at each call, so a label made after the setting changes follows the new choice between
  // the two dates.
  const { orderAlbumsByDate } = di.get(PreferencesManager).browseSettings
  return CommonScrollLabels.yearString(
    albumShownReleaseDate(originalReleaseDate, releaseDate, orderAlbumsByDate),
  )
}

/**
 * Labels a recording by one of its tracks, the one with the lowest ordering key, whichever place
 * it has in the array. Sorts without a case here, popularity among them, give no label.
 */
function recordingLabel(tracks: readonly Track[], sort: string): ScrollLabelInfo | undefined {
  // Must come before the reduction, which has no initial value and would throw on an empty array.
  if (tracks.length === 0) return undefined
  // Keys 3, 1, 2 pick the track with 1. Of equal keys the earlier track stays, as only a strictly
  // lower one replaces it.
  const { state } = tracks.reduce((a, b) => (b.looseOrderingKey < a.looseOrderingKey ? b : a))
  switch (sort) {
    case 'RecordingsDetailsBrowserSort.title':
      return CommonScrollLabels.title(state.title)
    case 'RecordingsDetailsBrowserSort.releaseDate':
      return releaseYearLabel(state.album)
    case 'RecordingsDetailsBrowserSort.date':
      // Uses the start of the recording as noted on the album, not one of the release dates.
      return CommonScrollLabels.yearString(state.album.recordingStartDate)
    default:
      return undefined
  }
}

// — Albums —

function albumLabel(album: Album | undefined, sort: string): ScrollLabelInfo {
  // An album that wasn't found is treated as one without dates, by way of the empty object.
  if (sort === 'AlbumsDetailsBrowserSort.date') return releaseYearLabel(album?.state ?? {})
  // Under popularity, or for an album that wasn't found, the title is undefined. Unlike for
  // recordings, the label function is still called then.
  const title = sort === 'AlbumsDetailsBrowserSort.title' ? album?.state.title : undefined
  return CommonScrollLabels.title(title)
}

/** Says beside the scroll bar where in the list the album is. */
function AlbumPosition({ albumId, sort, children }: { albumId: string; sort: string; children: ReactNode }) {
  const { objects } = useCore()
  // Kept between renders so that a redraw of the list neither reads the album again nor hands over
  // a new promise. Another album or another sort makes a new label.
  const label = useMemo((): ScrollLabel => {
    const album = objects.cached('album', albumId)
    // A cached album gives its label at once, without the detour through a promise.
    if (album) return albumLabel(album, sort)
    // The wrapping lets the answer be treated alike whether it is a value or a promise. The label
    // itself is then a promise, which the reporting widget accepts.
    return Promise.resolve(objects.readObject('album', albumId)).then(found => albumLabel(found, sort))
  }, [objects, albumId, sort])
  return <ScrollLabelCubitReportWidget label={label}>{children}</ScrollLabelCubitReportWidget>
}

function FlatAlbums({ state }: { state: AlbumsRecordingsBrowserPageState }) {
  // The borders between groups vanish, but their order stays: all items of the first group come
  // before those of the second.
  const albums = state.filteredAlbumGroups.flatMap(({ items }) => items)
  return (
    <LazyList
      count={albums.length}
      estimatedRowExtent={112}
      render={index => {
        // The index stays below the count given to the list, so there is an entry. Its sources
        // come from the browser's data and are passed on beside the album object.
        const { albumId, sources, librarySources } = albums[index]!
        return (
          <AlbumPosition key={albumId} albumId={albumId} sort={state.albums.sort}>
            <View style={{ paddingStart: 16, paddingBottom: 24 }}>
              <CoreObjectWidget
                type="album"
                objectId={albumId}
                fetchOnDemand
                builder={album => (
                  <AlbumRow
                    album={album}
                    showDate
                    sources={sources}
                    librarySources={librarySources}
                    filteringByLibrary={state.filters.inLibraryOnly}
                  />
                )}
              />
            </View>
          </AlbumPosition>
        )
      }}
    />
  )
}

/**
 * Main albums are shown in full, and any other group starts with a single row and a button for
 * more. The scroll label is attached to a whole row, using one album of it, not to each tile.
 */
function GroupedAlbums({ state, artistId, showGroupTitles }: AlbumsRecordingsBrowserProps) {
  const s = useS()
  const { inLibraryOnly } = state.filters
  const tileOf = ({ albumId, sources, librarySources }: AlbumBrowserItem, size: number) => (
    <AlbumBrowserTile
      key={albumId}
      albumId={albumId}
      size={size}
      sources={sources}
      librarySources={librarySources}
      filteringByLibrary={inLibraryOnly}
    />
  )
  // The rows need the measured width. Empty groups are dropped before the rest are numbered, so
  // mainAlbums with 3 items, otherAlbums with none and bootlegs with 2 give the keys mainAlbums0
  // and bootlegs1.
  return (
    <Measured>
      {({ width }) =>
        state.filteredAlbumGroups
          .filter(({ items }) => items.length > 0)
          .map((group, index) => (
            // One collaborator after another has a group of the same type.
            // biome-ignore lint/suspicious/noArrayIndexKey: their order is the server's
            <View key={`${group.type}${index}`}>
              {showGroupTitles && <AlbumsGroupTitle group={group} artistId={artistId} />}
              <AlbumGridRows
                isGroup
                albums={group.items}
                width={width}
                tileBuilder={tileOf}
                rowWrapper={(row, { albumId }) => (
                  <AlbumPosition key={albumId} albumId={albumId} sort={state.albums.sort}>
                    {row}
                  </AlbumPosition>
                )}
                collapsedRowCount={group.type === 'mainAlbums' ? Number.POSITIVE_INFINITY : 1}
                labelForState={expansion => (expansion === 'collapsed' ? s.showMore : s.showLess)}
              />
            </View>
          ))
      }
    </Measured>
  )
}

/**
 * Keyed by the group's type. Each function gets the same arguments and takes what it needs, so a
 * new type needs only an entry here, unless its title depends on data not yet passed in.
 */
const groupTitles: Readonly<Record<string, (s: S, group: AlbumsGroup, artistName?: string) => string>> = {
  mainAlbums: s => s.mainAlbums,
  otherAlbums: s => s.singlesAndEPs,
  composerAlbums: s => s.composedBy,
  productionAlbums: s => s.production,
  // Without a name from the server, a fixed English word takes its place.
  withCollaboratorAlbums: (s, { collaboratorName }) => s.withCollaborator(collaboratorName ?? 'collaborator'),
  appearanceAlbums: s => s.appearances,
  compilations: s => s.compilations,
  bootlegs: s => s.bootlegs,
  // The localized word for an artist stands in when no name was passed.
  deemphasizedMainAlbums: (s, _, artistName) => s.moreFromArtist(artistName ?? s.artist),
}

interface GroupTitleProps {
  group: AlbumsGroup
  artistId: string | undefined
}

/**
 * Only the title of deemphasizedMainAlbums names the artist, so only that group looks the artist
 * up. Without an artist id it too takes the plain path and gets the general word.
 */
const AlbumsGroupTitle = ({ group, artistId }: GroupTitleProps) =>
  artistId !== undefined && group.type === 'deemphasizedMainAlbums' ? (
    <CoreObjectWidget
      type="artist"
      objectId={artistId}
      builder={artist => <TitleWithArtist group={group} artist={artist} />}
    />
  ) : (
    <GroupTitle group={group} />
  )

/**
 * Follows the name through a hook, so the title changes when the artist's name does. The hook
 * needs a component, as the builder above is a plain callback.
 */
const TitleWithArtist = ({ group, artist }: { group: AlbumsGroup; artist: Artist }) => (
  <GroupTitle group={group} artistName={useStateOf(artist, ({ name }) => name)} />
)

/** A group that this version doesn't know has no title. */
function GroupTitle({ group, artistName }: { group: AlbumsGroup; artistName?: string }) {
  const s = useS()
  // A group without a type is looked up under the empty string, which has no entry, and so ends up
  // without a title as well.
  const title = groupTitles[group.type ?? '']?.(s, group, artistName)
  if (title === undefined) return null
  return (
    <HeadingText headingType="heading4" style={{ paddingHorizontal: 16, paddingBottom: 16 }}>
      {`${title} (${group.items.length})`}
    </HeadingText>
  )
}
