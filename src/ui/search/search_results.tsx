import { memo, type ReactNode } from 'react'
import { HighlightedSubstringRefStringContainer } from '#src/design_system/controls/highlighted_substring_text.tsx'
import { BodyText } from '#src/design_system/controls/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { TracksSearchResults } from '#src/server_answers/search_records.ts'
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
import type { PageFragment } from '#src/ui/page_states/page_fragments.ts'
import { ResultsErrorIndicator } from '#src/ui/pages/page_messages.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import type { SearchResultSections, SearchResultsState } from './search_page_state.ts'
import { TabletTopResultAndTracks, TabletTrackSearchResults, TopSearchResult } from './top_results.tsx'

type Views<Details extends unknown[]> = {
  readonly [Key in keyof SearchResultSections]: (
    payload: SearchResultSections[Key],
    inLibraryOnly: boolean,
    ...details: Details
  ) => ReactNode
}

const views: Views<[]> = {
  top_result: (result, inLibraryOnly) => <TopSearchResult result={result} inLibraryOnly={inLibraryOnly} />,
  artists: (results, isLibrary) => <ArtistSearchResults results={results} isLibrary={isLibrary} />,
  albums: (results, isLibrary) => <AlbumSearchResults results={results} isLibrary={isLibrary} />,
  tracks: (results, libraryOnly) => <TrackSearchResults results={results} libraryOnly={libraryOnly} />,
  playlists: data => <PlaylistSearchResults {...data} />,
  tags: () => null,
  composers: (results, libraryOnly) => <ComposerSearchResults results={results} libraryOnly={libraryOnly} />,
  compositions: (results, libraryOnly) => (
    <CompositionSearchResults results={results} libraryOnly={libraryOnly} />
  ),
  live_shows: results => <LiveShowSearchResults results={results} />,
  genres: data => <GenreSearchResults {...data} />,
  stations: data => <StationSearchResults {...data} />,
}

/** On wide screens the tracks stand beside the top result, where there is one. */
const wideViews: Partial<Views<[tracksBeside: TracksSearchResults | undefined]>> = {
  top_result: (result, inLibraryOnly, tracks) => (
    <TabletTopResultAndTracks result={result} tracks={tracks} inLibraryOnly={inLibraryOnly} />
  ),
  tracks: (results, inLibraryOnly, tracksBeside) =>
    !tracksBeside && <TabletTrackSearchResults results={results} inLibraryOnly={inLibraryOnly} />,
  albums: ({ albums, libraryAlbums }, inLibraryOnly) => (
    <TabletAlbums albumIds={(inLibraryOnly ? libraryAlbums : albums).map(({ albumId }) => albumId)} />
  ),
  artists: ({ artists, libraryArtists }, inLibraryOnly) => (
    <TabletArtists kind="artists" artistIds={(inLibraryOnly ? libraryArtists : artists).map(idOfArtist)} />
  ),
  composers: ({ artists, libraryArtists }, inLibraryOnly) => (
    <TabletArtists kind="composers" artistIds={(inLibraryOnly ? libraryArtists : artists).map(idOfArtist)} />
  ),
}

const idOfArtist = ({ artistId }: { artistId: string }) => artistId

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

function TabletArtists({ kind, artistIds }: { kind: 'artists' | 'composers'; artistIds: readonly string[] }) {
  const context = useViewContext()
  const s = useS()
  const title = s[kind]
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

interface ResultSectionProps {
  fragment: PageFragment
  inLibraryOnly: boolean
  tracksBeside: TracksSearchResults | undefined
}

/** Is built again only when its own data are new. */
const ResultSection = memo(({ fragment, inLibraryOnly, tracksBeside }: ResultSectionProps) => {
  const { isWideScreen, pageMargin } = useAppUiConfiguration()
  const key = fragment.key as keyof SearchResultSections
  const payload = fragment.payload as never
  if (!isWideScreen) return views[key](payload, inLibraryOnly)
  const wideView = wideViews[key]
  return wideView ? (
    <View style={{ paddingHorizontal: pageMargin }}>{wideView(payload, inLibraryOnly, tracksBeside)}</View>
  ) : (
    // They keep the usual distance from the edges by themselves.
    <PageMargin margin={undefined}>
      <View style={{ paddingHorizontal: pageMargin - 16 }}>{views[key](payload, inLibraryOnly)}</View>
    </PageMargin>
  )
})

/** All that a search has found, kind by kind, or why there is nothing. */
export function SearchResultsSection({ state }: { state: SearchResultsState }) {
  const s = useS()
  useListenable(state)
  const { fragments, inLibraryOnly, isLoading, hasResults, searchString } = state
  const hasTopResult = fragments.some(({ key }) => key === 'top_result')
  const tracks = fragments.find(({ key }) => key === 'tracks')?.payload as TracksSearchResults | undefined
  return (
    <HighlightedSubstringRefStringContainer>
      <View style={{ paddingTop: 24 }}>
        {fragments.map(fragment => (
          <ResultSection
            key={fragment.key}
            fragment={fragment}
            inLibraryOnly={inLibraryOnly}
            tracksBeside={hasTopResult ? tracks : undefined}
          />
        ))}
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
