import type { KKBoxPlaylistsCategory } from '#src/server_api/service_categories.ts'
import type { PlaylistTileStyle } from '#src/ui/objects/playlists/playlist_tile.tsx'
import { StreamingServiceLandingPage } from '#src/ui/services/landing_page.tsx'
import {
  type LandingSection,
  type LandingSections,
  landingSectionBuilder,
  type StreamingService,
  type Text,
} from '#src/ui/services/landing_sections.tsx'
import { KKBoxLandingPageFragmentsNotifier } from './kkbox_landing_page_fragments_notifier.ts'

const kkbox: StreamingService = {
  source: 'kkbox',
  brandName: s => s.kkboxBrandName,
  automationIds: kind => (kind === 'tracks' ? {} : { more: `section_header_more_kkbox_${kind}` }),
  albumTileFormat: 'albumNameAndAttribution',
  playlistCaptionStyle: 'kkboxCurated',
}

const playlists = (
  title: Text,
  category: KKBoxPlaylistsCategory,
  playlistCaptionStyle?: PlaylistTileStyle,
): LandingSection => ({
  kind: 'playlists',
  title,
  playlistCaptionStyle,
  all: (api, settings) => api.getKKBoxPlaylistsViewAll(settings, category),
})

export const kkboxSections: LandingSections = {
  because_you_listened_to: playlists(
    s => s.becauseYouListenedTitle,
    'becauseYouListened',
    'kkboxBecauseYouListened',
  ),
  daily_picks_for_you: playlists(s => s.dailyPicksTitle, 'dailyPicks', 'kkboxDailyPicks'),

  new_hits_playlists: playlists(s => s.newHitsPlaylistsTitle, 'newHits'),
  sessions_playlists: playlists(s => s.sessionsPlaylistsTitle, 'sessions'),
  featured_playlists: playlists(s => s.featuredPlaylistsTitle, 'featured'),
  genre_playlists: playlists(s => s.genrePlaylistsTitle, 'genre'),
  mood_playlists: playlists(s => s.moodPlaylistsTitle, 'mood'),

  favorite_playlists: {
    ...playlists(s => s.favoritePlaylistsTitle, 'favoritePlaylists', 'standard'),
    emptyMessage: s => s.youDontHaveAnyPlaylists,
  },
  favorite_albums: {
    kind: 'albums',
    title: s => s.favoriteAlbumsTitle,
    emptyMessage: s => s.youDontHaveAnyFavoritedAlbums,
    all: (api, settings) => api.getKKBoxAlbumsViewAll(settings),
  },
  favorite_tracks: {
    kind: 'tracks',
    title: s => s.favoriteTracksTitle,
    emptyMessage: s => s.youDontHaveAnyFavoritedTracks,
    all: (api, settings) => api.getKKBoxTracksViewAll(settings),
  },
}

const buildFromFragment = landingSectionBuilder(kkbox, kkboxSections)

export const KKBoxLandingPage = () => (
  <StreamingServiceLandingPage
    pageLabel="KKBoxLanding"
    brandName={kkbox.brandName}
    createPageState={core => new KKBoxLandingPageFragmentsNotifier(core)}
    buildFromFragment={buildFromFragment}
    tabs={[
      { list: 'forYouFragments', title: s => s.forYou, automationId: 'kkbox_tab_for_you' },
      { list: 'playlistsFragments', title: s => s.playlists, automationId: 'kkbox_tab_playlists' },
      {
        list: 'myLibraryFragments',
        title: s => s.myLibrary,
        automationId: 'kkbox_tab_my_library',
        isCollection: true,
      },
    ]}
  />
)
