import { BodyText } from '#src/design_system/controls/styled_text.tsx'
import type { QobuzAlbumsCategory, QobuzPlaylistsCategory } from '#src/server_api/service_categories.ts'
import { GenresButton } from '#src/ui/menus/genres_filter_menu.tsx'
import {
  hasItems,
  type LandingTabProps,
  LandingTabSections,
  StreamingServiceLandingPage,
} from '#src/ui/services/landing_page.tsx'
import {
  type LandingSection,
  type LandingSections,
  landingSectionBuilder,
  type StreamingService,
} from '#src/ui/services/landing_sections.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { QobuzLandingPageFragmentsNotifier } from './qobuz_landing_page_fragments_notifier.ts'

const qobuz: StreamingService = {
  source: 'qobuz',
  brandName: s => s.qobuzBrandName,
  albumTileFormat: 'albumDateNameAndAttribution',
  playlistCaptionStyle: 'qobuz',
}

// The service has no other names for most of these, in any language.

const albums = (title: string, category: QobuzAlbumsCategory): LandingSection => ({
  kind: 'albums',
  title: () => title,
  all: (api, settings, genreIds) => api.getQobuzAlbumsViewAll(settings, category, genreIds),
})
const playlists = (title: string, category: QobuzPlaylistsCategory): LandingSection => ({
  kind: 'playlists',
  title: () => title,
  all: (api, settings, genreIds) => api.getQobuzPlaylistsViewAll(settings, category, genreIds),
})

export const qobuzSections: LandingSections = {
  grand_selection_albums: albums('Qobuz grand selection', 'grandSelection'),
  still_trending_albums: albums('Still trending', 'stillTrending'),
  press_awards_albums: albums('Press awards', 'pressAwards'),
  top_albums_on_qobuz: albums('Top albums on Qobuz', 'topAlbums'),

  playlists_new_releases: playlists('New releases', 'newReleases'),
  playlists_focus: playlists('Focus', 'focus'),
  playlists_listening_with: playlists('Listening with', 'listeningWith'),
  playlists_label_stories: playlists('Label stories', 'labelStories'),
  playlists_moods: playlists('Moods', 'moods'),
  playlists_qobuz_artists: playlists('Qobuz artists', 'qobuzArtists'),
  playlists_events_and_media: playlists('Events and media', 'eventsAndMedia'),
  playlists_hifi_partners: playlists('Hi-Fi audio partners', 'hifiPartners'),

  taste_ideal_discography: albums('Ideal discography', 'idealDiscography'),
  taste_qobuzissimes: albums('Qobuzissimes', 'qobuzissimes'),

  my_playlists: { ...playlists('My playlists', 'myPlaylists'), emptyMessage: s => s.youDontHaveAnyPlaylists },
  my_favorite_artists: {
    kind: 'artists',
    title: s => s.favoriteArtistsTitle,
    emptyMessage: s => s.youDontHaveAnyFavoritedArtists,
    all: (api, settings) => api.getQobuzArtistsViewAll(settings),
  },
  my_favorite_albums: albums('Favorite albums', 'favoriteAlbums'),
  my_favorite_tracks: {
    kind: 'tracks',
    title: s => s.favoriteTracksTitle,
    emptyMessage: s => s.youDontHaveAnyFavoritedTracks,
    all: (api, settings) => api.getQobuzTracksViewAll(settings),
  },
}

type State = QobuzLandingPageFragmentsNotifier

/** A tab that can be narrowed to genres. */
function NarrowedTab(tab: LandingTabProps<keyof State['lists'], State>) {
  const { state, list } = tab
  useListenable(state)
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

const buildFromFragment = landingSectionBuilder(qobuz, qobuzSections)

export const QobuzLandingPage = () => (
  <StreamingServiceLandingPage
    pageLabel="QobuzLanding"
    brandName={qobuz.brandName}
    automationIdPrefix="landing"
    createPageState={core => new QobuzLandingPageFragmentsNotifier(core)}
    buildFromFragment={buildFromFragment}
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
