/*
 * Keeps the state of a Tidal genre's page: three lists of one section each, for new playlists,
 * albums and tracks, and the request that opens the page.
 */
import { AlbumsWithExtrasData, PlaylistsData, TracksData } from '#src/server_answers/sections/object_lists.ts'
import type { PageCore } from '#src/ui/pages/multipart_page_state.ts'
import { LandingPageState, type SectionLine } from './landing_page_state.ts'

const tabs = {
  genrePlaylistsFragments: [['new_playlists', 'genre_playlists', PlaylistsData]],
  genreAlbumsFragments: [['new_albums', 'genre_albums', AlbumsWithExtrasData]],
  genreTracksFragments: [['new_tracks', 'genre_tracks', TracksData]],
} satisfies Record<string, SectionLine[]>

export class TidalLandingGenrePageState extends LandingPageState<keyof typeof tabs> {
  constructor(core: PageCore, genreName: string | undefined, genrePath: string) {
    super(core, {
      pageName: 'TidalLandingGenre',
      prefix: 'page.tidallanding.genre.',
      tabs,
      // The name may be undefined and is passed on even then; the path is required.
      open: (api, settings) => api.getTidalLandingGenrePage(settings, genreName, genrePath),
    })
  }
}
