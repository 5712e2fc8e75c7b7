import { KeptAnswers } from '#common/kept_answers.ts'
import { di } from '#common/service_locator.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { Mix } from '#src/records/mix_records.ts'
import { TarnEditorialPlaylistsData } from '#src/server_answers/sections/home_sections.ts'
import { AlbumsWithExtrasData, MixesData } from '#src/server_answers/sections/object_lists.ts'
import type { CarLibraryCore } from './car_library_core.ts'
import { pagePartsOf, partOf } from './page_parts.ts'

const log = Loggers.carPlayV2

const dailyMixes = 'page.home.your_daily_mixes'
const newReleases = 'page.home.new_releases_for_you'
const editorialPlaylists = 'page.home.tarn_editorial_playlists'

/** What the server has for the profile's home, as far as cars show it. */
export interface CarHomePage {
  readonly mixes: readonly Mix[]
  readonly newReleaseIds: readonly string[]
  readonly editorialPlaylists: readonly Playlist[]
}

/** A car asks for each part of the page by itself, within this many milliseconds. */
const lasts = 5000

interface PagesOfCore {
  readonly answers: KeptAnswers<CarHomePage>
  /** The last one of each profile that had anything in it. */
  readonly filled: Map<string, CarHomePage>
}
const pages = new WeakMap<CarLibraryCore, PagesOfCore>()

/** Of the profile that is selected when the page comes. */
export async function readHomePage(core: CarLibraryCore): Promise<CarHomePage> {
  const { profileId } = core.api
  const { answers, filled } = pages.getOrInsertComputed(core, () => ({
    answers: new KeptAnswers(lasts),
    filled: new Map(),
  }))
  const page = await answers.get(profileId, () => load(core))
  if (core.api.profileId !== profileId) {
    log.info('home-repo: home fetch was invalidated mid-flight; re-fetching for the current profile')
    return readHomePage(core)
  }
  if (Object.values(page).some(things => things.length > 0)) filled.set(profileId, page)
  else if (filled.has(profileId))
    log.warning('home-repo: fetch returned no home slices; keeping the previous page')
  // A server that has just started may have nothing to offer yet.
  return filled.get(profileId) ?? page
}

async function load(core: CarLibraryCore): Promise<CarHomePage> {
  const page = core.api.getHomePage(di.get(PreferencesManager).browseSettings)
  const wanted = [dailyMixes, newReleases, editorialPlaylists]
  const parts = await pagePartsOf(core, page, wanted, { mayLackParts: true })
  const { mixes } = partOf(MixesData, parts, dailyMixes) ?? { mixes: [] }
  const { albums } = partOf(AlbumsWithExtrasData, parts, newReleases) ?? { albums: [] }
  const { playlists } = partOf(TarnEditorialPlaylistsData, parts, editorialPlaylists) ?? { playlists: [] }
  return {
    mixes,
    newReleaseIds: albums.map(({ albumId }) => albumId),
    editorialPlaylists: playlists.map(record => core.playlistManager.getOrCreatePlaylist(record)),
  }
}
