/*
 * Declares what an artist page shows, as lists of sections keyed by header and pane. Each section
 * names the server parts it needs, parses them and gives back a view; sections that need several
 * parts are grouped with OnFragments, and the browsers are created through the page state. The
 * info part feeds several of them: the head, the library albums, the table of facts and the
 * browsers. Views get the page's facts when they are drawn, and use the state for what arrives
 * later and for switching panes.
 */
import type { ReactNode } from 'react'
import { tabControllerKey } from '#src/design_system/controls/tab_navigation_bar.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { AroundTheWeb, type ArtistWithExtras } from '#src/records/artist_records.ts'
import type { ArtistId, TrackId } from '#src/records/object_id.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { Review } from '#src/records/text_records.ts'
import {
  ArtistInfoData,
  ArtistRelationshipsData,
  ArtistsBornInData,
  CollaboratorsData,
  InTheirPrimeData,
  LibraryAlbumsData,
  LibraryCompositionsData,
  PerformingTheMusicOfData,
  RecommendedAlbumsForArtistData,
} from '#src/server_answers/sections/artist_sections.ts'
import { CompositionsByFormData } from '#src/server_answers/sections/composition_sections.ts'
import {
  AlbumsWithExtrasData,
  ArtistsData,
  ArtistsWithExtrasData,
  TracksData,
} from '#src/server_answers/sections/object_lists.ts'
import { BandMargin, TabletPageMargin } from '#src/ui/layout/page_margin.tsx'
import { AlbumsRecordingsBrowserPageState } from '#src/ui/lists/albums_recordings_browser_state.ts'
import {
  ArtistAlbumBrowserState,
  ArtistCompositionBrowserState,
  ArtistRecordingBrowserState,
  ArtistShowBrowserState,
} from '#src/ui/lists/object_browser_states.ts'
import { ownerTabKey } from '#src/ui/navigation/owner_tab_interface.ts'
import type { ArtistPagePaneType } from '#src/ui/navigation/page_data.ts'
import { InListMargins } from '#src/ui/object_pages/object_page.tsx'
import { onLatestAndPopularShows, onLocalizedTexts } from '#src/ui/object_pages/object_page_state.ts'
import { ObjectTexts } from '#src/ui/object_pages/object_texts.tsx'
import { AlbumsInMyLibrary } from '#src/ui/objects/albums/albums_in_my_library.tsx'
import { AlbumsRecordingsBrowser } from '#src/ui/objects/albums/albums_recordings_browser.tsx'
import { ArtistHeader } from '#src/ui/objects/artists/artist_header.tsx'
import {
  CollaboratorsOneBox,
  PerformingTheMusicOfOneBox,
  TopPerformersOneBox,
} from '#src/ui/objects/artists/artist_one_boxes.tsx'
import { ArtistRelationships } from '#src/ui/objects/artists/artist_relationships.tsx'
import { ArtistCarousel } from '#src/ui/objects/artists/artist_tiles.tsx'
import { SimilarArtists } from '#src/ui/objects/artists/similar_artists.tsx'
import { NotableCompositionsSection } from '#src/ui/objects/compositions/composition_sections.tsx'
import { CompositionsBrowser } from '#src/ui/objects/compositions/compositions_browser.tsx'
import { ArtistShowsBrowser } from '#src/ui/objects/shows/artist_shows_browser.tsx'
import { LatestAndPopularLiveShowsOnebox } from '#src/ui/objects/shows/live_show_sections.tsx'
import { OnFragments, PageFragment, sectionsOf } from '#src/ui/page_states/page_fragments.ts'
import { useListenable, useValue } from '#toolkit/tree/follow.ts'
import { Inherited, useInherited } from '#toolkit/tree/inherited.tsx'
import { ArtistInfo } from './artist_info.tsx'
import type { ArtistPageState } from './artist_page_state.ts'
import {
  ArtistBornInTheSamePlace,
  ArtistInTheirPrime,
  ArtistPopularTracks,
  ArtistRecommendedAlbums,
  ArtistTopConductors,
  CompositionsInMyLibrary,
  KeyMembersOf,
  NewReleasesForFansOfArtist,
  RestMayCome,
  TabletSimilarArtists,
} from './artist_sections.tsx'

/**
 * The smaller set of facts, enough for Head and Biographies, which depend on neither pane nor
 * screen width.
 */
interface ArtistProps {
  readonly state: ArtistPageState
  readonly artistId: string
}

