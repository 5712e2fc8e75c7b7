/*
 * Tells the shared landing page state which sections stand under which of three tabs, which data
 * class goes with each, and which api call opens the page. The class adds no behavior of its own
 * beyond these options.
 */
import { AlbumsData, PlaylistsData, TracksData } from '#src/server_answers/sections/object_lists.ts'
import type { PageCore } from '#src/ui/page_states/multipart_page_state.ts'
import { awaited, LandingPageState, type SectionLine } from '#src/ui/services/landing_page_state.ts'

/**
 * `satisfies` checks the lines but keeps the literal keys, so `keyof typeof tabs` is the three tab
 * names; annotating the constant as a `Record<string, SectionLine[]>` would widen that to
 * `string`.
 */
const tabs = {
  forYouFragments: [
    ['because_you_listened_to', 'because_you_listened_to', PlaylistsData, awaited],
    ['daily_picks_for_you', 'daily_picks_for_you', PlaylistsData, awaited],
  ],
  playlistsFragments: [
    ['new_hits_playlists', 'new_hits_playlists', PlaylistsData],
    ['sessions_playlists', 'sessions_playlists', PlaylistsData],
    ['featured_playlists', 'featured_playlists', PlaylistsData, awaited],
    ['genre_playlists', 'genre_playlists', PlaylistsData],
    ['mood_playlists', 'mood_playlists', PlaylistsData],
  ],
  myLibraryFragments: [
    ['favorite_playlists', 'favorite_playlists', PlaylistsData, awaited],
    ['favorite_albums', 'favorite_albums', AlbumsData, awaited],
    ['favorite_tracks', 'favorite_tracks', TracksData, awaited],
  ],
} satisfies Record<string, SectionLine[]>

export class KKBoxLandingPageFragmentsNotifier extends LandingPageState<keyof typeof tabs> {
  constructor(core: PageCore) {
    super(core, {
      pageName: 'KKBoxLanding',
      prefix: 'page.kkboxlanding.',
      tabs,
      open: (api, settings) => api.getKKBoxLandingPage(settings),
    })
  }
}
