/*
 * Says how each part of a search answer is read and drawn, and draws those that have come.
 * `SearchResultsState` gives the builders of `resultSections` to a new loader for each search, and
 * the fragments that come of them end up in its `fragments`. `SearchResultsSection` listens to
 * that state, works out the `ResultsFacts` from all the fragments together and passes them to the
 * sections. That is why the library filter and the place of the tracks can change without another
 * request.
 */
import type { ReactNode } from 'react'
import type * as z from 'zod'
import { HighlightedSubstringRefStringContainer } from '#src/design_system/controls/texts/highlighted_substring_text.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import {
  AlbumsSearchResults,
  ArtistsSearchResults,
  CompositionsSearchResults,
  LiveShowSongs,
  LiveShowVenues,
  TopResult,
  TracksSearchResults,
} from '#src/server_answers/search_records.ts'
import { GenresData, PlaylistsData } from '#src/server_answers/sections/object_lists.ts'
import { StationsData } from '#src/server_answers/sections/radio_sections.ts'
import { RoundLoadingIndicator } from '#src/ui/controls/loading_indicators.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { PageMargin } from '#src/ui/layout/page_margin.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { TabletSearchTileRowSection } from '#src/ui/object_pages/tablet_search_tile_rows.tsx'
import { AlbumSearchResults } from '#src/ui/objects/albums/album_carousels.tsx'
import { AlbumTile } from '#src/ui/objects/albums/album_tile.tsx'
import { ArtistSearchResults, ArtistTile } from '#src/ui/objects/artists/artist_tiles.tsx'
import {
  ComposerSearchResults,
  CompositionSearchResults,
} from '#src/ui/objects/compositions/composition_sections.tsx'
import { GenreSearchResults } from '#src/ui/objects/discoveries/genre_views.tsx'
import { StationSearchResults } from '#src/ui/objects/discoveries/station_views.tsx'
import { PlaylistSearchResults } from '#src/ui/objects/playlists/playlist_tile.tsx'
import { LiveShowSearchResults } from '#src/ui/objects/shows/live_show_sections.tsx'
import { TrackSearchResults } from '#src/ui/objects/tracks/track_result_sections.tsx'
import {
  OnFragments,
  PageFragment,
  type PageFragmentBuilder,
  sectionsOf,
} from '#src/ui/page_states/page_fragments.ts'
import { ResultsErrorIndicator } from '#src/ui/pages/page_messages.tsx'
import { PageSections, useSectionBuilder } from '#src/ui/pages/page_sections.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import type { SearchResultsState } from './search_page_state.ts'
import { TabletTopResultAndTracks, TabletTrackSearchResults, TopSearchResult } from './top_results.tsx'

/** What the sections know of their page. */
export interface ResultsFacts {
  /** Leaves out what isn't in the library. */
  readonly inLibraryOnly: boolean
  /** On wide screens the tracks stand beside the top result, where there is one. */
  readonly tracksBeside: TracksSearchResults | undefined
}

/**
 * The results are those of one answer, whereas the facts can differ from one drawing to the next,
 * so a view has to take the filter from its facts. It may also return nothing, as the wide view of
 * the tracks does when they stand elsewhere.
 */
type ResultsView<Results> = (results: Results, facts: ResultsFacts) => ReactNode

/**
 * Fragments are looked up by their short key further down, 'top_result' and 'tracks' among them,
 * so a key that is renamed in the list has to be renamed there too.
 */
const section = sectionsOf<ResultsFacts>('page.search')

/** `wideView` is that for wide screens, where there is another one. */
const found = <Results,>(
  key: string,
  record: z.ZodType<Results>,
  view: ResultsView<Results>,
  wideView?: ResultsView<Results>,
) =>
  section(key, record, (results, facts) => (
    <OnScreen view={() => view(results, facts)} wideView={wideView && (() => wideView(results, facts))} />
  ))

