import { type ReactNode, useCallback } from 'react'
import { tabControllerKey } from '#src/design_system/controls/tab_navigation_bar.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { InheritedSignaledSwitcherContainer, SignaledSwitcher } from '#src/ui/controls/signaled_switcher.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { BandMargin, TabletPageMargin } from '#src/ui/layout/page_margin.tsx'
import { ArtistMenu } from '#src/ui/menus/object_menus.ts'
import { ownerTabKey } from '#src/ui/navigation/owner_tab_interface.ts'
import type { ArtistPagePaneType } from '#src/ui/navigation/page_data.ts'
import {
  firstOfLocalizedTexts,
  InListMargins,
  ObjectPageHeader,
  ObjectPageTabs,
  type SectionViews,
  useSectionBuilder,
} from '#src/ui/object_pages/object_page.tsx'
import { accentOf } from '#src/ui/object_pages/object_page_accents.ts'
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
import { ListenLaterIcon } from '#src/ui/objects/listen_later/listen_later_icon.tsx'
import { ArtistShowsBrowser } from '#src/ui/objects/shows/artist_shows_browser.tsx'
import { LatestAndPopularLiveShowsOnebox } from '#src/ui/objects/shows/live_show_sections.tsx'
import { PageFragment } from '#src/ui/page_states/page_fragments.ts'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import type { BuildFromFragment } from '#src/ui/pages/page_sections.tsx'
import { useListenable, useValue } from '#toolkit/tree/follow.ts'
import { Inherited, useInherited } from '#toolkit/tree/inherited.tsx'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { ArtistInfo } from './artist_info.tsx'
import { ArtistPageState, type ArtistSections } from './artist_page_state.ts'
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

export interface ArtistPageProps {
  artistId: string
  initialPane?: ArtistPagePaneType | undefined
}

/** An artist: who it is, what to hear first, all that there is, and where to go on from there. */
export const ArtistPage = ({ artistId, initialPane }: ArtistPageProps) => (
  <BasePage
    pageLabel="Artist"
    createPageState={core => new ArtistPageState(core, artistId)}
    createAccent={accentOf.artist}
    isClassical={({ info }) => info?.isClassical}
  >
    {state => (
      <InheritedSignaledSwitcherContainer>
        <ArtistPageBody state={state} requestedId={artistId} initialPane={initialPane} />
      </InheritedSignaledSwitcherContainer>
    )}
  </BasePage>
)

/** The phone may know the artist already: the head has its place from the start. */
const provisional = [new PageFragment('header')]

interface BodyProps {
  state: ArtistPageState
  requestedId: string
  initialPane: ArtistPagePaneType | undefined
}

function ArtistPageBody({ state, requestedId, initialPane }: BodyProps) {
  const s = useS()
  const { isWideScreen, contentStartInset } = useAppUiConfiguration()
  const { width = 0, height = 0 } = useWindow() ?? {}
  useListenable(state)
  const { artistId = requestedId } = state
  const panes = state.panes(initialPane)
  const build = useSectionBuilder(viewsOf, { state, artistId, initialPane, isWideScreen })
  const buildFromFragment = useCallback<BuildFromFragment>(
    fragment => {
      const isFirst = fragment.key === 'popular_tracks' || !state.lists.overview.includes(fragment)
      return isFirst ? build(fragment) : <SignaledSwitcher first={undefined} second={build(fragment)} />
    },
    [state, build],
  )
  return (
    <ObjectPageTabs
      kind="artist"
      state={state}
      header={
        <ObjectPageHeader
          kind="artist"
          objectId={artistId}
          // Wide screens have them at the picture.
          accessoriesOf={artist =>
            !isWideScreen && <ListenLaterIcon object={artist} automationId="artist_listen_later" />
          }
          showMenu={
            isWideScreen
              ? undefined
              : (context, artist) =>
                  ArtistMenu.show(context, artist, { tarnArtistId: state.info?.tarnArtistId })
          }
        />
      }
      above="header"
      provisional={provisional}
      tabs={panes.map(list => ({ list, title: s[list], automationId: `artist_tab_${list}` }))}
      initialTabIndex={Math.max(0, panes.indexOf(initialPane ?? 'overview'))}
      fixedSectionSeparatorVisibilityExtent={
        isWideScreen ? ((width - contentStartInset) * 7) / 16 : 0.7 * height
      }
      buildFromFragment={buildFromFragment}
      filter={firstOfLocalizedTexts}
    />
  )
}

interface PartProps {
  state: ArtistPageState
  artistId: string
}

// — Sections —

interface SectionsProps extends PartProps {
  initialPane: ArtistPagePaneType | undefined
}

