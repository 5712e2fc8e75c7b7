/*
 * Describes the landing page of Tidal: the sections of its four tabs, the requests behind them and
 * what goes to the log. For each kind of object a builder is made once, and `tabs` calls these
 * builders in the order of the sections. The state hands the result to its base class along with
 * the request that opens the page, and the component ties each tab to a list of the state by its
 * key. The genre and mood pages build their sections from `tidal` too.
 */
import { Loggers } from '#src/logging/logging_category.ts'
import type {
  TidalAlbumsCategory,
  TidalMixesCategory,
  TidalPlaylistsCategory,
  TidalTracksCategory,
} from '#src/server_api/service_categories.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import type { PageCore } from '#src/ui/page_states/multipart_page_state.ts'
import { sectionsOf } from '#src/ui/page_states/page_fragments.ts'
import { tabLine } from '#src/ui/services/landing_log.ts'
import { StreamingServiceLandingPage } from '#src/ui/services/landing_page.tsx'
import { LandingPageState } from '#src/ui/services/landing_page_state.ts'
import {
  awaited,
  listSection,
  listSections,
  type StreamingService,
} from '#src/ui/services/landing_sections.tsx'
import { TidalExploreChipSection } from './tidal_explore_chip_section.tsx'
import { TidalLandingGenreChips, TidalLandingMoodChips } from './tidal_landing_chips.ts'

/**
 * `page` is what `sectionsOf` starts from, both here and on the mood page, so a change to it
 * reaches the sections of both.
 */
export const tidal: StreamingService = {
  source: 'tidal',
  page: 'page.tidallanding',
  brandName: s => s.tidalBrandName,
  albumTileFormat: 'albumNameAndAttribution',
  playlistCaptionStyle: 'tidal',
  hasTrackGrid: true,
}

/**
 * A builder gets a function from a category to a request, which leaves the sections below to name
 * just the category. `mixes('history_mixes', …, 'historyMixes')`, for one, leads to
 * `api.getTidalMixes(settings, 'historyMixes')`. The annotated type makes the compiler refuse a
 * category that mixes don't have.
 */
const mixes = listSections(
  tidal,
  'mixes',
  (category: TidalMixesCategory) => (api, settings) => api.getTidalMixes(settings, category),
)
const tracks = listSections(
  tidal,
  'tracks',
  (category: TidalTracksCategory) => (api, settings) => api.getTidalTracksViewAll(settings, category),
)
const albums = listSections(
  tidal,
  'albums',
  (category: TidalAlbumsCategory) => (api, settings) => api.getTidalAlbumsViewAll(settings, category),
)
/**
 * One category can lead to several requests, as the builder decides on the method: in Explore,
 * `staffPicks` goes with albums, with playlists and with tracks.
 */
const playlists = listSections(
  tidal,
  'playlists',
  (category: TidalPlaylistsCategory) => (api, settings) => api.getTidalPlaylists(settings, category),
)

const section = sectionsOf(tidal.page)

/**
 * A key may return in another tab: `playlists_popular` stands under What's New and under
 * Playlists, with the same category. The second has a `part` of its own,
 * `playlists_popular_playlist_tab`, which tells the two apart. Wherever a `part` is given it
 * differs from the key, so renaming one doesn't rename the other.
 */
