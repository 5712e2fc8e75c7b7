/*
 * Keeps the state of a genre's page and of a mood's page, with their sections written down as
 * plain data. Both classes do no more than hand the base class a name, a prefix, their lists and
 * the request that opens the page. The keys of the lists are also its type argument, so the two
 * cannot drift apart.
 */
import { AlbumsWithExtrasData, PlaylistsData, TracksData } from '#src/server_answers/sections/object_lists.ts'
import type { PageCore } from '#src/ui/page_states/multipart_page_state.ts'
import { LandingPageState, type SectionLine } from '#src/ui/services/landing_page_state.ts'

/**
 * `satisfies` checks the lines but keeps the exact keys. An annotation with the same type would
 * widen them to `string`, and a misspelt list would then compile.
 */
const genreLists = {
  genrePlaylistsFragments: [['new_playlists', 'genre_playlists', PlaylistsData]],
  genreAlbumsFragments: [['new_albums', 'genre_albums', AlbumsWithExtrasData]],
  genreTracksFragments: [['new_tracks', 'genre_tracks', TracksData]],
} satisfies Record<string, SectionLine[]>

export class TidalLandingGenrePageState extends LandingPageState<keyof typeof genreLists> {
  constructor(core: PageCore, genreName: string | undefined, genrePath: string) {
    super(core, {
      pageName: 'TidalLandingGenre',
      prefix: 'page.tidallanding.genre.',
      tabs: genreLists,
      open: (api, settings) => api.getTidalLandingGenrePage(settings, genreName, genrePath),
    })
  }
}

const moodLists = {
  moodPlaylistsFragments: [['playlists', 'mood_playlists', PlaylistsData]],
} satisfies Record<string, SectionLine[]>

export class TidalLandingMoodPageState extends LandingPageState<keyof typeof moodLists> {
  constructor(core: PageCore, moodName: string | undefined, moodPath: string) {
    super(core, {
      pageName: 'TidalLandingMood',
      prefix: 'page.tidallanding.mood.',
      tabs: moodLists,
      open: (api, settings) => api.getTidalLandingMoodPage(settings, moodName, moodPath),
    })
  }
}
