/*
 * Puts together the Qobuz landing page: what sections its tabs have, the state that loads them,
 * and the filter by genre above them. tabs describes the sections, and
 * QobuzLandingPageFragmentsNotifier hands them to LandingPageState, which the tabs then read. The
 * genres button and the state do not know each other: the button stores the chosen ids in the
 * preferences, the state listens there and loads again. The offered genres arrive as a section
 * like the others, but are shown only through the button.
 */
import { di } from '#common/service_locator.ts'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { Loggers } from '#src/logging/logging_category.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { QobuzGenre } from '#src/records/genre_records.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import type { QobuzAlbumsCategory, QobuzPlaylistsCategory } from '#src/server_api/service_categories.ts'
import type { PageCore } from '#src/ui/page_states/multipart_page_state.ts'
import { OnFragment, PageFragment } from '#src/ui/page_states/page_fragments.ts'
import {
  hasItems,
  type LandingTabProps,
  LandingTabSections,
  StreamingServiceLandingPage,
} from '#src/ui/services/landing_page.tsx'
import { LandingPageState } from '#src/ui/services/landing_page_state.ts'
import { listSection, listSections, type StreamingService } from '#src/ui/services/landing_sections.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { GenresButton } from './genres_filter_menu.tsx'
import { genresReader } from './qobuz_genres.ts'
import { logReceived, qobuzLog } from './qobuz_log.ts'

/**
 * Shared by the album, playlist, artist and track sections below. The genres are not built from
 * it, which is why they spell out their full name themselves.
 */
const qobuz: StreamingService = {
  source: 'qobuz',
  page: 'page.qobuzlanding',
  brandName: s => s.qobuzBrandName,
  albumTileFormat: 'albumDateNameAndAttribution',
  playlistCaptionStyle: 'qobuz',
  fetchesArtists: true,
  // What there is of other genres would stay.
  clearsWhenEmpty: true,
  onReceived: logReceived,
}

// The service has no other names for most of these, in any language.

const albums = listSections(
  qobuz,
  'albums',
  (category: QobuzAlbumsCategory) => (api, settings, genreIds) =>
    api.getQobuzAlbumsViewAll(settings, category, genreIds),
)
/**
 * The category is fixed when a section is described; api, settings and genreIds come in only when
 * its whole list is asked for. Passing genreIds on keeps that list narrowed to the chosen genres.
 */
const playlists = listSections(
  qobuz,
  'playlists',
  (category: QobuzPlaylistsCategory) => (api, settings, genreIds) =>
    api.getQobuzPlaylistsViewAll(settings, category, genreIds),
)

function genres(): OnFragment {
  // The reader remembers the last list in order to log when it gets emptied, so it is made once
  // for the section and not anew for each answer.
  const read = genresReader()
  // The key "genres" is the one by which availableGenres asks for the list. Missing data is fine
  // here, as the reader makes an empty list of it.
  const build = ({ jsonData }: ResponseFragment) => new PageFragment('genres', read(jsonData))
  return new OnFragment('page.qobuzlanding.genres', build, { acceptsCached: false, buildWhenEmpty: true })
}

/**
 * A function and not a constant, because genres() holds a reader with a memory: each page state
 * gets its own, and none starts with what another page had last. The keys of the result are the
 * names by which the page picks the list of a tab.
 */
const tabs = () => ({
  newReleasesFragments: [
    albums('grand_selection_albums', () => 'Qobuz grand selection', 'grandSelection', {
      part: 'new_releases.qobuz_grand_selection',
    }),
    albums('still_trending_albums', () => 'Still trending', 'stillTrending', {
      part: 'new_releases.still_trending',
    }),
    albums('press_awards_albums', () => 'Press awards', 'pressAwards', { part: 'new_releases.press_awards' }),
    albums('top_albums_on_qobuz', () => 'Top albums on Qobuz', 'topAlbums', {
      part: 'new_releases.top_albums_on_qobuz',
    }),
  ],
  playlistsFragments: [
    playlists('playlists_new_releases', () => 'New releases', 'newReleases', {
      part: 'playlists.new_releases',
    }),
    playlists('playlists_focus', () => 'Focus', 'focus', { part: 'playlists.focus' }),
    playlists('playlists_listening_with', () => 'Listening with', 'listeningWith', {
      part: 'playlists.listening_with',
    }),
    playlists('playlists_label_stories', () => 'Label stories', 'labelStories', {
      part: 'playlists.label_stories',
    }),
    playlists('playlists_moods', () => 'Moods', 'moods', { part: 'playlists.moods' }),
    playlists('playlists_qobuz_artists', () => 'Qobuz artists', 'qobuzArtists', {
      part: 'playlists.qobuz_artists',
    }),
    playlists('playlists_events_and_media', () => 'Events and media', 'eventsAndMedia', {
      part: 'playlists.events_and_media',
    }),
    playlists('playlists_hifi_partners', () => 'Hi-Fi audio partners', 'hifiPartners', {
      part: 'playlists.hifi_audio_partners',
    }),
  ],
  tasteFragments: [
    albums('taste_ideal_discography', () => 'Ideal discography', 'idealDiscography', {
      part: 'taste.ideal_discography',
    }),
    albums('taste_qobuzissimes', () => 'Qobuzissimes', 'qobuzissimes', { part: 'taste.qobuzissimes' }),
  ],
  myQobuzFragments: [
    playlists('my_playlists', () => 'My playlists', 'myPlaylists', {
      part: 'my_qobuz.my_playlists',
      // The only playlist section with words for being empty, as these are the user's own.
      emptyMessage: s => s.youDontHaveAnyPlaylists,
    }),
    listSection(qobuz, 'my_favorite_artists', {
      kind: 'artists',
      part: 'my_qobuz.favorite_artists',
      title: s => s.favoriteArtistsTitle,
      emptyMessage: s => s.youDontHaveAnyFavoritedArtists,
      // Takes no genreIds, unlike albums and playlists: the whole list of artists does not depend
      // on the filter.
      all: (api, settings) => api.getQobuzArtistsViewAll(settings),
    }),
    albums('my_favorite_albums', () => 'Favorite albums', 'favoriteAlbums', {
      part: 'my_qobuz.favorite_albums',
    }),
    listSection(qobuz, 'my_favorite_tracks', {
      kind: 'tracks',
      part: 'my_qobuz.favorite_tracks',
      title: s => s.favoriteTracksTitle,
      emptyMessage: s => s.youDontHaveAnyFavoritedTracks,
      // Tracks are asked for without genreIds too, in the same way as the artists.
      all: (api, settings) => api.getQobuzTracksViewAll(settings),
    }),
  ],
  // No tab of its own: the page can be narrowed to them. Stored ones may no longer be offered.
  genres: [genres()],
})