/** All that a search can find, in the order of the page. */
export const resultSections = ({
  hasShows,
  hasRadio,
}: {
  /**
   * Without it the builder for live shows isn't in the list at all. `SearchResultsState` settles
   * both of these values in its constructor, so a change of the flag reaches a page that is made
   * later, not the next search on this one.
   */
  hasShows: boolean
  /**
   * It is false unless the setting says otherwise, and the stations are left out then.
   */
  hasRadio: boolean
}): PageFragmentBuilder<ResultsFacts>[] => [
  found(
    'top_result',
    TopResult,
    (result, { inLibraryOnly }) => <TopSearchResult result={result} inLibraryOnly={inLibraryOnly} />,
    (result, { inLibraryOnly, tracksBeside }) => (
      <TabletTopResultAndTracks result={result} tracks={tracksBeside} inLibraryOnly={inLibraryOnly} />
    ),
  ),
  found(
    'artists',
    ArtistsSearchResults,
    (results, { inLibraryOnly }) => <ArtistSearchResults results={results} isLibrary={inLibraryOnly} />,
    (results, { inLibraryOnly }) => (
      <TabletArtists kind="artists" results={results} inLibraryOnly={inLibraryOnly} />
    ),
  ),
  found(
    'albums',
    AlbumsSearchResults,
    (results, { inLibraryOnly }) => <AlbumSearchResults results={results} isLibrary={inLibraryOnly} />,
    ({ albums, libraryAlbums }, { inLibraryOnly }) => (
      <TabletAlbums albumIds={(inLibraryOnly ? libraryAlbums : albums).map(({ albumId }) => albumId)} />
    ),
  ),
  found(
    'tracks',
    TracksSearchResults,
    (results, { inLibraryOnly }) => <TrackSearchResults results={results} libraryOnly={inLibraryOnly} />,
    (results, { inLibraryOnly, tracksBeside }) =>
      !tracksBeside && <TabletTrackSearchResults results={results} inLibraryOnly={inLibraryOnly} />,
  ),
  found('playlists', PlaylistsData, data => <PlaylistSearchResults {...data} />),
  found(
    'composers',
    ArtistsSearchResults,
    (results, { inLibraryOnly }) => <ComposerSearchResults results={results} libraryOnly={inLibraryOnly} />,
    (results, { inLibraryOnly }) => (
      <TabletArtists kind="composers" results={results} inLibraryOnly={inLibraryOnly} />
    ),
  ),
  found('compositions', CompositionsSearchResults, (results, { inLibraryOnly }) => (
    <CompositionSearchResults results={results} libraryOnly={inLibraryOnly} />
  )),
  ...(hasShows ? [liveShows()] : []),
  found('genres', GenresData, data => <GenreSearchResults {...data} />),
  ...(hasRadio ? [found('stations', StationsData, data => <StationSearchResults {...data} />)] : []),
]

/**
 * Songs and venues come as two parts of the answer but make one section, which `found` can't do,
 * since it takes a single key and record.
 */
const liveShows = () =>
  new OnFragments(['page.search.show_songs', 'page.search.show_venues'], ([songs, venues]) => {
    // A part that didn't come is read as an empty list, so venues can be shown without songs and
    // the other way round. It has to be a list: `hasFound` counts a list only if something is in
    // it, but takes any other defined value for a find.
    const results = {
      ...LiveShowSongs.parse(songs?.jsonData ?? { showSongs: [] }),
      ...LiveShowVenues.parse(venues?.jsonData ?? { showVenues: [] }),
    }
    // As this doesn't go through `found`, it has to bring its own `OnScreen`. It takes no facts,
    // so the library filter changes nothing here, and without a wide view the usual one serves
    // wide screens too.
    return new PageFragment('live_shows', results, () => (
      <OnScreen view={() => <LiveShowSearchResults results={results} />} />
    ))
  })

/**
 * Picks the view for the width of the screen. Both come as functions, so that only the one that is
 * picked gets built, and a change of the width picks anew.
 */
function OnScreen({ view, wideView }: { view: () => ReactNode; wideView?: (() => ReactNode) | undefined }) {
  const { isWideScreen, pageMargin } = useAppUiConfiguration()
  if (!isWideScreen) return view()
  // A wide view brings no distance from the edges of its own, so it gets the whole page margin
  // here.
  if (wideView) return <View style={{ paddingHorizontal: pageMargin }}>{wideView()}</View>
  // A usual view on a wide screen gets only what its own distance of 16 lacks: with a page margin
  // of 40 this adds 24, and the two make 40 again. Adding the whole margin would set these
  // sections further in than those with a wide view.
  return (
    // They keep the usual distance from the edges by themselves.
    <PageMargin margin={undefined}>
      <View style={{ paddingHorizontal: pageMargin - 16 }}>{view()}</View>
    </PageMargin>
  )
}

