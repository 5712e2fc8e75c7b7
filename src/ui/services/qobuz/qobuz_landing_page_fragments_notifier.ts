/*
 * Keeps the state of the Qobuz landing page, from a table of its sections and two listeners. The
 * one on the preferences loads the page again when other genres are chosen. The one on the state
 * itself takes chosen genres that are no longer offered out of the preferences, and that change
 * comes back through the first listener.
 */
import * as z from 'zod'
import { di } from '#common/service_locator.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { QobuzGenre } from '#src/records/genre_records.ts'
import {
  AlbumsData,
  ArtistsData,
  PlaylistsData,
  TracksData,
} from '#src/server_answers/sections/object_lists.ts'
import type { PageCore } from '#src/ui/page_states/multipart_page_state.ts'
import { LandingPageState, type SectionLine } from '#src/ui/services/landing_page_state.ts'

/** Anything but a list is none. */
const QobuzGenres = z
  .object({ genres: z.unknown() })
  .transform(({ genres }) => (Array.isArray(genres) ? genres : []))
  .pipe(z.array(QobuzGenre))

/**
 * Each line gives the part of the page below the prefix, the key of the section, the schema of its
 * data and, if needed, options of its own. Part and key have to be written separately, as neither
 * follows from the other: new_releases.press_awards goes with press_awards_albums. With satisfies
 * the names of the lists stay exact, and the class takes its type from them.
 */
const tabs = {
  newReleasesFragments: [
    ['new_releases.qobuz_grand_selection', 'grand_selection_albums', AlbumsData],
    ['new_releases.still_trending', 'still_trending_albums', AlbumsData],
    ['new_releases.press_awards', 'press_awards_albums', AlbumsData],
    ['new_releases.top_albums_on_qobuz', 'top_albums_on_qobuz', AlbumsData],
  ],
  playlistsFragments: [
    ['playlists.new_releases', 'playlists_new_releases', PlaylistsData],
    ['playlists.focus', 'playlists_focus', PlaylistsData],
    ['playlists.listening_with', 'playlists_listening_with', PlaylistsData],
    ['playlists.label_stories', 'playlists_label_stories', PlaylistsData],
    ['playlists.moods', 'playlists_moods', PlaylistsData],
    ['playlists.qobuz_artists', 'playlists_qobuz_artists', PlaylistsData],
    ['playlists.events_and_media', 'playlists_events_and_media', PlaylistsData],
    ['playlists.hifi_audio_partners', 'playlists_hifi_partners', PlaylistsData],
  ],
  tasteFragments: [
    ['taste.ideal_discography', 'taste_ideal_discography', AlbumsData],
    ['taste.qobuzissimes', 'taste_qobuzissimes', AlbumsData],
  ],
  myQobuzFragments: [
    ['my_qobuz.my_playlists', 'my_playlists', PlaylistsData],
    ['my_qobuz.favorite_artists', 'my_favorite_artists', ArtistsData],
    ['my_qobuz.favorite_albums', 'my_favorite_albums', AlbumsData],
    ['my_qobuz.favorite_tracks', 'my_favorite_tracks', TracksData],
  ],
  // No tab of its own: the page can be narrowed to them. Stored ones may no longer be offered.
  genres: [['genres', 'genres', QobuzGenres, { acceptsCached: false, clearsWhenEmpty: false }]],
} satisfies Record<string, SectionLine[]>

/** Loads again whenever other genres are chosen. */
export class QobuzLandingPageFragmentsNotifier extends LandingPageState<keyof typeof tabs> {
  readonly #preferences = di.get(PreferencesManager).qobuzLandingPagePreferences
  /**
   * What the page was last loaded for. Reads #preferences, so it must stay below it.
   */
  #genreIds = new Set(this.#preferences.filterGenreIds)
  readonly #onPreferences = () => {
    const genreIds = new Set(this.#preferences.filterGenreIds)
    // Nothing in only one of the sets means the same genres, in whatever order, and no reload.
    if (genreIds.symmetricDifference(this.#genreIds).size === 0) return
    this.#genreIds = genreIds
    this.reload()
  }
  /** Nobody could take back a genre that is no longer offered. */
  readonly #forgetUnoffered = () => {
    const offered = new Set(this.availableGenres.map(({ id }) => id))
    const kept = this.#preferences.filterGenreIds.filter(id => offered.has(id))
    // Without offered genres, as before the first answer, nothing is dropped; otherwise the whole
    // choice would be lost at each start. Stored a, b, c with a and b offered keeps two of three
    // and is written back. #onPreferences then sets #genreIds to those two, so the next notice
    // finds 2 < 2 false and the writing ends.
    if (offered.size > 0 && kept.length < this.#genreIds.size) this.#preferences.filterGenreIds = kept
  }

  constructor(core: PageCore) {
    super(core, {
      pageName: 'QobuzLanding',
      prefix: 'page.qobuzlanding.',
      tabs,
      options: { clearsWhenEmpty: true },
      open: (api, settings) => api.getQobuzLandingPage(settings),
    })
    this.#preferences.addListener(this.#onPreferences)
    // The state listens to itself, since the offered genres are known only when a section has
    // arrived.
    this.addListener(this.#forgetUnoffered)
  }

  /** To which the page can be narrowed. */
  get availableGenres(): QobuzGenre[] {
    // The list has a single section, as the table has one line for it. Until it arrives there is
    // no payload, and the answer is an empty list.
    const [section] = this.lists.genres
    return (section?.payload as QobuzGenre[] | undefined) ?? []
  }

  override dispose(): void {
    // The preferences hold this listener, so it is removed here, before the state is disposed, and
    // no later choice can reload it.
    this.#preferences.removeListener(this.#onPreferences)
    super.dispose()
  }
}
