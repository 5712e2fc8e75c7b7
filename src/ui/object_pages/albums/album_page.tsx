import { useState } from 'react'
import { unawaited } from '#common/failures.ts'
import type { Core } from '#src/core/core.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { Album } from '#src/library/objects/album.ts'
import type { AlbumInfoData } from '#src/server_answers/sections/album_sections.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { AlbumMenu } from '#src/ui/menus/object_menus.ts'
import {
  firstOfLocalizedTexts,
  InListMargins,
  ObjectPageHeader,
  ObjectPageTabs,
  type SectionViews,
  useSectionBuilder,
} from '#src/ui/object_pages/object_page.tsx'
import { accentOf } from '#src/ui/object_pages/object_page_accents.ts'
import { ObjectTexts, type ObjectTextsProps } from '#src/ui/object_pages/object_texts.tsx'
import {
  AlbumCreditedOn,
  AlbumRecommendedAlbums,
  SimilarAlbums,
} from '#src/ui/objects/albums/album_carousels.tsx'
import { AlbumVersionsSection } from '#src/ui/objects/albums/album_versions.tsx'
import { CollaboratorsOneBox } from '#src/ui/objects/artists/artist_one_boxes.tsx'
import { SimilarArtists } from '#src/ui/objects/artists/similar_artists.tsx'
import { DownloadStatusIndicator } from '#src/ui/objects/downloading/download_status_indicator.tsx'
import { ListenLaterIcon } from '#src/ui/objects/listen_later/listen_later_icon.tsx'
import { PageFragment } from '#src/ui/page_states/page_fragments.ts'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import { TabletTouchTarget } from '#src/ui/sections/tablet_pieces.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { AlbumCredits, AlbumReleaseInfo } from './album_credits.tsx'
import { AlbumExploreAlbums, AlbumSelectedDiscography } from './album_discography.tsx'
import { AlbumHeader, AlbumPlayNowSection, readVisibleTracks, useScreenHeight } from './album_header.tsx'
import { AlbumInfo } from './album_info.tsx'
import { AlbumPageState, type AlbumPageTab, type AlbumSections } from './album_page_state.ts'
import { AlbumTabletHero } from './album_tablet_hero.tsx'
import { AlbumTabletInfo } from './album_tablet_info.tsx'
import { AlbumTracks, type AlbumTracksProps } from './album_tracks.tsx'

/** An album: what it is, its tracks, who made it, and where to go on from there. */
export const AlbumPage = ({ albumId }: { albumId: string }) => (
  <BasePage
    pageLabel="Album"
    createPageState={core => new AlbumPageState(core, albumId)}
    createAccent={accentOf.album}
  >
    {state => <AlbumPageBody state={state} requestedId={albumId} />}
  </BasePage>
)

/** Wide screens have the facts and the review above the tabs. */
const albumPageTabs = (hasVersions: boolean, isWideScreen: boolean): AlbumPageTab[] => [
  'tracks',
  ...(isWideScreen ? [] : (['info'] as const)),
  'credits',
  ...(hasVersions ? (['versions'] as const) : []),
]

/** The phone may know the album already: its head has its place from the start. */
const provisional = [new PageFragment('header'), new PageFragment('play_now')]

interface PartProps {
  state: AlbumPageState
  albumId: string
}

function AlbumPageBody({ state, requestedId }: { state: AlbumPageState; requestedId: string }) {
  const s = useS()
  const core = useCore()
  const { isWideScreen } = useAppUiConfiguration()
  const screenHeight = useScreenHeight()
  useListenable(state)
  const { albumId = requestedId, hasVersions } = state
  const buildFromFragment = useSectionBuilder(viewsOf, { state, albumId, isWideScreen })
  return (
    <ObjectPageTabs
      kind="album"
      state={state}
      header={
        <ObjectPageHeader
          kind="album"
          objectId={albumId}
          titleFadeExtent={495}
          superTitleOf={album => album.albumArtist}
          accessoriesOf={album => <Accessories album={album} />}
          // Wide screens have the button below the title.
          showMenu={isWideScreen ? undefined : (context, album) => showAlbumMenu(context, core, state, album)}
        />
      }
      above="header"
      provisional={provisional}
      tabs={albumPageTabs(hasVersions, isWideScreen).map(list => ({
        list,
        title: s[list],
        automationId: `album_tab_${list}`,
      }))}
      fixedSectionSeparatorVisibilityExtent={0.7 * (screenHeight ?? 0)}
      buildFromFragment={buildFromFragment}
      filter={firstOfLocalizedTexts}
    />
  )
}

