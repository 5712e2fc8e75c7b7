import type {
  TidalAlbumsCategory,
  TidalMixesCategory,
  TidalPlaylistsCategory,
  TidalTracksCategory,
} from '#src/server_api/service_categories.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import type { BuildFromFragment } from '#src/ui/pages/page_sections.tsx'
import { StreamingServiceLandingPage } from '#src/ui/services/landing_page.tsx'
import {
  type LandingSection,
  type LandingSections,
  landingSectionBuilder,
  type StreamingService,
  type Text,
} from '#src/ui/services/landing_sections.tsx'
import { TidalExploreChipSection } from './tidal_explore_chip_section.tsx'
import type { TidalLandingChip } from './tidal_landing_chips.ts'
import { TidalLandingPageFragmentsNotifier } from './tidal_landing_page_fragments_notifier.ts'

export const tidal: StreamingService = {
  source: 'tidal',
  brandName: s => s.tidalBrandName,
  albumTileFormat: 'albumNameAndAttribution',
  playlistCaptionStyle: 'tidal',
  hasTrackGrid: true,
}

const mixes = (title: Text, category: TidalMixesCategory): LandingSection => ({
  kind: 'mixes',
  title,
  all: (api, settings) => api.getTidalMixes(settings, category),
})
const tracks = (title: Text, category: TidalTracksCategory, emptyMessage?: Text): LandingSection => ({
  kind: 'tracks',
  title,
  emptyMessage,
  all: (api, settings) => api.getTidalTracksViewAll(settings, category),
})
const albums = (title: Text, category: TidalAlbumsCategory, emptyMessage?: Text): LandingSection => ({
  kind: 'albums',
  title,
  emptyMessage,
  all: (api, settings) => api.getTidalAlbumsViewAll(settings, category),
})
const playlists = (title: Text, category: TidalPlaylistsCategory): LandingSection => ({
  kind: 'playlists',
  title,
  all: (api, settings) => api.getTidalPlaylists(settings, category),
})

export const tidalSections: LandingSections = {
  mixes_for_you: mixes(s => s.mixesForYouTitle, 'mixesForYou'),
  recommended_new_tracks: tracks(s => s.recommendedNewTracksTitle, 'recommendedNew'),
  suggested_new_albums: albums(s => s.suggestedNewAlbumsTitle, 'suggestedNew'),
  playlists_popular: playlists(s => s.popularPlaylistsOnTidalTitle, 'popular'),
  history_mixes: mixes(s => s.yourListeningHistoryTitle, 'historyMixes'),
  playlists_just_updated: playlists(s => s.justUpdatedTitle, 'justUpdated'),

  playlists_hires_headphone: playlists(s => s.hiresHeadphoneClassicsTitle, 'hiresHeadphone'),
  staff_picks_albums: albums(s => s.staffPicksAlbumsTitle, 'staffPicks'),
  staff_picks_playlists: playlists(s => s.staffPicksPlaylistsTitle, 'staffPicks'),
  staff_picks_tracks: tracks(s => s.staffPicksTracksTitle, 'staffPicks'),
  top_albums: albums(s => s.topAlbumsTitle, 'top'),
  top_tracks: tracks(s => s.topTracks, 'top'),
  rising_albums: albums(s => s.tidalRisingTitle, 'rising'),
  rising_tracks: tracks(s => s.risingTracksTitle, 'rising'),

  playlists_new: playlists(s => s.newPlaylistsTitle, 'newPlaylists'),
  playlists_staff_picks: playlists(s => s.staffPicksTitle, 'staffPicks'),
  playlists_essential: playlists(s => s.essentialsToExploreTitle, 'essential'),

  favorite_artists: {
    kind: 'artists',
    title: s => s.favoriteArtistsTitle,
    emptyMessage: s => s.youDontHaveAnyFavoritedArtists,
    showAll: (context, artists, titles) =>
      void Navigate.viewAllArtists(context, {
        ...titles,
        artistIds: artists.map(({ artistId }) => artistId),
      }),
  },
  favorite_albums: albums(
    s => s.favoriteAlbumsTitle,
    'favorites',
    s => s.youDontHaveAnyFavoritedAlbums,
  ),
  favorite_tracks: tracks(
    s => s.favoriteTracksTitle,
    'favorites',
    s => s.youDontHaveAnyFavoritedTracks,
  ),
}

const buildList = landingSectionBuilder(tidal, tidalSections)
const buildFromFragment: BuildFromFragment = fragment => {
  const { key, payload } = fragment
  if (key !== 'genres' && key !== 'moods') return buildList(fragment)
  return <TidalExploreChipSection kind={key} chips={payload as TidalLandingChip[]} />
}

export const TidalLandingPage = () => (
  <StreamingServiceLandingPage
    pageLabel="TidalLanding"
    brandName={tidal.brandName}
    automationIdPrefix="landing"
    createPageState={core => new TidalLandingPageFragmentsNotifier(core)}
    buildFromFragment={buildFromFragment}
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
