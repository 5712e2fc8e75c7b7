import { type ReactNode, useState } from 'react'
import { useS } from '#src/l10n/localizations.tsx'
import type { PlaylistsData } from '#src/server_answers/sections/object_lists.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { MenuButtonsAtEdge } from '#src/ui/menus/context_menu_button.tsx'
import { ViewAllRow } from '#src/ui/object_pages/view_all_page.tsx'
import { PlaylistRow } from '#src/ui/objects/playlists/playlist_row.tsx'
import { PlaylistTile } from '#src/ui/objects/playlists/playlist_tile.tsx'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import { DetailPageHeaderSliver } from '#src/ui/pages/headers/page_headers.tsx'
import { StandardScrollViewPageBody } from '#src/ui/pages/page_body.tsx'
import { NoContentIndicator } from '#src/ui/pages/page_messages.tsx'
import type { BuildFromFragment } from '#src/ui/pages/page_sections.tsx'
import { SliverTabletTileGrid } from '#src/ui/sections/tablet_tile_grid.tsx'
import { LandingTabSections } from '#src/ui/services/landing_page.tsx'
import { landingSectionBuilder } from '#src/ui/services/landing_sections.tsx'
import { View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { chipPageTitle } from './chip_page_title.ts'
import { TidalLandingGenrePageState, TidalLandingMoodPageState } from './tidal_chip_page_states.ts'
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

const genreSections = (path: string, genre: string) =>
  landingSectionBuilder(tidal, {
    genre_playlists: {
      kind: 'playlists',
      title: s => s.newPlaylistsTitle,
      superTitle: s => s.tidalBrandName,
      fullTitle: s => s.newGenrePlaylistsTitle(genre),
      all: (api, settings) => api.getTidalGenrePlaylists(settings, path),
    },
    genre_albums: {
      kind: 'albums',
      title: s => s.newAlbumsTitle,
      fullTitle: s => s.newGenreAlbumsTitle(genre),
      all: (api, settings) => api.getTidalGenreAlbums(settings, path),
    },
    genre_tracks: {
      kind: 'tracks',
      title: s => s.newTracksTitle,
      fullTitle: s => s.newGenreTracksTitle(genre),
      all: (api, settings) => api.getTidalGenreTracks(settings, path),
    },
  })

/** What is new in a genre of the service. */
export function TidalGenrePage({ path, name }: TidalChipPageProps) {
  const s = useS()
  const title = chipPageTitle(name, path) ?? s.genre
  const [buildFromFragment] = useState(() => genreSections(path, title))
  return (
    <BasePage
      pageLabel="TidalGenre"
      createPageState={core => new TidalLandingGenrePageState(core, name, path)}
    >
      {state => (
        <Body title={title}>
          {(['genrePlaylistsFragments', 'genreAlbumsFragments', 'genreTracksFragments'] as const).map(
            list => (
              <LandingTabSections
                key={list}
                state={state}
                list={list}
                buildFromFragment={buildFromFragment}
              />
            ),
          )}
        </Body>
      )}
    </BasePage>
  )
}

const buildMood: BuildFromFragment = ({ payload }) => <MoodPlaylists {...(payload as PlaylistsData)} />

/** The playlists for a mood. */
export function TidalMoodPage({ path, name }: TidalChipPageProps) {
  const s = useS()
  return (
    <BasePage pageLabel="TidalMood" createPageState={core => new TidalLandingMoodPageState(core, name, path)}>
      {state => (
        <Body title={chipPageTitle(name, path) ?? s.mood}>
          <LandingTabSections state={state} list="moodPlaylistsFragments" buildFromFragment={buildMood} />
        </Body>
      )}
    </BasePage>
  )
}

function MoodPlaylists({ playlists: data }: PlaylistsData) {
  const s = useS()
  const { playlistManager } = useCore()
  const { isWideScreen } = useAppUiConfiguration()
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
