import { useCallback } from 'react'
import { useS } from '#src/l10n/localizations.tsx'
import type { Genre } from '#src/records/genre_records.ts'
import { ClassicalBackgroundAccentContentGenerator } from '#src/ui/backgrounds/background_accent.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { GenreMenu } from '#src/ui/menus/object_menus.ts'
import {
  ListedSections,
  missingObjectError,
  type SectionViews,
  useSectionBuilder,
} from '#src/ui/object_pages/object_page.tsx'
import { BadgeScope } from '#src/ui/objects/album_badge_set.tsx'
import { NewReleasesOneBox, RecommendedAlbumsAndArtists } from '#src/ui/objects/albums/new_releases.tsx'
import { ArtistCarousel } from '#src/ui/objects/artists/artist_tiles.tsx'
import { NotableCompositionsSection } from '#src/ui/objects/compositions/composition_sections.tsx'
import { genreName } from '#src/ui/objects/discoveries/genre_tile.tsx'
import {
  GenreAlbumsInMyLibrary,
  GenreArtistsInMyLibrary,
  GenresGrid,
} from '#src/ui/objects/discoveries/genre_views.tsx'
import { StationSection } from '#src/ui/objects/discoveries/station_views.tsx'
import { PageFragment } from '#src/ui/page_states/page_fragments.ts'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import { DetailPageHeaderSliver } from '#src/ui/pages/headers/page_headers.tsx'
import { StandardScrollViewPageBody } from '#src/ui/pages/page_body.tsx'
import { missingServerError } from '#src/ui/pages/page_messages.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { GenreHeader, GenreTabletHero, GenreTabletSubgenres } from './genre_header.tsx'
import { GenrePageState, type GenreSections } from './genre_page_state.ts'

/** A genre: what the library has of it, and where to go on from there. */
export const GenrePage = ({ genre }: { genre: Genre }) => (
  <BasePage
    pageLabel="Genre"
    createPageState={core => new GenrePageState(core, genre.name)}
    createAccent={() => new ClassicalBackgroundAccentContentGenerator()}
    isClassical={state => state.isClassical || undefined}
  >
    {state => <GenrePageBody state={state} genre={genre} />}
  </BasePage>
)

/** The name is known before the page is. */
const provisional = [new PageFragment('header')]

function GenrePageBody({ state, genre }: { state: GenrePageState; genre: Genre }) {
  const context = useViewContext()
  const { isWideScreen } = useAppUiConfiguration()
  useListenable(state)
  const { isMissing } = state
  const showMenu = useCallback(() => {
    if (state.genre) GenreMenu.show(context, state.genre)
  }, [context, state])
  const buildFromFragment = useSectionBuilder(viewsOf, { state, genre, isWideScreen, showMenu })
  return (
    <StandardScrollViewPageBody
      header={
        <DetailPageHeaderSliver
          title={genreName(genre)}
          titleFadeExtent={250}
          automationIdPrefix="genre"
          onContextMenuPressed={isWideScreen || isMissing ? undefined : showMenu}
        />
      }
      loadingError={() => missingObjectError('genre', state) || missingServerError(state)}
    >
      <ListedSections
        state={state}
        list="sections"
        buildFromFragment={buildFromFragment}
        provisional={isMissing ? undefined : provisional}
      />
    </StandardScrollViewPageBody>
  )
}

interface ViewsProps {
  state: GenrePageState
  genre: Genre
  isWideScreen: boolean
  showMenu: () => void
}

const viewsOf = ({ state, genre, isWideScreen, showMenu }: ViewsProps): SectionViews<GenreSections> => ({
  header: found =>
    isWideScreen ? (
      <GenreTabletHero genre={found} name={genreName(genre)} onMore={showMenu} />
    ) : (
      <GenreHeader genre={found} />
    ),
  your_albums: data => data && <GenreAlbumsInMyLibrary genre={genre} albums={data.albums} />,
  your_artists: data => data && <GenreArtistsInMyLibrary genre={genre} artists={data.artists} />,
  new_releases: data =>
    data && (
      <BadgeScope of="recommendations">
        <NewReleases albums={data.albums} name={genreName(genre)} />
      </BadgeScope>
    ),
  recommended_albums_and_artists: data =>
    data && (
      <BadgeScope of="recommendations">
        <RecommendedAlbumsAndArtists {...data} />
      </BadgeScope>
    ),
  top_composers: data => data && <TopComposers {...data} />,
  notable_compositions: data =>
    data && (
      <NotableCompositionsSection
        forms={data.forms}
        additionalDetailType="dateAndComposer"
        showImage={!state.isClassical}
      />
    ),
  popular_stations: data => data && <Stations stations={data.stations} kind="popularStations" />,
  local_stations: data => data && <Stations stations={data.stations} kind="localStations" />,
  subgenres: found =>
    found &&
    (isWideScreen ? (
      <GenreTabletSubgenres genres={found.subGenres} />
    ) : (
      <GenresGrid genres={found.subGenres} />
    )),
})

const NewReleases = ({ albums, name }: GenreSections['new_releases'] & { name: string }) => (
  <NewReleasesOneBox
    albums={albums}
    superTitle={useS().newReleasesForFansOfName(name)}
    sectionId="GenreNewReleasesOneBox"
  />
)

const TopComposers = ({ artists }: GenreSections['top_composers']) => (
  <ArtistCarousel artists={artists} title={useS().topComposers} />
)

const Stations = ({
  stations,
  kind,
}: GenreSections['popular_stations'] & { kind: 'popularStations' | 'localStations' }) => (
  <StationSection stations={stations} title={useS()[kind]} />
)
