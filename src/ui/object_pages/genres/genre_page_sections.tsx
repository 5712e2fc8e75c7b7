/*
 * Lists what a genre's page is made of and turns the parts of the server's answer into views.
 * genreSections gives the builders in page order; each names the part it reads and the record that
 * parses it, and gets the page's facts when it draws. GenrePageState takes the list when it is
 * made, while GenrePage shows the provisional head until the real one comes. Two parts are joined
 * into one section, and one part, 'info', feeds two.
 */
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
  PageFragment,
  type PageFragmentBuilder,
  sectionsOf,
} from '#src/ui/page_states/page_fragments.ts'
import { GenreHeader, GenreTabletHero, GenreTabletSubgenres } from './genre_header.tsx'
import type { GenrePageState } from './genre_page_state.ts'

/** What the sections know of their page. */
export interface GenrePageFacts {
  readonly state: GenrePageState
  /**
   * The record that the page was opened with. It is there before the server answers, so sections
   * take the name from it.
   */
  readonly genre: Genre
  readonly isWideScreen: boolean
  readonly showMenu: () => void
}

/**
 * The payload of the joined section. GenrePageState hands it out by the section's key, so a change
 * here reaches those who ask the state for it.
 */
export interface RecommendedAlbumsAndArtistsData {
  readonly albums: readonly AlbumId[]
  readonly artists: readonly ArtistWithExtras[]
}

/**
 * Serves the provisional and the loaded header alike: with found undefined it draws the same
 * component, which fills in later instead of being exchanged for another.
 */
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

/**
 * Full name of a part, for OnFragments: 'recommended_albums' becomes
 * 'page.genre.recommended_albums'. The section helper is given the same prefix separately, so the
 * two must be changed together.
 */
const part = (name: string) => `page.genre.${name}`
const section = sectionsOf<GenrePageFacts>('page.genre')

/** All that the page of a genre shows, in its order. */
export function genreSections(): PageFragmentBuilder<GenrePageFacts>[] {
  // Read when the list is made, once for a GenrePageState. A page that is already open keeps its
  // stations, or its lack of them, when the setting changes. Without a value there are none.
  const hasRadio = Bits.get('tarnmobile.live_radio.enabled').getBool(false)
  // The order here is the order on the page, not that of arrival: 'info' makes the header at the
  // top and the subgenres at the bottom. A section reads the part of its own name unless the part
  // option gives another.
  return [
    section('header', GenreFull, head, { part: 'info' }),
    section('your_albums', AlbumsWithExtrasData, ({ albums }, { genre }) => (
      <GenreAlbumsInMyLibrary genre={genre} albums={albums} />
    )),
    section('your_artists', ArtistsWithExtrasData, ({ artists }, { genre }) => (
      <GenreArtistsInMyLibrary genre={genre} artists={artists} />
    )),
    section(
      'new_releases',
      AlbumsWithExtrasData,
      ({ albums }, { genre }) => <NewReleases albums={albums} name={genreName(genre)} />,
      { part: 'new_releases_for_fans_of' },
    ),
    new OnFragments(
      [part('recommended_albums'), part('recommended_artists')],
      ([albums, artists]) => {
        // buildWhenEmpty lets this run when a part came without content, so isEmpty is asked
        // before parsing. No albums and one artist 'a' give { albums: [], artists: [a] }, and the
        // section still appears.
        const data: RecommendedAlbumsAndArtistsData = {
          albums: albums!.isEmpty ? [] : AlbumsData.parse(albums!.jsonData).albums,
          artists: artists!.isEmpty ? [] : ArtistsWithExtrasData.parse(artists!.jsonData).artists,
        }
        // The data goes in twice: as the payload that the state gives out, and in the closure that
        // draws it.
        return new PageFragment('recommended_albums_and_artists', data, () => (
          <BadgeScope of="recommendations">
            <RecommendedAlbumsAndArtists {...data} />
          </BadgeScope>
        ))
      },
      { buildWhenEmpty: true },
    ),
    section('top_composers', ArtistsWithExtrasData, ({ artists }) => <TopComposers artists={artists} />),
    section('notable_compositions', CompositionsByFormData, ({ forms }, { state }) => (
      <NotableCompositionsSection
        forms={forms}
        additionalDetailType="dateAndComposer"
        showImage={!state.isClassical}
      />
    )),
    ...(hasRadio
      ? [
          section('popular_stations', StationsData, ({ stations }) => (
            <Stations stations={stations} kind="popularStations" />
          )),
          section('local_stations', StationsData, ({ stations }) => (
            <Stations stations={stations} kind="localStations" />
          )),
        ]
      : []),
    section(
      'subgenres',
      GenreFull,
      ({ subGenres }, { isWideScreen }) =>
        isWideScreen ? <GenreTabletSubgenres genres={subGenres} /> : <GenresGrid genres={subGenres} />,
      { part: 'info' },
    ),
  ]
}

/**
 * A component of its own, so that useS has one to belong to; the section's builder is a plain
 * function. The same goes for TopComposers and Stations.
 */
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

const Stations = ({ stations, kind }: StationsData & { kind: 'popularStations' | 'localStations' }) => {
  // kind is itself the key of the localized title, so a new kind needs a text of that name. The
  // hook runs before the length is looked at.
  const title = useS()[kind]
  // An empty list gives false, which draws nothing, so no title stands over an empty row.
  return stations.length > 0 && <StationSection stations={stations} title={title} />
}
