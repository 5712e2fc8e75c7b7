/*
 * Sets out the four tabs of Tidal's landing page as data and keeps their state. A line holds two
 * names, the type for the section's data and sometimes a mark, and the constructor passes the
 * whole table on with the request that opens the page. Genres and moods have chip types of their
 * own; the other lines use the shared types for lists of objects.
 */
import {
  AlbumsWithExtrasData,
  ArtistsData,
  MixesData,
  PlaylistsData,
  TracksData,
} from '#src/server_answers/sections/object_lists.ts'
import type { PageCore } from '#src/ui/page_states/multipart_page_state.ts'
import { awaited, LandingPageState, type SectionLine } from '#src/ui/services/landing_page_state.ts'
import { TidalLandingGenreChips, TidalLandingMoodChips } from './tidal_landing_chips.ts'

/**
 * The two names are told apart by their place alone, as in `just_updated_playlists` before
 * `playlists_just_updated`. The first ones are unique over the whole table, the second ones are
 * not: `playlists_popular` is second in two tabs. `awaited` marks the opening line of three tabs,
 * while the collection has none.
 */
const tabs = {
  whatsNewFragments: [
    ['mixes_for_you', 'mixes_for_you', MixesData, awaited],
    ['recommended_new_tracks', 'recommended_new_tracks', TracksData],
    ['suggested_new_albums', 'suggested_new_albums', AlbumsWithExtrasData],
    ['playlists_popular', 'playlists_popular', PlaylistsData],
    ['history_mixes', 'history_mixes', MixesData],
    ['just_updated_playlists', 'playlists_just_updated', PlaylistsData],
  ],
  exploreFragments: [
    ['explore_genres', 'genres', TidalLandingGenreChips, awaited],
    ['hires_headphone_playlists', 'playlists_hires_headphone', PlaylistsData],
    ['staff_picks_albums', 'staff_picks_albums', AlbumsWithExtrasData],
    ['staff_picks_playlists', 'staff_picks_playlists', PlaylistsData],
    ['staff_picks_tracks', 'staff_picks_tracks', TracksData],
    ['explore_moods', 'moods', TidalLandingMoodChips],
    ['top_albums', 'top_albums', AlbumsWithExtrasData],
    ['top_tracks', 'top_tracks', TracksData],
    ['rising_albums', 'rising_albums', AlbumsWithExtrasData],
    ['rising_tracks', 'rising_tracks', TracksData],
  ],
  playlistsFragments: [
    ['playlists_new', 'playlists_new', PlaylistsData, awaited],
    ['playlists_staff_picks', 'playlists_staff_picks', PlaylistsData],
    ['playlists_popular_playlist_tab', 'playlists_popular', PlaylistsData],
    ['playlists_essential', 'playlists_essential', PlaylistsData],
  ],
  myCollectionFragments: [
    ['collection_favorite_artists', 'favorite_artists', ArtistsData],
    ['collection_favorite_albums', 'favorite_albums', AlbumsWithExtrasData],
    ['collection_favorite_tracks', 'favorite_tracks', TracksData],
  ],
} satisfies Record<string, SectionLine[]>

/**
 * The type argument comes from the table, so a new tab needs no second entry here.
 */
export class TidalLandingPageFragmentsNotifier extends LandingPageState<keyof typeof tabs> {
  constructor(core: PageCore) {
    super(core, {
      pageName: 'TidalLandingPage',
      prefix: 'page.tidallanding.',
      tabs,
      open: (api, settings) => api.getTidalLandingPage(settings),
    })
  }
}
