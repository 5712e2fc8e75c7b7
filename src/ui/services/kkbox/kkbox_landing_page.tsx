/*
 * Describes a landing page of three tabs and leaves the work to shared pieces: `LandingPageState`
 * is told how to open the page through the api, and `StreamingServiceLandingPage` is given that
 * state and the tabs to show. The keys of `tabs()` join the two, since each visible tab names its
 * group of sections by `list`. Texts are functions of the strings `s`, so they are looked up when
 * called and not when the module loads.
 */
import type { KKBoxPlaylistsCategory } from '#src/server_api/service_categories.ts'
import type { PageCore } from '#src/ui/page_states/multipart_page_state.ts'
import { StreamingServiceLandingPage } from '#src/ui/services/landing_page.tsx'
import { LandingPageState } from '#src/ui/services/landing_page_state.ts'
import {
  awaited,
  listSection,
  listSections,
  type StreamingService,
} from '#src/ui/services/landing_sections.tsx'
import { kkboxLog } from './kkbox_log.ts'

const kkbox: StreamingService = {
  source: 'kkbox',
  page: 'page.kkboxlanding',
  brandName: s => s.kkboxBrandName,
  // Albums, for example, get `section_header_more_kkbox_albums`, while tracks get no `more` id.
  automationIds: kind => (kind === 'tracks' ? {} : { more: `section_header_more_kkbox_${kind}` }),
  albumTileFormat: 'albumNameAndAttribution',
  playlistCaptionStyle: 'kkboxCurated',
}

/**
 * The category is bound first and the request is made later: `'newHits'` yields a function that,
 * given the api and the settings, calls `getKKBoxPlaylistsViewAll(settings, 'newHits')`.
 */
const playlists = listSections(
  kkbox,
  'playlists',
  (category: KKBoxPlaylistsCategory) => (api, settings) => api.getKKBoxPlaylistsViewAll(settings, category),
)

/**
 * Being a function, it gives each notifier arrays of its own. Within a section, the fields after
 * `...awaited` win over fields of the same name in it, so the spread has to stay first.
 */
const tabs = () => ({
  forYouFragments: [
    playlists('because_you_listened_to', s => s.becauseYouListenedTitle, 'becauseYouListened', {
      ...awaited,
      playlistCaptionStyle: 'kkboxBecauseYouListened',
    }),
    playlists('daily_picks_for_you', s => s.dailyPicksTitle, 'dailyPicks', {
      ...awaited,
      playlistCaptionStyle: 'kkboxDailyPicks',
    }),
  ],
  playlistsFragments: [
    playlists('new_hits_playlists', s => s.newHitsPlaylistsTitle, 'newHits'),
    playlists('sessions_playlists', s => s.sessionsPlaylistsTitle, 'sessions'),
    playlists('featured_playlists', s => s.featuredPlaylistsTitle, 'featured', awaited),
    playlists('genre_playlists', s => s.genrePlaylistsTitle, 'genre'),
    playlists('mood_playlists', s => s.moodPlaylistsTitle, 'mood'),
  ],
  myLibraryFragments: [
    playlists('favorite_playlists', s => s.favoritePlaylistsTitle, 'favoritePlaylists', {
      ...awaited,
      playlistCaptionStyle: 'standard',
      // The three library sections bring a text for when they are empty; the sections of the other
      // tabs name none.
      emptyMessage: s => s.youDontHaveAnyPlaylists,
    }),
    listSection(kkbox, 'favorite_albums', {
      ...awaited,
      kind: 'albums',
      title: s => s.favoriteAlbumsTitle,
      emptyMessage: s => s.youDontHaveAnyFavoritedAlbums,
      all: (api, settings) => api.getKKBoxAlbumsViewAll(settings),
    }),
    listSection(kkbox, 'favorite_tracks', {
      ...awaited,
      kind: 'tracks',
      title: s => s.favoriteTracksTitle,
      emptyMessage: s => s.youDontHaveAnyFavoritedTracks,
      all: (api, settings) => api.getKKBoxTracksViewAll(settings),
    }),
  ],
})

/** The state of the page. */
export class KKBoxLandingPageFragmentsNotifier extends LandingPageState<keyof ReturnType<typeof tabs>> {
  /**
   * The tab names in the type argument come from `tabs()` itself, so a group added there is known
   * to the state without a second list.
   */
  constructor(core: PageCore) {
    super(core, {
      pageName: 'KKBoxLanding',
      tabs: tabs(),
      open: (api, settings) => api.getKKBoxLandingPage(settings),
      log: kkboxLog,
    })
  }
}

export const KKBoxLandingPage = () => (
  <StreamingServiceLandingPage
    pageLabel="KKBoxLanding"
    brandName={kkbox.brandName}
    createPageState={core => new KKBoxLandingPageFragmentsNotifier(core)}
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
