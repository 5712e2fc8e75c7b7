/*
 * Builds the pages that a genre and a mood open, both from a path and a name that may be missing.
 * The page component creates its state with these two, the state brings the request for the page
 * and its sections, and `LandingTabSections` draws one list of them below a shared header. The
 * genre page goes through three lists, one for each kind of object. The mood page has a single
 * list, whose section is drawn by `MoodPlaylists`.
 */
import type { ReactNode } from 'react'
import { useS } from '#src/l10n/localizations.tsx'
import { PlaylistsData } from '#src/server_answers/sections/object_lists.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { MenuButtonsAtEdge } from '#src/ui/menus/context_menu_button.tsx'
import { ViewAllRow } from '#src/ui/object_pages/view_all_page.tsx'
import { PlaylistRow } from '#src/ui/objects/playlists/playlist_row.tsx'
import { PlaylistTile } from '#src/ui/objects/playlists/playlist_tile.tsx'
import type { PageCore } from '#src/ui/page_states/multipart_page_state.ts'
import { sectionsOf } from '#src/ui/page_states/page_fragments.ts'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import { DetailPageHeaderSliver } from '#src/ui/pages/headers/page_headers.tsx'
import { StandardScrollViewPageBody } from '#src/ui/pages/page_body.tsx'
import { NoContentIndicator } from '#src/ui/pages/page_messages.tsx'
import { SliverTabletTileGrid } from '#src/ui/sections/tablet_tile_grid.tsx'
import { LandingTabSections } from '#src/ui/services/landing_page.tsx'
import { LandingPageState } from '#src/ui/services/landing_page_state.ts'
import { listSection, type Text } from '#src/ui/services/landing_sections.tsx'
import { View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { chipPageTitle } from './chip_page_title.ts'
import { tidal } from './tidal_landing_page.tsx'

export interface TidalChipPageProps {
  /** Of the genre or mood at the service. */
  path: string
  name: string | undefined
}

const Body = ({ title, children }: { title: string; children: ReactNode }) => (
  <StandardScrollViewPageBody
    header={
      <DetailPageHeaderSliver
        title={title}
        superTitle={useS().tidalBrandName}
        fadesTitle={false}
        automationIdPrefix="landing"
      />
    }
  >
    <View style={{ height: 16 }} />
    {children}
  </StandardScrollViewPageBody>
)

/**
 * A function rather than a constant, since the requests need the path and the full titles need the
 * genre. `titleOf` takes the texts as an argument because its fallback is a localized text, which
 * the constructor of the state doesn't have at hand.
 */
const genreLists = (path: string, titleOf: Text) => ({
  genrePlaylistsFragments: [
    listSection(tidal, 'genre_playlists', {
      kind: 'playlists',
      part: 'genre.new_playlists',
      title: s => s.newPlaylistsTitle,
      superTitle: s => s.tidalBrandName,
      fullTitle: s => s.newGenrePlaylistsTitle(titleOf(s)),
      all: (api, settings) => api.getTidalGenrePlaylists(settings, path),
    }),
  ],
  genreAlbumsFragments: [
    listSection(tidal, 'genre_albums', {
      kind: 'albums',
      part: 'genre.new_albums',
      title: s => s.newAlbumsTitle,
      fullTitle: s => s.newGenreAlbumsTitle(titleOf(s)),
      all: (api, settings) => api.getTidalGenreAlbums(settings, path),
    }),
  ],
  genreTracksFragments: [
    listSection(tidal, 'genre_tracks', {
      kind: 'tracks',
      part: 'genre.new_tracks',
      title: s => s.newTracksTitle,
      fullTitle: s => s.newGenreTracksTitle(titleOf(s)),
      all: (api, settings) => api.getTidalGenreTracks(settings, path),
    }),
  ],
})

export class TidalLandingGenrePageState extends LandingPageState<keyof ReturnType<typeof genreLists>> {
  constructor(core: PageCore, genreName: string | undefined, genrePath: string) {
    // Without a name, the path `genres/hip_hop` gives the title "Hip Hop": its last part that
    // isn't empty is split at the underscore, and each word gets a capital. A path such as `/`
    // gives nothing, so the general text `s.genre` steps in.
    super(core, {
      pageName: 'TidalLandingGenre',
      tabs: genreLists(genrePath, s => chipPageTitle(genreName, genrePath) ?? s.genre),
      // The server gets the name as it came, perhaps undefined, and not the title worked out from
      // the path.
      open: (api, settings) => api.getTidalLandingGenrePage(settings, genreName, genrePath),
    })
  }
}

/** What is new in a genre of the service. */
export function TidalGenrePage({ path, name }: TidalChipPageProps) {
  const s = useS()
  // The array of names sets the order of the lists on the page. `as const` keeps them as literals,
  // which `list` needs to match the keys of the state.
  return (
    <BasePage
      pageLabel="TidalGenre"
      createPageState={core => new TidalLandingGenrePageState(core, name, path)}
    >
      {state => (
        <Body title={chipPageTitle(name, path) ?? s.genre}>
          {(['genrePlaylistsFragments', 'genreAlbumsFragments', 'genreTracksFragments'] as const).map(
            list => (
              <LandingTabSections key={list} state={state} list={list} />
            ),
          )}
        </Body>
      )}
    </BasePage>
  )
}

export class TidalLandingMoodPageState extends LandingPageState<'moodPlaylistsFragments'> {
  constructor(core: PageCore, moodName: string | undefined, moodPath: string) {
    // This may come before `super` because it doesn't touch `this`. Unlike the genre's sections it
    // has no request for a longer list: what the page's answer holds is what `MoodPlaylists`
    // shows.
    const playlists = sectionsOf(tidal.page)(
      'mood_playlists',
      PlaylistsData,
      data => <MoodPlaylists {...data} />,
      { part: 'mood.playlists' },
    )
    super(core, {
      pageName: 'TidalLandingMood',
      tabs: { moodPlaylistsFragments: [playlists] },
      open: (api, settings) => api.getTidalLandingMoodPage(settings, moodName, moodPath),
    })
  }
}

/** The playlists for a mood. */
export function TidalMoodPage({ path, name }: TidalChipPageProps) {
  const s = useS()
  return (
    <BasePage pageLabel="TidalMood" createPageState={core => new TidalLandingMoodPageState(core, name, path)}>
      {state => (
        <Body title={chipPageTitle(name, path) ?? s.mood}>
          <LandingTabSections state={state} list="moodPlaylistsFragments" />
        </Body>
      )}
    </BasePage>
  )
}

/**
 * The hooks stand above the first return, so that their number stays the same between renders when
 * the list turns empty or the window changes its width, as React demands.
 */
function MoodPlaylists({ playlists: data }: PlaylistsData) {
  const s = useS()
  const { playlistManager } = useCore()
  const { isWideScreen } = useAppUiConfiguration()
  // Tiles and rows take playlist objects, not the records of the answer. Both views look into this
  // array by index, and the `!` there holds as long as they ask for indexes below the length they
  // were given.
  const playlists = data.map(playlist => playlistManager.getOrCreatePlaylist(playlist))
  if (playlists.length === 0) return <NoContentIndicator message={s.noItemsToDisplay} />
  if (isWideScreen)
    return (
      <SliverTabletTileGrid
        itemCount={playlists.length}
        itemBuilder={(index, size) => (
          <PlaylistTile playlist={playlists[index]!} size={size} useCollage={false} captionStyle="tidal" />
        )}
      />
    )
  return (
    <MenuButtonsAtEdge>
      <LazyList
        count={playlists.length}
        estimatedRowExtent={88}
        render={index => (
          <ViewAllRow>
            <PlaylistRow
              playlist={playlists[index]!}
              useCollage={false}
              showType
              automationId="playlist_row"
            />
          </ViewAllRow>
        )}
      />
    </MenuButtonsAtEdge>
  )
}