/** What the sections know of their page. */
export interface ArtistPageFacts extends ArtistProps {
  /**
   * Passed to state.panes again when a section switches panes, so that its indexes match the tabs
   * that the page built from the same value.
   */
  readonly initialPane: ArtistPagePaneType | undefined
  /**
   * Chooses between the tablet and the phone form of the similar artists and composers.
   */
  readonly isWideScreen: boolean
}

/**
 * Shared by the provisional header and the one built from the server's info, so both draw the same
 * component and differ only in whether info is there.
 */
const head = (info: ArtistInfoData | undefined, { state, artistId }: ArtistPageFacts) => (
  <Head state={state} artistId={artistId} info={info} />
)

/** The phone may know the artist already: the head has its place from the start. */
export const provisionalArtistSections = [
  new PageFragment('header', undefined, (page: ArtistPageFacts) => head(undefined, page)),
]

/**
 * Two lists of ids from two separate parts; either may be empty while the other has tracks.
 */
export interface PopularTracksData {
  readonly popular: readonly TrackId[]
  readonly inLibrary: readonly TrackId[]
}

/**
 * An empty part counts as no tracks and is not parsed, so the schema never meets a body without a
 * track list.
 */
const tracksOf = ({ isEmpty, jsonData }: ResponseFragment) =>
  isEmpty ? [] : TracksData.parse(jsonData).tracks

export interface ArtistInfoGroupData {
  /**
   * The one member without a fallback: the facts can't be built unless the info parses.
   */
  readonly info: ArtistInfoData
  readonly alsoKnownAs: readonly ArtistId[]
  readonly aroundTheWeb: AroundTheWeb['refs']
}

/** The first ones stay, whatever the server would choose next. */
const once = { acceptsUpdates: false }

/**
 * Gives the full name that OnFragments and the browsers expect: 'info' becomes 'page.artist.info'.
 * Sections made with section pass the short name instead.
 */
const part = (name: string) => `page.artist.${name}`
/**
 * Puts the prefix before the name itself. The name is also that of the part, unless the options
 * give another: 'new_releases' reads 'new_releases_for_fans_of'.
 */
const section = sectionsOf<ArtistPageFacts>('page.artist')

/**
 * For sections that keep the tablet margin and a spacing of 40; the panels in bands go through
 * inset instead.
 */
const spaced = (section: ReactNode) => <TabletPageMargin sectionSpacing={40}>{section}</TabletPageMargin>
const inset = (band: ReactNode) => <BandMargin>{band}</BandMargin>
/**
 * Serves two sections, with isComposer telling them apart. Only the wide form is wrapped in
 * margins here.
 */
const similar = (artists: readonly ArtistWithExtras[], isComposer: boolean, isWideScreen: boolean) =>
  isWideScreen ? (
    spaced(<TabletSimilarArtists artists={artists} isComposer={isComposer} />)
  ) : (
    <SimilarArtists artists={artists} isComposer={isComposer} />
  )
/**
 * Ignores the parsed part, because the texts come from the state. That lets the two kinds of
 * biography part share one view.
 */
const biographies = (_: unknown, { state, artistId }: ArtistPageFacts) => (
  <Biographies state={state} artistId={artistId} />
)