const tabs = () => ({
  whatsNewFragments: [
    mixes('mixes_for_you', s => s.mixesForYouTitle, 'mixesForYou', awaited),
    tracks('recommended_new_tracks', s => s.recommendedNewTracksTitle, 'recommendedNew'),
    albums('suggested_new_albums', s => s.suggestedNewAlbumsTitle, 'suggestedNew'),
    playlists('playlists_popular', s => s.popularPlaylistsOnTidalTitle, 'popular'),
    mixes('history_mixes', s => s.yourListeningHistoryTitle, 'historyMixes'),
    playlists('playlists_just_updated', s => s.justUpdatedTitle, 'justUpdated', {
      part: 'just_updated_playlists',
    }),
  ],
  exploreFragments: [
    section(
      'genres',
      TidalLandingGenreChips,
      chips => <TidalExploreChipSection kind="genres" chips={chips} />,
      { part: 'explore_genres' },
    ),
    playlists('playlists_hires_headphone', s => s.hiresHeadphoneClassicsTitle, 'hiresHeadphone', {
      part: 'hires_headphone_playlists',
    }),
    albums('staff_picks_albums', s => s.staffPicksAlbumsTitle, 'staffPicks'),
    playlists('staff_picks_playlists', s => s.staffPicksPlaylistsTitle, 'staffPicks'),
    tracks('staff_picks_tracks', s => s.staffPicksTracksTitle, 'staffPicks'),
    section('moods', TidalLandingMoodChips, chips => <TidalExploreChipSection kind="moods" chips={chips} />, {
      part: 'explore_moods',
      holdsLaterSections: false,
    }),
    albums('top_albums', s => s.topAlbumsTitle, 'top'),
    tracks('top_tracks', s => s.topTracks, 'top'),
    albums('rising_albums', s => s.tidalRisingTitle, 'rising'),
    tracks('rising_tracks', s => s.risingTracksTitle, 'rising'),
  ],
  playlistsFragments: [
    playlists('playlists_new', s => s.newPlaylistsTitle, 'newPlaylists', awaited),
    playlists('playlists_staff_picks', s => s.staffPicksTitle, 'staffPicks'),
    playlists('playlists_popular', s => s.popularPlaylistsOnTidalTitle, 'popular', {
      part: 'playlists_popular_playlist_tab',
    }),
    playlists('playlists_essential', s => s.essentialsToExploreTitle, 'essential'),
  ],
  myCollectionFragments: [
    listSection(tidal, 'favorite_artists', {
      kind: 'artists',
      part: 'collection_favorite_artists',
      title: s => s.favoriteArtistsTitle,
      // The three sections of this tab bring a message for an account without favorites; the
      // sections of the other tabs have none.
      emptyMessage: s => s.youDontHaveAnyFavoritedArtists,
      // Artists have no category here and no request for a full list. The page that opens gets the
      // ids of the artists handed to this callback, so it can list no others.
      showAll: (context, artists, titles) =>
        void Navigate.viewAllArtists(context, {
          ...titles,
          artistIds: artists.map(({ artistId }) => artistId),
        }),
    }),
    albums('favorite_albums', s => s.favoriteAlbumsTitle, 'favorites', {
      part: 'collection_favorite_albums',
      emptyMessage: s => s.youDontHaveAnyFavoritedAlbums,
    }),
    tracks('favorite_tracks', s => s.favoriteTracksTitle, 'favorites', {
      part: 'collection_favorite_tracks',
      emptyMessage: s => s.youDontHaveAnyFavoritedTracks,
    }),
  ],
})

/** The state of the page. */
export class TidalLandingPageFragmentsNotifier extends LandingPageState<keyof ReturnType<typeof tabs>> {
  /**
   * `tabs()` runs for each new state, so two states don't share their section objects.
   */
  constructor(core: PageCore) {
    super(core, {
      pageName: 'TidalLandingPage',
      tabs: tabs(),
      open: (api, settings) => api.getTidalLandingPage(settings),
      log: {
        logger: Loggers.system,
        page: 'TidalLandingPage',
        start: ['initState'],
        end: 'dispose',
        // The headings are fixed English rather than localized texts, so these lines read the same
        // whatever language the app is in.
        linesOf: lists => [
          tabLine("What's New", lists.whatsNewFragments),
          tabLine('Explore', lists.exploreFragments),
          tabLine('Playlists', lists.playlistsFragments),
          tabLine('My Collection', lists.myCollectionFragments),
        ],
      },
    })
  }
}

/**
 * Each `list` has to be a key of what `tabs` returns. The titles are functions of the texts, as
 * this component doesn't call `useS` itself. Just the last tab is marked as a collection.
 */
export const TidalLandingPage = () => (
  <StreamingServiceLandingPage
    pageLabel="TidalLanding"
    brandName={tidal.brandName}
    automationIdPrefix="landing"
    createPageState={core => new TidalLandingPageFragmentsNotifier(core)}
    tabs={[
      { list: 'whatsNewFragments', title: s => s.whatsNew, automationId: 'tidal_tab_whats_new' },
      { list: 'exploreFragments', title: s => s.explore, automationId: 'tidal_tab_explore' },
      { list: 'playlistsFragments', title: s => s.playlists, automationId: 'tidal_tab_playlists' },
      {
        list: 'myCollectionFragments',
        title: s => s.myTidalCollectionTitle,
        automationId: 'tidal_tab_my_collection',
        isCollection: true,
      },
    ]}
  />
)
