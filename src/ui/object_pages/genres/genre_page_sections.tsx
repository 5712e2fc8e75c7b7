import { Bits } from '#src/bits/bits.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { ArtistWithExtras } from '#src/records/artist_records.ts'
import { type Genre, GenreFull } from '#src/records/genre_records.ts'
import type { AlbumId } from '#src/records/object_id.ts'
import { CompositionsByFormData } from '#src/server_answers/sections/composition_sections.ts'
import {
  AlbumsData,
  AlbumsWithExtrasData,
  ArtistsWithExtrasData,
} from '#src/server_answers/sections/object_lists.ts'
import { StationsData } from '#src/server_answers/sections/radio_sections.ts'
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
import {
  OnFragments,
  onRecord,
  PageFragment,
  type PageFragmentBuilder,
} from '#src/ui/page_states/page_fragments.ts'
import { GenreHeader, GenreTabletHero, GenreTabletSubgenres } from './genre_header.tsx'
import type { GenrePageState } from './genre_page_state.ts'

/** What the sections know of their page. */
export interface GenrePageFacts {
  readonly state: GenrePageState
  readonly genre: Genre
  readonly isWideScreen: boolean
  readonly showMenu: () => void
}

export interface RecommendedAlbumsAndArtistsData {
  readonly albums: readonly AlbumId[]
  readonly artists: readonly ArtistWithExtras[]
}

const head = (found: GenreFull | undefined, { genre, isWideScreen, showMenu }: GenrePageFacts) =>
  isWideScreen ? (
    <GenreTabletHero genre={found} name={genreName(genre)} onMore={showMenu} />
  ) : (
    <GenreHeader genre={found} />
  )

/** The name is known before the page is. */
export const provisionalGenreSections = [
  new PageFragment('header', undefined, (page: GenrePageFacts) => head(undefined, page)),
]

const part = (name: string) => `page.genre.${name}`

/** All that the page of a genre shows, in its order. */
export function genreSections(): PageFragmentBuilder<GenrePageFacts>[] {
  const hasRadio = Bits.get('tarnmobile.live_radio.enabled').getBool(false)
  return [
    onRecord(part('info'), 'header', GenreFull, { view: head }),
    onRecord(part('your_albums'), 'your_albums', AlbumsWithExtrasData, {
      view: ({ albums }, { genre }) => <GenreAlbumsInMyLibrary genre={genre} albums={albums} />,
    }),
    onRecord(part('your_artists'), 'your_artists', ArtistsWithExtrasData, {
      view: ({ artists }, { genre }) => <GenreArtistsInMyLibrary genre={genre} artists={artists} />,
    }),
    onRecord(part('new_releases_for_fans_of'), 'new_releases', AlbumsWithExtrasData, {
      view: ({ albums }, { genre }) => <NewReleases albums={albums} name={genreName(genre)} />,
    }),
    new OnFragments(
      [part('recommended_albums'), part('recommended_artists')],
      ([albums, artists]) => {
        const data: RecommendedAlbumsAndArtistsData = {
          albums: albums!.isEmpty ? [] : AlbumsData.parse(albums!.jsonData).albums,
          artists: artists!.isEmpty ? [] : ArtistsWithExtrasData.parse(artists!.jsonData).artists,
        }
        return new PageFragment('recommended_albums_and_artists', data, () => (
          <BadgeScope of="recommendations">
            <RecommendedAlbumsAndArtists {...data} />
          </BadgeScope>
        ))
      },
      { buildWhenEmpty: true },
    ),
    onRecord(part('top_composers'), 'top_composers', ArtistsWithExtrasData, {
      view: ({ artists }) => <TopComposers artists={artists} />,
    }),
    onRecord(part('notable_compositions'), 'notable_compositions', CompositionsByFormData, {
      view: ({ forms }, { state }) => (
        <NotableCompositionsSection
          forms={forms}
          additionalDetailType="dateAndComposer"
          showImage={!state.isClassical}
        />
      ),
    }),
    ...(hasRadio
      ? [
          onRecord(part('popular_stations'), 'popular_stations', StationsData, {
            view: ({ stations }) => <Stations stations={stations} kind="popularStations" />,
          }),
          onRecord(part('local_stations'), 'local_stations', StationsData, {
            view: ({ stations }) => <Stations stations={stations} kind="localStations" />,
          }),
        ]
      : []),
    onRecord(part('info'), 'subgenres', GenreFull, {
      view: ({ subGenres }, { isWideScreen }) =>
        isWideScreen ? <GenreTabletSubgenres genres={subGenres} /> : <GenresGrid genres={subGenres} />,
    }),
  ]
}

const NewReleases = ({ albums, name }: AlbumsWithExtrasData & { name: string }) => (
  <BadgeScope of="recommendations">
    <NewReleasesOneBox
      albums={albums}
      superTitle={useS().newReleasesForFansOfName(name)}
      sectionId="GenreNewReleasesOneBox"
    />
  </BadgeScope>
)

const TopComposers = ({ artists }: ArtistsWithExtrasData) => (
  <ArtistCarousel artists={artists} title={useS().topComposers} />
)

const Stations = ({ stations, kind }: StationsData & { kind: 'popularStations' | 'localStations' }) => (
  <StationSection stations={stations} title={useS()[kind]} />
)
