import { unawaited } from '#common/failures.ts'
import type { Core } from '#src/core/core.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { Album } from '#src/library/objects/album.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { TabletPageMargin } from '#src/ui/layout/page_margin.tsx'
import { LiveShowMenu } from '#src/ui/menus/object_menus.ts'
import { readTracks } from '#src/ui/object_pages/albums/album_header.tsx'
import { TabletSimilarArtists } from '#src/ui/object_pages/artists/artist_sections.tsx'
import {
  InListMargins,
  ObjectPageHeader,
  ObjectPageTabs,
  type SectionViews,
  useSectionBuilder,
} from '#src/ui/object_pages/object_page.tsx'
import { accentOf } from '#src/ui/object_pages/object_page_accents.ts'
import { SimilarArtists } from '#src/ui/objects/artists/similar_artists.tsx'
import { CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { ListenLaterIcon } from '#src/ui/objects/listen_later/listen_later_icon.tsx'
import {
  FansAlsoListenedToShowsOnebox,
  LatestAndPopularLiveShowsOnebox,
} from '#src/ui/objects/shows/live_show_sections.tsx'
import { PageFragment } from '#src/ui/page_states/page_fragments.ts'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import { TabletAsideSliver, TabletProseWidth } from '#src/ui/sections/tablet_pieces.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { LiveShowHeader, LiveShowInfo, LiveShowPlayNowSection } from './show_header.tsx'
import { LiveShowPageState, type ShowSections } from './show_page_state.ts'
import { LiveShowTabletAside, LiveShowTabletHero } from './show_tablet.tsx'
import { LiveShowTracks } from './show_tracks.tsx'

/** A live show: when and where it was, what was played, and other shows. */
export const LiveShowPage = ({ albumId }: { albumId: string }) => (
  <BasePage
    pageLabel="Show"
    createPageState={core => new LiveShowPageState(core, albumId)}
    createAccent={accentOf.album}
  >
    {state => (
      <TabletPageMargin sectionSpacing={40}>
        <Body state={state} requestedId={albumId} />
      </TabletPageMargin>
    )}
  </BasePage>
)

/** The phone may know the show already: its head has its place from the start. */
const provisional = [new PageFragment('header'), new PageFragment('play_now')]

function Body({ state, requestedId }: { state: LiveShowPageState; requestedId: string }) {
  const s = useS()
  const core = useCore()
  const context = useViewContext()
  const { isWideScreen } = useAppUiConfiguration()
  useListenable(state)
  const { albumId = requestedId } = state
  const buildFromFragment = useSectionBuilder(viewsOf, { core, context, state, albumId, isWideScreen })
  return (
    <ObjectPageTabs
      kind="show"
      state={state}
      header={
        <ObjectPageHeader
          kind="album"
          automationIdPrefix="live_show"
          objectId={albumId}
          titleFadeExtent={495}
          superTitleOf={show => show.albumArtist}
          accessoriesOf={show => !isWideScreen && <ListenLaterIcon object={show} />}
          showMenu={(from, show) => showMenu(from, core, state, show)}
        />
      }
      above="header"
      provisional={provisional}
      tabs={[
        { list: 'tracks', title: s.tracks, automationId: 'live_show_tab_tracks' },
        { list: 'info', title: s.info, automationId: 'live_show_tab_info' },
      ]}
      buildFromFragment={buildFromFragment}
    />
  )
}

/** For all of the show, whatever set was chosen. */
function showMenu(context: ViewContext, core: Core, state: LiveShowPageState, show: Album): void {
  const open = async () =>
    LiveShowMenu.show(context, show, { tracks: await readTracks(core, state.tracks.state.allTrackIds) })
  unawaited(open(), 'the menu of a live show')
}

interface SectionsProps {
  core: Core
  context: ViewContext
  state: LiveShowPageState
  albumId: string
  isWideScreen: boolean
}

const viewsOf = ({
  core,
  context,
  state,
  albumId,
  isWideScreen,
}: SectionsProps): SectionViews<ShowSections> => {
  const { tracks } = state
  return {
    header: info =>
      isWideScreen ? (
        <LiveShowTabletHero
          albumId={albumId}
          info={info}
          tracks={tracks}
          onMore={show => showMenu(context, core, state, show)}
        />
      ) : (
        <LiveShowHeader albumId={albumId} info={info} />
      ),
    play_now: () => !isWideScreen && <LiveShowPlayNowSection albumId={albumId} tracks={tracks} />,
    tracks: () =>
      isWideScreen ? (
        <TabletAsideSliver
          asideWidth={320}
          main={<LiveShowTracks albumId={albumId} tracks={tracks} />}
          aside={
            <CoreObjectWidget
              type="album"
              objectId={albumId}
              builder={show => <LiveShowTabletAside show={show} info={state.payload('header', 'header')} />}
            />
          }
        />
      ) : (
        <InListMargins>
          <LiveShowTracks albumId={albumId} tracks={tracks} />
        </InListMargins>
      ),
    live_shows: data =>
      data && (
        <CoreObjectWidget
          type="album"
          objectId={albumId}
          builder={({
            state: {
              mainArtists: [artist],
            },
          }) =>
            artist && (
              <LatestAndPopularLiveShowsOnebox data={data} pageType="show" artistId={artist.artistId} />
            )
          }
        />
      ),
    fans_also_listened_to: data => data && <FansAlsoListenedToShowsOnebox shows={data.shows} />,
    similar_artists: data =>
      data &&
      (isWideScreen ? (
        <TabletSimilarArtists artists={data.artists} isComposer={false} />
      ) : (
        <SimilarArtists artists={data.artists} />
      )),
    info: info =>
      info && (
        <TabletProseWidth>
          <LiveShowInfo albumId={albumId} info={info} />
        </TabletProseWidth>
      ),
  }
}