const Accessories = ({ album }: { album: Album }) => (
  <View style={{ flexDirection: 'row', alignItems: 'center', gap: 8 }}>
    <DownloadStatusIndicator item={album} automationId="album_download" />
    <TabletTouchTarget>
      <ListenLaterIcon object={album} automationId="album_listen_later" />
    </TabletTouchTarget>
  </View>
)

/** Needs the list of tracks: until that is there, nothing opens. */
function showAlbumMenu(context: ViewContext, core: Core, state: AlbumPageState, album: Album): void {
  const page = state.payload('tracks', 'tracks')
  if (!page) return
  const open = async () =>
    AlbumMenu.show(context, album, { tracks: await readVisibleTracks(core, page.tracks) })
  unawaited(open(), 'the menu of an album')
}

// — Sections —

const viewsOf = ({
  state,
  albumId,
  isWideScreen,
}: PartProps & { isWideScreen: boolean }): SectionViews<AlbumSections> => ({
  header: info =>
    isWideScreen ? (
      <TabletHead state={state} albumId={albumId} info={info} />
    ) : (
      <AlbumHeader albumId={albumId} info={info} />
    ),
  play_now: listing => !isWideScreen && <AlbumPlayNowSection albumId={albumId} rows={listing?.tracks} />,
  tracks: page => page && <Tracks state={state} albumId={albumId} page={page} tabletRows={isWideScreen} />,
  selected_discography: data => data && <AlbumSelectedDiscography albumId={albumId} data={data} />,
  more_from_collaborators: data => data && <CollaboratorsOneBox data={data} />,
  recommended_albums: data => data && <AlbumRecommendedAlbums {...data} />,
  similar_artists: data => data && <SimilarArtists artists={data.artists} />,
  similar_albums: data => data && <SimilarAlbums albums={data.albums} />,
  explore_albums: data => data && <AlbumExploreAlbums {...data} />,
  credited_on: credits => credits && <AlbumCreditedOn albumId={albumId} credits={credits} />,
  album_info: page => page && <AlbumInfo albumId={albumId} page={page} />,
  review: () => <Reviews state={state} albumId={albumId} />,
  credits: credits => credits && <AlbumCredits albumId={albumId} credits={credits} />,
  release_info: info => info && <AlbumReleaseInfo info={info} />,
  versions: versions =>
    versions && (
      <AlbumVersionsSection versions={versions} currentAlbumId={albumId} isTabletLayout={isWideScreen} />
    ),
})

function Tracks({ state, ...list }: PartProps & Omit<AlbumTracksProps, 'discs'>) {
  const { flags } = useCore()
  return (
    <InListMargins>
      <AlbumTracks {...list} discs={flags.enableBoxSets ? state.discs : undefined} />
    </InListMargins>
  )
}

/** Follows the page: facts and review come after the head itself. */
function TabletHead({ state, albumId, info }: PartProps & { info: AlbumInfoData | undefined }) {
  const context = useViewContext()
  const core = useCore()
  const [language, setLanguage] = useState<string>()
  useListenable(state)
  const page = state.payload('tracks', 'tracks')
  return (
    <AlbumTabletHero
      albumId={albumId}
      info={info}
      rows={state.payload('header', 'play_now')?.tracks}
      onMore={album => showAlbumMenu(context, core, state, album)}
    >
      {page && (
        <AlbumTabletInfo
          key={albumId}
          albumId={albumId}
          page={page}
          reviews={state.localizedReviews}
          review={
            <Reviews
              state={state}
              albumId={albumId}
              contentPadding={noPadding}
              languagePickerBelowText
              initialIdentifier={language}
              onChosen={setLanguage}
            />
          }
        />
      )}
    </AlbumTabletHero>
  )
}

const noPadding = { paddingStart: 0, paddingEnd: 0, paddingTop: 0, paddingBottom: 0 }

/** What has been written about the album, in the languages that the user reads. */
function Reviews({ state, albumId, ...text }: PartProps & Partial<ObjectTextsProps>) {
  useListenable(state)
  return <ObjectTexts {...text} type="album" objectId={albumId} blobs={state.localizedReviews} />
}
