import { di } from '#common/service_locator.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { TarnEditorialPlaylistsData } from '#src/server_answers/sections/home_sections.ts'
import { AlbumsWithExtrasData } from '#src/server_answers/sections/object_lists.ts'
import type { CarLibraryCore } from './car_library_core.ts'
import { pagePartsOf, partOf } from './page_parts.ts'

const newReleases = 'page.home.new_releases_for_you'
const editorialPlaylists = 'page.home.tarn_editorial_playlists'

/** What the server has for the profile's home, as far as cars show it. */
export interface CarHomePage {
  readonly newReleaseIds: readonly string[]
  readonly editorialPlaylists: readonly Playlist[]
}

export async function readHomePage(core: CarLibraryCore): Promise<CarHomePage> {
  const page = core.api.getHomePage(di.get(PreferencesManager).browseSettings)
  const parts = await pagePartsOf(core, page, [newReleases, editorialPlaylists])
  const { albums } = partOf(AlbumsWithExtrasData, parts, newReleases) ?? { albums: [] }
  const { playlists } = partOf(TarnEditorialPlaylistsData, parts, editorialPlaylists) ?? { playlists: [] }
  return {
    newReleaseIds: albums.map(({ albumId }) => albumId),
    editorialPlaylists: playlists.map(record => core.playlistManager.getOrCreatePlaylist(record)),
  }
}
