/*
 * Shows complete lists of live shows, and of the places and songs found by a search for them.
 * ViewAllShowsPage looks up in showLists how a kind of list is titled and headed, loads the ids,
 * reads an album for each and leaves the drawing to LoadedListPage. ViewAllShowsSearchResultsPage
 * loads nothing, as its data holds the results; it filters them by the typed text into one tab for
 * places and one for songs, whose rows open what was tapped.
 */
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { BodyText, SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { BodyTextPlaceholder } from '#src/design_system/controls/texts/text_placeholders.tsx'
import { InitialPlaceholderReveal } from '#src/design_system/controls/tiles/placeholders.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import { venueLocation } from '#src/library/display/album_texts.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { LiveShowSong, LiveShowVenue } from '#src/server_answers/search_records.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { HighlightedBrowserBodyText } from '#src/ui/lists/highlighted_texts.tsx'
import type {
  ViewAllShowsData,
  ViewAllShowsSearchResultsData,
  ViewAllShowsType,
} from '#src/ui/navigation/page_data.ts'
import { BaseViewAllPage, ViewAllRow } from '#src/ui/object_pages/view_all_page.tsx'
import { searched } from '#src/ui/object_pages/view_all_search.ts'
import { GenericDetailItemRow } from '#src/ui/objects/generic_detail_item_row.tsx'
import { objectKinds } from '#src/ui/objects/object_kinds.tsx'
import { showSong, showVenue } from '#src/ui/objects/shows/live_show_sections.tsx'
import { LiveShowRow } from '#src/ui/objects/shows/live_shows.tsx'
import { Image, View } from '#toolkit/views/basic.ts'
import { LoadedListPage } from './loaded_list_page.tsx'

/**
 * All of it is optional. Without a title the page gets an empty one, without an emptyMessage the
 * general words for no shows, and without a subject there is nothing above the rows.
 */
interface ShowList {
  readonly title?: (s: S, data: ViewAllShowsData) => string
  readonly emptyMessage?: (s: S) => string
  /** Above the title. */
  readonly overline?: string
  /** What all of its shows have in common, above them. */
  readonly subject?: (data: ViewAllShowsData) => string | undefined
}

/** For lists that the service itself has put together. */
const service = 'nugs'

/**
 * The type asks for an entry for each kind, so a new kind does not compile until it is described
 * here.
 */
const showLists: Readonly<Record<ViewAllShowsType, ShowList>> = {
  fansAlsoListenedTo: { title: s => s.fansAlsoListenedTo },
  recentlyAdded: { title: s => s.recentlyAdded, overline: service },
  mostPopularReleases: { title: s => s.mostPopularReleases, overline: service },
  recommendedShows: { title: s => s.recommendedShows, overline: service },
  myShows: { title: s => s.myShows, overline: service },
  artistShowsByYear: {
    // An artist's name with the year 1995 becomes "Name (1995)". Without a year it is the name
    // alone, and without a name the title is empty even if there is a year.
    title: (_, { artistName = '', year }) =>
      artistName && year !== undefined ? `${artistName} (${year})` : artistName,
  },
  venueShows: {
    emptyMessage: s => s.noReleasesFoundForThisLocation,
    // No title here: the name of the place stands in the head above the rows instead, together
    // with the count. Songs do the same.
    subject: ({ venue }) => venue?.name,
  },
  songShows: {
    emptyMessage: s => s.noReleasesFoundForThisSong,
    subject: ({ song }) => song?.title,
  },
}

/** Also by where they were. */
const searchedTexts = (show: Album) => [
  ...objectKinds.album.searchedTexts(show),
  show.state.showData?.venue?.name ?? '',
  venueLocation(show.state) ?? '',
]

/** All live shows of a kind, of an artist's year, at a place or with a song. */
export function ViewAllShowsPage({ data }: { data: ViewAllShowsData }) {
  const s = useS()
  const { objects } = useCore()
  const { title, emptyMessage, overline, subject } = showLists[data.type]
  // Undefined for kinds without a subject, and also when the data has no venue or song; the head
  // is then left out.
  const name = subject?.(data)
  const load = async () => {
    // The loader gives only ids; the rows and the search need the albums.
    const shows = await data.loader()
    // All reads start at once instead of waiting for each other. Their order does not depend on
    // which ends first, as Promise.all keeps that of the ids.
    const read = shows.map(async ({ albumId }) =>
      objects.readObject('album', albumId, { fetchOnDemand: true }),
    )
    // Shows that read as undefined are dropped, so three ids with one of them unknown give two
    // rows. A read that throws rejects the whole load, and no part of the list is returned.
    return (await Promise.all(read)).filter(show => show !== undefined)
  }
  return (
    <LoadedListPage
      pageLabel="View All - Shows"
      tabId="view_all_shows_tab"
      title={title?.(s, data) ?? ''}
      overline={overline}
      keepsOverlineCase
      load={load}
      textsOf={searchedTexts}
      row={show => <LiveShowRow show={show} automationId="live_show_row" />}
      emptyMessage={emptyMessage?.(s) ?? s.noShowsAvailable}
      head={count => name && <Subject name={name} count={count} />}
    />
  )
}

/** A place or a song, and how many shows there are of it. */
function Subject({ name, count }: { name: string; count: number | undefined }) {
  // An undefined count means that it is not known yet and shows a placeholder of the text. Zero is
  // a count like others and gets its own words, so the check has to be for undefined and not for a
  // falsy value.
  const s = useS()
  // Spread first in the style below, so that the paddingBottom after it wins over one from the
  // page.
  const padding = usePagePadding()
  return (
    <View style={{ ...padding, paddingBottom: 16, gap: 8 }}>
      <TarnImage image="nugsLogoColor" />
      <SerifHeadingText headingType="heading3" automationId="view_all_shows_subject">
        {name}
      </SerifHeadingText>
      {count === undefined ? (
        <InitialPlaceholderReveal>
          <BodyTextPlaceholder bodyTextType="bodyText3" length={80} colorId={colorIds.initialsFill} />
        </InitialPlaceholderReveal>
      ) : (
        <BodyText bodyTextType="bodyText3" colorId={colorIds.caption} automationId="view_all_shows_count">
          {inCapitals(s.xShows(count))}
        </BodyText>
      )}
      <SerifHeadingText
        headingType="heading4"
        alignment="center"
        style={{ alignSelf: 'stretch', marginTop: 8 }}
      >
        {s.liveShows}
      </SerifHeadingText>
    </View>
  )
}

/** All places and songs that a search for live shows has found. */
export function ViewAllShowsSearchResultsPage({ data }: { data: ViewAllShowsSearchResultsData }) {
  const s = useS()
  // Both lists are already complete here; the search below works on them without asking the
  // service again.
  const { showVenues, showSongs } = data.results
  return (
    <BaseViewAllPage
      pageLabel="View All - Shows Search Results"
      title={s.shows}
      initialTabIndex={data.initialTab === 'songs' ? 1 : 0}
      topMargin={16}
      viewAllTabs={searchText => {
        // Worked out again for each search text, and only by the name; the rows below take from
        // this list and not from showVenues.
        const venues = searched(showVenues, searchText, ({ name }) => [name])
        const songs = searched(showSongs, searchText, ({ title }) => [title])
        // Whether a tab exists depends on the unfiltered results, while its itemCount comes from
        // the filtered ones. With three places and a text that matches none, the tab for places
        // stays, with 0 items, instead of vanishing while somebody types.
        return [
          showVenues.length > 0 && {
            id: 'shows_search_results_tab_locations',
            title: s.locations,
            itemCount: venues.length,
            // The index runs below itemCount, the length of the same filtered list, so there is a
            // venue for it. Both must keep using that list.
            itemBuilder: (index: number) => <VenueRow venue={venues[index]!} />,
          },
          showSongs.length > 0 && {
            id: 'shows_search_results_tab_songs',
            title: s.songs,
            itemCount: songs.length,
            // Songs follow the same rule: index and itemCount belong to the filtered list.
            itemBuilder: (index: number) => <SongRow song={songs[index]!} />,
          },
        ].filter(tab => tab !== false)
      }}
    />
  )
}

/**
 * Places have no picture of their own here: each row shows the same bundled image, and the type
 * text says that it is a location.
 */
function VenueRow({ venue }: { venue: LiveShowVenue }) {
  const s = useS()
  // Taken while rendering, because the tap that needs it happens later, when hooks cannot be
  // called.
  const core = useCore()
  return (
    <ViewAllRow>
      <GenericDetailItemRow
        automationId="live_show_venue_row"
        showType
        typeText={s.location}
        useContextMenu={false}
        image={
          <Image
            source="assets/images/live_shows/bitmap/location_image.png"
            style={{ width: 64, height: 64 }}
          />
        }
        onTap={context => showVenue(context, core, venue)}
      >
        <HighlightedBrowserBodyText
          bodyTextType="bodyText2"
          text={venue.name}
          automationId="live_show_venue_row_title"
        />
        <TarnImage image="nugsLogoSmall" style={{ marginTop: 4 }} />
      </GenericDetailItemRow>
    </ViewAllRow>
  )
}

/**
 * Has neither picture nor type text, unlike the row of a place. Its title may wrap to two lines
 * and is cut off with an ellipsis after that, so long titles cannot stretch the row further.
 */
function SongRow({ song }: { song: LiveShowSong }) {
  const core = useCore()
  return (
    <ViewAllRow>
      <GenericDetailItemRow
        automationId="live_show_song_row"
        useContextMenu={false}
        onTap={context => showSong(context, core, song)}
      >
        <HighlightedBrowserBodyText
          bodyTextType="bodyText2"
          text={song.title}
          wrapText
          maxTextLines={2}
          overflowType="ellipsis"
          automationId="live_show_song_row_title"
          style={{ paddingVertical: 10 }}
        />
      </GenericDetailItemRow>
    </ViewAllRow>
  )
}