/** All that the page of an artist shows: above the tabs, and in each of them. */
export function artistSections(state: ArtistPageState, offersShows: boolean) {
  // A function and not a value: the info is usually unknown when the sections are declared, so it
  // has to be read when one is drawn. Until then the artist counts as not classical.
  const isClassical = () => state.info?.isClassical ?? false
  // Apart from header, the keys are names of panes; the spread at the end adds discography,
  // compositions and shows. Without shows on offer, the overview lacks its section on them and the
  // list for their pane is empty.
  return {
    header: [section('header', ArtistInfoData, head, { part: 'info' })],
    overview: [
      new OnFragments(
        [part('popular_tracks'), part('popular_tracks_in_library')],
        ([popular, inLibrary]) => {
          // The responses come in the order of the names above, so the two must be changed
          // together. As the group is also built when empty, a listener with nothing in the
          // library still gets the popular tracks, with inLibrary as [].
          const data: PopularTracksData = { popular: tracksOf(popular!), inLibrary: tracksOf(inLibrary!) }
          // The page looks for this very key to show the section without waiting; under another
          // key it would be held back with the rest of the overview.
          return new PageFragment('popular_tracks', data, ({ artistId }: ArtistPageFacts) =>
            spaced(<ArtistPopularTracks artistId={artistId} data={data} />),
          )
        },
        { buildWhenEmpty: true },
      ),
      new OnFragments([part('library_albums'), part('info')], ([albums, info]) => {
        // Unlike its neighbour above, this group doesn't ask to be built when empty, and it parses
        // both bodies without a check for emptiness.
        const data = LibraryAlbumsData.parse(albums!.jsonData)
        // OnFragments hands over raw responses, so the info is parsed here again for the sake of
        // one flag.
        const { isClassicalComposerOnly } = ArtistInfoData.parse(info!.jsonData)
        // Only the albums are the data of the fragment; the flag reaches the view through the
        // closure.
        return new PageFragment('library_albums', data, () =>
          spaced(<AlbumsInMyLibrary data={data} isClassicalComposerOnly={isClassicalComposerOnly} />),
        )
      }),
      section('library_compositions', LibraryCompositionsData, ({ items }) => (
        <CompositionsInMyLibrary compositions={items} isClassical={isClassical()} />
      )),
      section('recommended_albums', RecommendedAlbumsForArtistData, (data, page) =>
        spaced(
          <PaneLinks {...page}>
            <ArtistRecommendedAlbums state={state} data={data} />
          </PaneLinks>,
        ),
      ),
      section('notable_compositions', CompositionsByFormData, ({ forms }) => (
        <NotableCompositionsSection
          forms={forms}
          showImage={!isClassical()}
          additionalDetailType={isClassical() ? 'date' : 'dateAndComposer'}
        />
      )),
      section('similar_composers', ArtistsWithExtrasData, ({ artists }, { isWideScreen }) =>
        similar(artists, true, isWideScreen),
      ),
      section('key_members_of', ArtistsData, ({ artists }, { artistId }) =>
        spaced(<KeyMembersOf artistId={artistId} artists={artists} />),
      ),
      section('similar_artists', ArtistsWithExtrasData, ({ artists }, { isWideScreen }) =>
        similar(artists, false, isWideScreen),
      ),
      ...(offersShows
        ? [
            onLatestAndPopularShows('page.artist', (data, page: ArtistPageFacts) => (
              <PaneLinks {...page}>
                <LatestAndPopularLiveShowsOnebox data={data} pageType="artist" artistId={page.artistId} />
              </PaneLinks>
            )),
          ]
        : []),
      section(
        'new_releases',
        AlbumsWithExtrasData,
        ({ albums }, { artistId }) =>
          spaced(<NewReleasesForFansOfArtist artistId={artistId} albums={albums} />),
        { part: 'new_releases_for_fans_of' },
      ),
      section(
        'top_conductors',
        ArtistsData,
        ({ artists }, { artistId }) => <ArtistTopConductors artistId={artistId} artists={artists} />,
        { part: 'top_conductors_of' },
      ),
      section(
        'performing_the_music_of',
        PerformingTheMusicOfData,
        data => data.tracks.length > 0 && inset(<PerformingTheMusicOfOneBox data={data} />),
        once,
      ),
      section(
        'top_performers',
        ArtistsData,
        ({ artists }, { artistId }) =>
          artists.length > 0 && inset(<TopPerformersOneBox artistId={artistId} performers={artists} />),
      ),
      section('relationships', ArtistRelationshipsData, (data, { artistId }) =>
        inset(<ArtistRelationships artistId={artistId} data={data} isTappable />),
      ),
      section('collaborators', CollaboratorsData, data => inset(<CollaboratorsOneBox data={data} />), once),
      section('artists_born_in', ArtistsBornInData, data => inset(<ArtistBornInTheSamePlace data={data} />)),
      section('in_their_prime', InTheirPrimeData, (data, { artistId }) =>
        inset(<ArtistInTheirPrime artistId={artistId} data={data} />),
      ),
    ],
    info: [
      new OnFragments(
        [part('info'), part('also_known_as'), part('around_the_web')],
        ([info, alsoKnownAs, aroundTheWeb]) => {
          // Other names and links are optional: an empty part becomes an empty list, and the table
          // is drawn without them. The info is parsed in any case.
          const data: ArtistInfoGroupData = {
            info: ArtistInfoData.parse(info!.jsonData),
            alsoKnownAs: alsoKnownAs!.isEmpty ? [] : ArtistsData.parse(alsoKnownAs!.jsonData).artists,
            aroundTheWeb: aroundTheWeb!.isEmpty ? [] : AroundTheWeb.parse(aroundTheWeb!.jsonData).refs,
          }
          // The view takes everything from the data gathered here and needs no facts of the page.
          return new PageFragment('artist_info', data, () => <ArtistInfo data={data} />)
        },
        { buildWhenEmpty: true },
      ),
      section('member_of', ArtistsData, data => <OtherArtists {...data} relation="memberOf" />),
      section('relative_of', ArtistsData, data => <OtherArtists {...data} relation="relativeOf" />),
      section('biography', Review, biographies),
      ...onLocalizedTexts(part('biographyv2'), 'biography', biographies),
    ],
    ...browserSections(state, offersShows),
  }
}