/**
 * The caller has applied the library filter already, so the row and the list behind it hold the
 * same albums in the same order. That list wants objects instead of ids, so each id is wrapped
 * again: 'a1' becomes { albumId: 'a1' }.
 */
function TabletAlbums({ albumIds }: { albumIds: readonly string[] }) {
  const context = useViewContext()
  const s = useS()
  return (
    <TabletSearchTileRowSection
      title={s.albums}
      itemIds={albumIds}
      tileBuilder={(albumId, size) => (
        <AlbumTile albumId={albumId} size={size} tileFormat="albumNameAndAttribution" />
      )}
      diagnosticName="Album Search results"
      moreAutomationId="section_header_more_albums"
      onViewAll={() =>
        Navigate.viewAllAlbums(context, { albums: albumIds.map(albumId => ({ albumId })), title: s.albums })
      }
    />
  )
}

interface TabletArtistsProps {
  /**
   * More than a label: it is also the name of the title among the localized texts and the end of
   * the automation id. Another kind would need a text of the same name.
   */
  kind: 'artists' | 'composers'
  /**
   * Composers come in the same record as artists, so their ids stand under the artists' names
   * there as well.
   */
  results: ArtistsSearchResults
  inLibraryOnly: boolean
}

function TabletArtists({ kind, results, inLibraryOnly }: TabletArtistsProps) {
  const context = useViewContext()
  const s = useS()
  const title = s[kind]
  // The answer carries both lists, and the filter only chooses between them. The tiles and the
  // full list are both made from this choice, so neither shows an artist that the other lacks.
  const artistIds = results[inLibraryOnly ? 'libraryArtists' : 'artists'].map(({ artistId }) => artistId)
  return (
    <TabletSearchTileRowSection
      title={title}
      itemIds={artistIds}
      tileBuilder={(artistId, size) => (
        <ArtistTile artistId={artistId} size={size} automationId="search_artist_tile" />
      )}
      diagnosticName={kind === 'artists' ? 'Artist Search Results' : 'Composer Search Results'}
      moreAutomationId={`section_header_more_${kind}`}
      onViewAll={() => Navigate.viewAllArtists(context, { artistIds, title })}
    />
  )
}

/** All that a search has found, kind by kind, or why there is nothing. */
export function SearchResultsSection({ state }: { state: SearchResultsState }) {
  const s = useS()
  // The state is one object that changes in place, so its identity never tells React that
  // something is new. This subscription brings the redraw when a fragment comes or the filter is
  // switched.
  useListenable(state)
  const { fragments, inLibraryOnly, isLoading, hasResults, searchString } = state
  const hasTopResult = fragments.some(({ key }) => key === 'top_result')
  // The cast rests on the key alone: the builder for 'tracks' reads its part with
  // `TracksSearchResults`. If that record changes, this has to change with it.
  const tracks = fragments.find(({ key }) => key === 'tracks')?.payload as TracksSearchResults | undefined
  // Tracks that come before the top result are drawn as a section of their own at first. Once the
  // top result is there, `tracksBeside` is set, that section draws nothing on wide screens, and
  // the tracks move up beside the result. Both views go by this one value, so the tracks are
  // neither shown twice nor lost. Narrow screens don't use it.
  const buildFromFragment = useSectionBuilder({
    inLibraryOnly,
    tracksBeside: hasTopResult ? tracks : undefined,
  })
  // What counts is `hasResults` and not the number of fragments, since a section can come with
  // empty lists. With nothing found yet, the indicator shows during loading and the message after
  // it; from the first find on there is neither, even if more is still to come.
  return (
    <HighlightedSubstringRefStringContainer>
      <View style={{ paddingTop: 24 }}>
        <PageSections fragments={fragments} buildFromFragment={buildFromFragment} />
        {!hasResults && !isLoading && <ResultsErrorIndicator pageState={state} />}
        {!hasResults && isLoading && (
          <View style={{ gap: 13 }}>
            <RoundLoadingIndicator />
            {searchString !== undefined && (
              <BodyText
                bodyTextType="bodyText2"
                colorId={colorIds.secondaryText}
                alignment="center"
                automationId="search_loading_message"
              >
                {s.searchingForDots(searchString)}
              </BodyText>
            )}
          </View>
        )}
      </View>
    </HighlightedSubstringRefStringContainer>
  )
}