const viewsOf = ({
  isWideScreen,
  ...page
}: SectionsProps & { isWideScreen: boolean }): SectionViews<ArtistSections> => {
  const { state, artistId } = page
  const isClassical = () => state.info?.isClassical ?? false
  const spaced = (section: ReactNode) => <TabletPageMargin sectionSpacing={40}>{section}</TabletPageMargin>
  const similar = (artists: ArtistSections['similar_artists']['artists'], isComposer: boolean) =>
    isWideScreen ? (
      spaced(<TabletSimilarArtists artists={artists} isComposer={isComposer} />)
    ) : (
      <SimilarArtists artists={artists} isComposer={isComposer} />
    )
  return {
    header: info => <Head state={state} artistId={artistId} info={info} />,
    popular_tracks: data => data && spaced(<ArtistPopularTracks artistId={artistId} data={data} />),
    library_albums: data =>
      data &&
      spaced(
        <AlbumsInMyLibrary data={data.albums} isClassicalComposerOnly={data.info.isClassicalComposerOnly} />,
      ),
    library_compositions: data =>
      data && <CompositionsInMyLibrary compositions={data.items} isClassical={isClassical()} />,
    recommended_albums: data =>
      data &&
      spaced(
        <PaneLinks {...page}>
          <ArtistRecommendedAlbums data={data} isInLibrary={state.info?.isInLibrary ?? false} />
        </PaneLinks>,
      ),
    notable_compositions: data =>
      data && (
        <NotableCompositionsSection
          forms={data.forms}
          showImage={!isClassical()}
          additionalDetailType={isClassical() ? 'date' : 'dateAndComposer'}
        />
      ),
    similar_composers: data => data && similar(data.artists, true),
    key_members_of: data => data && spaced(<KeyMembersOf artistId={artistId} artists={data.artists} />),
    similar_artists: data => data && similar(data.artists, false),
    live_shows: data =>
      data && (
        <PaneLinks {...page}>
          <LatestAndPopularLiveShowsOnebox data={data} pageType="artist" artistId={artistId} />
        </PaneLinks>
      ),
    new_releases: data =>
      data && spaced(<NewReleasesForFansOfArtist artistId={artistId} albums={data.albums} />),
    top_conductors: data => data && <ArtistTopConductors artistId={artistId} artists={data.artists} />,
    performing_the_music_of: data => data && inset(<PerformingTheMusicOfOneBox data={data} />),
    top_performers: data =>
      data && inset(<TopPerformersOneBox artistId={artistId} performers={data.artists} />),
    relationships: data => data && inset(<ArtistRelationships artistId={artistId} data={data} isTappable />),
    collaborators: data => data && inset(<CollaboratorsOneBox data={data} />),
    artists_born_in: data => data && inset(<ArtistBornInTheSamePlace data={data} />),
    in_their_prime: data => data && inset(<ArtistInTheirPrime artistId={artistId} data={data} />),
    artist_info: data => data && <ArtistInfo data={data} />,
    member_of: data => data && <OtherArtists {...data} relation="memberOf" />,
    relative_of: data => data && <OtherArtists {...data} relation="relativeOf" />,
    biography: () => <Biographies state={state} artistId={artistId} />,
    discography: browsers =>
      browsers && (
        <InListMargins>
          <AlbumsRecordingsBrowser state={browsers} artistId={artistId} showGroupTitles />
        </InListMargins>
      ),
    shows: browser =>
      browser && (
        <InListMargins>
          <ArtistShowsBrowser state={browser} artistId={artistId} />
        </InListMargins>
      ),
    compositions: browser =>
      browser && (
        <InListMargins>
          <CompositionsBrowser state={browser} filters={state.filters} showImages={!isClassical()} />
        </InListMargins>
      ),
  }
}

/** Once nothing more comes, or somebody looks at another pane, sections have waited for long enough. */
function Head({ state, artistId, info }: PartProps & { info: ArtistSections['header'] | undefined }) {
  useListenable(state)
  const pane = useValue(useInherited(tabControllerKey)!)
  return (
    <>
      <ArtistHeader artistId={artistId} info={info} isEnabled={!state.loadFailed} />
      {(!state.isLoading || pane > 0) && <RestMayCome />}
    </>
  )
}

/** Gives sections the way to the other panes. */
function PaneLinks({ state, initialPane, children }: SectionsProps & { children: ReactNode }) {
  const tabs = useInherited(tabControllerKey)
  const show = (pane: ArtistPagePaneType) => {
    const index = state.panes(initialPane).indexOf(pane)
    if (tabs && index >= 0) tabs.value = index
  }
  return (
    <Inherited of={ownerTabKey} value={show}>
      {children}
    </Inherited>
  )
}

const inset = (band: ReactNode) => <BandMargin>{band}</BandMargin>

interface OtherArtistsProps {
  artists: ArtistSections['member_of']['artists']
  relation: 'memberOf' | 'relativeOf'
}

const OtherArtists = ({ artists, relation }: OtherArtistsProps) => (
  <ArtistCarousel
    artists={artists}
    title={useS()[relation]}
    automationId={`artist_carousel_${relation === 'memberOf' ? 'member_of' : 'relative_of'}`}
  />
)

/** What has been written about the artist, in the languages that the user reads. */
function Biographies({ state, artistId }: PartProps) {
  useListenable(state)
  return <ObjectTexts type="artist" objectId={artistId} blobs={state.localizedBiographies} />
}