/**
 * The browsers go by the id in the server's info and not by the one that the page was opened with,
 * so they can only be created once that part is there.
 */
const idOf = ({ jsonData }: ResponseFragment) => ArtistInfoData.parse(jsonData).artistId

/** All that there is of one kind. */
const browserSections = (state: ArtistPageState, offersShows: boolean) => ({
  discography: [
    state.onBrowser(
      part('info'),
      'discography',
      info =>
        new AlbumsRecordingsBrowserPageState({
          albums: new ArtistAlbumBrowserState(idOf(info)),
          recordings: new ArtistRecordingBrowserState(idOf(info)),
          filters: state.filters,
          selectedBrowser: 'albums',
        }),
      (browsers, { artistId }) => (
        <InListMargins>
          <AlbumsRecordingsBrowser state={browsers} artistId={artistId} showGroupTitles />
        </InListMargins>
      ),
    ),
  ],
  compositions: [
    state.onBrowser(
      part('info'),
      'compositions',
      info => new ArtistCompositionBrowserState(idOf(info)),
      browser => (
        <InListMargins>
          <CompositionsBrowser
            state={browser}
            filters={state.filters}
            showImages={!(state.info?.isClassical ?? false)}
          />
        </InListMargins>
      ),
    ),
  ],
  shows: offersShows
    ? [
        state.onBrowser(
          part('info'),
          'shows',
          info => new ArtistShowBrowserState(idOf(info)),
          (browser, { artistId }) => (
            <InListMargins>
              <ArtistShowsBrowser state={browser} artistId={artistId} />
            </InListMargins>
          ),
        ),
      ]
    : [],
})

/** Once nothing more comes, or somebody looks at another pane, sections have waited for long enough. */
function Head({ state, artistId, info }: ArtistProps & { info: ArtistInfoData | undefined }) {
  // Both isLoading and loadFailed are read from the state, so without this the head would not
  // notice the end of loading.
  useListenable(state)
  // The assertion demands a tab controller above the head. PaneLinks, by contrast, copes without
  // one.
  const pane = useValue(useInherited(tabControllerKey)!)
  // While the page loads and pane 0 is in view, RestMayCome is absent. Moving to pane 1 brings it
  // in, and so does the end of loading, even a failed one if it also clears isLoading. It takes no
  // props: being there is its whole message.
  return (
    <>
      <ArtistHeader artistId={artistId} info={info} isEnabled={!state.loadFailed} />
      {(!state.isLoading || pane > 0) && <RestMayCome />}
    </>
  )
}

/** Gives sections the way to the other panes. */
function PaneLinks({
  state,
  initialPane,
  children,
}: Omit<ArtistPageFacts, 'isWideScreen'> & { children: ReactNode }) {
  // May be absent, in which case the links below do nothing.
  const tabs = useInherited(tabControllerKey)
  const show = (pane: ArtistPagePaneType) => {
    // Looked up at the time of the call, since the panes may have changed after drawing. With
    // overview, discography and shows, 'shows' gives 2; a pane that isn't there gives -1, and the
    // current tab stays.
    const index = state.panes(initialPane).indexOf(pane)
    if (tabs && index >= 0) tabs.value = index
  }
  // Children reach the function through the key, so a section header deep inside can switch panes
  // without knowing the state or the tabs.
  return (
    <Inherited of={ownerTabKey} value={show}>
      {children}
    </Inherited>
  )
}

/**
 * The artists have the type of the parsed part, so that a section can spread its data straight
 * into the props.
 */
interface OtherArtistsProps {
  artists: ArtistsData['artists']
  /**
   * Also the key of the localized title, so a new relation needs a text of the same name.
   */
  relation: 'memberOf' | 'relativeOf'
}

/**
 * The identifier is spelled out with underscores because the relation itself is in camel case:
 * 'memberOf' gives 'artist_carousel_member_of'. The hook in the title means that this has to be
 * rendered as a component, not called as a plain function.
 */
const OtherArtists = ({ artists, relation }: OtherArtistsProps) => (
  <ArtistCarousel
    artists={artists}
    title={useS()[relation]}
    automationId={`artist_carousel_${relation === 'memberOf' ? 'member_of' : 'relative_of'}`}
  />
)

/** What has been written about the artist, in the languages that the user reads. */
function Biographies({ state, artistId }: ArtistProps) {
  // The texts are read from the state and not from the fragment, so only this subscription brings
  // in those that arrive after the first drawing.
  useListenable(state)
  return <ObjectTexts type="artist" objectId={artistId} blobs={state.localizedBiographies} />
}
