/*
 * Maps the server's fragments of a live show to what its page draws, in three lists: one for the
 * head and one for each tab. Entries parse their data and render it with the ShowPageFacts of the
 * page, which also decide between phone and tablet forms. The track sets take a second path as
 * well: they are pushed into a LiveShowTracksCubit, from which the play controls, the track list
 * and the menu take their tracks.
 */
import { unawaited } from '#common/failures.ts'
import type { Core } from '#src/core/core.ts'
import type { Album } from '#src/library/objects/album.ts'
import { ArtistsWithExtrasData, ShowsData } from '#src/server_answers/sections/object_lists.ts'
import { LiveShowSetsData, ShowInfoData } from '#src/server_answers/sections/show_sections.ts'
import { LiveShowMenu } from '#src/ui/menus/object_menus.ts'
import { readTracks } from '#src/ui/object_pages/albums/album_header.tsx'
import { TabletSimilarArtists } from '#src/ui/object_pages/artists/artist_sections.tsx'
import { InListMargins } from '#src/ui/object_pages/object_page.tsx'
import { onLatestAndPopularShows } from '#src/ui/object_pages/object_page_state.ts'
import { SimilarArtists } from '#src/ui/objects/artists/similar_artists.tsx'
import { CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import {
  FansAlsoListenedToShowsOnebox,
  LatestAndPopularLiveShowsOnebox,
} from '#src/ui/objects/shows/live_show_sections.tsx'
import { OnFragment, PageFragment, sectionsOf } from '#src/ui/page_states/page_fragments.ts'
import { TabletAsideSliver, TabletProseWidth } from '#src/ui/sections/tablet_pieces.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { LiveShowHeader, LiveShowInfo, LiveShowPlayNowSection } from './show_header.tsx'
import type { LiveShowPageState, LiveShowTracksCubit } from './show_page_state.ts'
import { LiveShowTabletAside, LiveShowTabletHero } from './show_tablet.tsx'
import { LiveShowTracks } from './show_tracks.tsx'

/** What the sections know of their page. */
export interface ShowPageFacts {
  /**
   * Needed to read tracks by their ids when the menu is opened.
   */
  readonly core: Core
  /**
   * Gives access to the tracks cubit and to the header's payload, which sections other than the
   * header read too.
   */
  readonly state: LiveShowPageState
  /**
   * The id that the server names once the header is there, and the requested one before that.
   */
  readonly albumId: string
  readonly isWideScreen: boolean
}

/**
 * Used for the provisional head, with info undefined, and for the one from the server. Both draw
 * the same components, so the real head takes the place of the first without a change of layout.
 */
const head = (info: ShowInfoData | undefined, page: ShowPageFacts) =>
  page.isWideScreen ? (
    <TabletHead {...page} info={info} />
  ) : (
    <LiveShowHeader albumId={page.albumId} info={info} />
  )

/** The phone may know the show already: its head has its place from the start. */
export const provisionalShowSections = [
  new PageFragment('header', undefined, (page: ShowPageFacts) => head(undefined, page)),
  new PageFragment(
    'play_now',
    undefined,
    ({ state, albumId, isWideScreen }: ShowPageFacts) =>
      !isWideScreen && <LiveShowPlayNowSection albumId={albumId} tracks={state.tracks} />,
  ),
]

/**
 * Gives the full name that OnFragment wants: 'tracks' becomes 'page.show.tracks'.
 */
const part = (name: string) => `page.show.${name}`
/**
 * Holds the prefix, so sections are declared by their short names. The header names 'info' as its
 * part, so a single page.show.info fragment feeds both the head and the info tab.
 */
const section = sectionsOf<ShowPageFacts>('page.show')

/** All that the page of a live show shows: above the tabs, and in each of them. */
export const showSections = (tracks: LiveShowTracksCubit) => ({
  header: [section('header', ShowInfoData, head, { part: 'info' })],
  tracks: [
    new OnFragment(part('tracks'), ({ jsonData }) => {
      const data = LiveShowSetsData.parse(jsonData)
      // Done when the fragment is received and not when it is drawn, so the play controls above
      // the tabs learn the track ids even if this list is not on screen. The name of the chosen
      // set is carried over when a reload brings new sets.
      tracks.updateData(data)
      // Tracks gets the page's cubit and not this data, so choosing a set can change the list
      // without a new fragment.
      return new PageFragment('tracks', data, (page: ShowPageFacts) => <Tracks {...page} />)
    }),
    onLatestAndPopularShows('page.show', (data, { albumId }: ShowPageFacts) => (
      <CoreObjectWidget
        type="album"
        objectId={albumId}
        builder={({
          state: {
            mainArtists: [artist],
          },
        }) =>
          artist && <LatestAndPopularLiveShowsOnebox data={data} pageType="show" artistId={artist.artistId} />
        }
      />
    )),
    section('fans_also_listened_to', ShowsData, ({ shows }) => (
      <FansAlsoListenedToShowsOnebox shows={shows} />
    )),
    section('similar_artists', ArtistsWithExtrasData, ({ artists }, { isWideScreen }) =>
      isWideScreen ? (
        <TabletSimilarArtists artists={artists} isComposer={false} />
      ) : (
        <SimilarArtists artists={artists} />
      ),
    ),
  ],
  info: [
    section('info', ShowInfoData, (info, { albumId }) => (
      <TabletProseWidth>
        <LiveShowInfo albumId={albumId} info={info} />
      </TabletProseWidth>
    )),
  ],
})

/**
 * A component of its own because it needs a hook for the context that the menu opens from, while
 * head is a plain function used as a builder.
 */
function TabletHead({ core, state, albumId, info }: ShowPageFacts & { info: ShowInfoData | undefined }) {
  const context = useViewContext()
  return (
    <LiveShowTabletHero
      albumId={albumId}
      info={info}
      tracks={state.tracks}
      onMore={show => showLiveShowMenu(context, core, state, show)}
    />
  )
}

/**
 * On wide screens the list shares the width with an aside of 320. The aside takes its info from
 * the header's payload, since the tracks fragment brings only the sets; until the header is there
 * that info is undefined.
 */
const Tracks = ({ state, albumId, isWideScreen }: ShowPageFacts) =>
  isWideScreen ? (
    <TabletAsideSliver
      asideWidth={320}
      main={
        // Its lines have margins of their own.
        <View style={{ marginHorizontal: -16 }}>
          <LiveShowTracks albumId={albumId} tracks={state.tracks} />
        </View>
      }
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
      <LiveShowTracks albumId={albumId} tracks={state.tracks} />
    </InListMargins>
  )

/** For all of the show, whatever set was chosen. */
export function showLiveShowMenu(
  context: ViewContext,
  core: Core,
  state: LiveShowPageState,
  show: Album,
): void {
  // Asks for allTrackIds and not selectedTrackIds. With a and b in Set One and c in Encore, the
  // menu is made for a, b and c even while Encore is chosen. The ids are taken when the menu is
  // asked for, so they are those of the latest sets.
  const open = async () =>
    LiveShowMenu.show(context, show, { tracks: await readTracks(core, state.tracks.state.allTrackIds) })
  // The menu appears only once the tracks have been read; callers get nothing to wait for.
  unawaited(open(), 'the menu of a live show')
}