/** The state of the page. It loads again whenever other genres are chosen. */
export class QobuzLandingPageFragmentsNotifier extends LandingPageState<
  keyof ReturnType<typeof tabs>,
  { genres: QobuzGenre[] }
> {
  /**
   * Has to stand before #genreIds, whose initial value reads it. Both are set only after super()
   * has returned, so nothing that the base constructor runs at once may touch them.
   */
  readonly #preferences = di.get(PreferencesManager).qobuzLandingPagePreferences
  /**
   * A copy of the ids for which the page was last loaded, to compare with later. Preferences
   * without any stored ids give an empty set, the same as an empty list.
   */
  #genreIds = new Set(this.#preferences.filterGenreIds)
  /**
   * An arrow function in a field, so that adding and removing the listener use the same function
   * with this bound to the state.
   */
  readonly #onPreferences = () => {
    const genreIds = new Set(this.#preferences.filterGenreIds)
    Loggers.landingPages.fine(
      () =>
        `QobuzLanding: _onQobuzPreferencesChanged current=${[...genreIds].join(',')} last=${[...this.#genreIds].join(',')}`,
    )
    // Sets are compared without regard to order: {a, b} and {b, a} leave nothing and do not load
    // again, while {a, b} and {b, c} leave {a, c} and do. Notices about other preferences end here
    // as well.
    if (genreIds.symmetricDifference(this.#genreIds).size === 0) return
    // Set before loading, so that another notice about the same genres during reload finds no
    // difference and does not start a second one.
    this.#genreIds = genreIds
    this.reload()
  }

  constructor(core: PageCore) {
    super(core, {
      pageName: 'QobuzLanding',
      tabs: tabs(),
      open: (api, settings) => api.getQobuzLandingPage(settings),
      log: qobuzLog,
    })
    // Added last, when the base and the fields are ready for a reload.
    this.#preferences.addListener(this.#onPreferences)
  }

  /** To which the page can be narrowed. */
  get availableGenres(): QobuzGenre[] {
    // Empty until the genres have arrived, which keeps the button disabled.
    return this.payload('genres', 'genres') ?? []
  }

  override dispose(): void {
    // Goes first, so that a change of the preferences can no longer reload a state that is being
    // disposed. The preferences would also hold on to the state otherwise.
    this.#preferences.removeListener(this.#onPreferences)
    super.dispose()
  }
}

type State = QobuzLandingPageFragmentsNotifier

/** A tab that can be narrowed to genres. */
function NarrowedTab(tab: LandingTabProps<keyof State['lists'], State>) {
  const { state, list } = tab
  // The values below are read straight from the state, so the tab is drawn again whenever it
  // notifies.
  useListenable(state)
  // Empty only once loading has ended without failure and no section has items. While loading or
  // after a failure the sections are shown instead, so the message about the filter does not
  // appear too early.
  const isEmpty = !(state.isLoading || state.loadFailed || state.lists[list].some(hasItems))
  return (
    <>
      <GenresButton genres={state.availableGenres} />
      {isEmpty ? (
        <BodyText bodyTextType="bodyText1" alignment="center" style={{ padding: 24 }}>
          No items matching your genres filter
        </BodyText>
      ) : (
        <LandingTabSections {...tab} />
      )}
    </>
  )
}

/**
 * Each list names a key of tabs(), and the genres have no entry here. The first three tabs use
 * NarrowedTab and so get the genres button; the last one, the user's collection, gives no Content
 * and goes without it.
 */
export const QobuzLandingPage = () => (
  <StreamingServiceLandingPage
    pageLabel="QobuzLanding"
    brandName={qobuz.brandName}
    automationIdPrefix="landing"
    createPageState={core => new QobuzLandingPageFragmentsNotifier(core)}
    tabs={[
      {
        list: 'newReleasesFragments',
        title: s => s.newReleases,
        automationId: 'qobuz_tab_new_releases',
        Content: NarrowedTab,
      },
      {
        list: 'playlistsFragments',
        title: s => s.playlists,
        automationId: 'qobuz_tab_playlists',
        Content: NarrowedTab,
      },
      {
        list: 'tasteFragments',
        title: () => 'Taste of Qobuz',
        automationId: 'qobuz_tab_taste',
        Content: NarrowedTab,
      },
      {
        list: 'myQobuzFragments',
        title: () => 'My Qobuz',
        automationId: 'qobuz_tab_my_qobuz',
        isCollection: true,
      },
    ]}
  />
)
