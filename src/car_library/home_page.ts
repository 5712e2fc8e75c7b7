import { KeptAnswers } from '#common/kept_answers.ts'
import { di } from '#common/service_locator.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { Mix } from '#src/records/mix_records.ts'
import { TarnEditorialPlaylistsData } from '#src/server_answers/sections/home_sections.ts'
import { AlbumsWithExtrasData, MixesData } from '#src/server_answers/sections/object_lists.ts'
import type { CarLibraryCore } from './car_library_core.ts'
import type { CarLibrarySurface } from './car_lists.ts'
import { pagePartsOf, partOf } from './page_parts.ts'

const log = Loggers.carPlayV2

const dailyMixes = 'page.home.your_daily_mixes'
const newReleases = 'page.home.new_releases_for_you'
const editorialPlaylists = 'page.home.tarn_editorial_playlists'

/** What each car shows of the page, and after how many milliseconds it gives the page up. */
const asked: Readonly<
  Record<CarLibrarySurface, { readonly wanted: readonly string[]; readonly patience: number }>
> = {
  androidAuto: { wanted: [newReleases, editorialPlaylists], patience: 20_000 },
  carPlay: { wanted: [dailyMixes, newReleases, editorialPlaylists], patience: 15_000 },
}

/** What the server has for the profile's home, as far as the car shows it. */
export interface CarHomePage {
  readonly mixes: readonly Mix[]
  readonly newReleaseIds: readonly string[]
  readonly editorialPlaylists: readonly Playlist[]
}

/** A car asks for each part of the page by itself, within this many milliseconds. */
const lasts = 5000

interface PagesOfCore {
  readonly answers: KeptAnswers<CarHomePage>
  /** The last one of each car and profile that had anything in it. */
  readonly filled: Map<string, CarHomePage>
}
const pages = new WeakMap<CarLibraryCore, PagesOfCore>()

/** Of the profile that is selected when the page comes. */
export async function readHomePage(core: CarLibraryCore, surface: CarLibrarySurface): Promise<CarHomePage> {
  const { profileId } = core.api
  const key = `${surface} ${profileId}`
  const { answers, filled } = pages.getOrInsertComputed(core, () => ({
    answers: new KeptAnswers(lasts),
    filled: new Map(),
  }))
  const page = await answers.get(key, () => load(core, surface))
  if (core.api.profileId !== profileId) {
    log.info('home-repo: home fetch was invalidated mid-flight; re-fetching for the current profile')
    return readHomePage(core, surface)
  }
  if (Object.values(page).some(things => things.length > 0)) filled.set(key, page)
  else if (filled.has(key)) log.warning('home-repo: fetch returned no home slices; keeping the previous page')
  // A server that has just started may have nothing to offer yet.
  return filled.get(key) ?? page
}

async function load(core: CarLibraryCore, surface: CarLibrarySurface): Promise<CarHomePage> {
  const page = core.api.getHomePage(di.get(PreferencesManager).browseSettings)
  const { wanted, patience } = asked[surface]
  const parts = await pagePartsOf(core, page, wanted, { mayLack: wanted, patience })
  const { mixes } = partOf(MixesData, parts, dailyMixes) ?? { mixes: [] }
  const { albums } = partOf(AlbumsWithExtrasData, parts, newReleases) ?? { albums: [] }
  const { playlists } = partOf(TarnEditorialPlaylistsData, parts, editorialPlaylists) ?? { playlists: [] }
  return {
    mixes,
    newReleaseIds: albums.map(({ albumId }) => albumId),
    editorialPlaylists: playlists.map(record => core.playlistManager.getOrCreatePlaylist(record)),
  }
}
