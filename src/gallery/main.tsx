/*
 * Starts a gallery with pages for the application's views and its design system. The imports bring
 * lists of pages, which are joined into one array for startGallery. The environment is loaded
 * first, then the preferences are registered, and only then does the gallery start, so that its
 * pages find both in place.
 */
import { di } from '#common/service_locator.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { designSystemPages } from '#src/design_system/gallery/pages.ts'
import { loadEnvironment } from '#src/environment/env_config.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { browserPages } from '#src/ui/browsers/gallery.tsx'
import { pagePieces } from '#src/ui/controls/gallery.tsx'
import { downloadPages } from '#src/ui/downloads/gallery.tsx'
import { focusPages } from '#src/ui/focus/gallery.tsx'
import { homePages } from '#src/ui/home/gallery.tsx'
import { playerPages } from '#src/ui/now_playing/gallery_of_player.tsx'
import { queuePages } from '#src/ui/now_playing/gallery_of_queue.tsx'
import { menuPages } from '#src/ui/object_menus/gallery.tsx'
import { albumPages } from '#src/ui/object_pages/gallery_of_albums.tsx'
import { artistPages } from '#src/ui/object_pages/gallery_of_artist_pages.tsx'
import { genreAndWorkPages } from '#src/ui/object_pages/gallery_of_genres_and_works.tsx'
import { playlistHeadPages } from '#src/ui/object_pages/gallery_of_playlist_heads.tsx'
import { showPages } from '#src/ui/object_pages/gallery_of_shows.tsx'
import { objectPages } from '#src/ui/objects/gallery.tsx'
import { pagePages } from '#src/ui/pages/gallery.tsx'
import { promptPages } from '#src/ui/prompts/gallery.tsx'
import { statusPages } from '#src/ui/prompts/gallery_of_status.tsx'
import { benchmarkPages } from '#src/ui/scrolling/gallery.tsx'
import { searchPages } from '#src/ui/search/gallery.tsx'
import { servicePages } from '#src/ui/services/gallery.tsx'
import { serviceThingPages } from '#src/ui/services/gallery_of_pages.tsx'
import { settingsPages } from '#src/ui/settings/gallery.tsx'
import { soundDashboardPages } from '#src/ui/sound/dashboard/gallery.tsx'
import { soundDrawerPages } from '#src/ui/sound/drawers/gallery.tsx'
import { equalizerPages } from '#src/ui/sound/equalizer/gallery.tsx'
import { headphonePages } from '#src/ui/sound/headphones/gallery.tsx'
import { signalPathPages } from '#src/ui/sound/signal_path/gallery.tsx'
import { galleryPages } from '#toolkit/gallery/pages.ts'
import { startGallery } from '#toolkit/gallery/start_gallery.tsx'

/**
 * The variable holds text, so "5000" becomes the number 5000. The default of 4380 counts only when
 * the variable is unset.
 */
const port = Number(process.env.LUMO_PORT ?? 4380)
// Everything below waits for this. The imported modules have already run by now, so what they do
// while loading can't count on it.
await loadEnvironment()
// Has to come before the gallery starts: a page that asks the locator for a PreferencesManager
// gets this one.
di.registerSingleton(PreferencesManager, new PreferencesManager(new Preferences()))
/**
 * The lists are handed over in this order. A new list of pages has to be spread here to be part of
 * the gallery.
 */
const { address } = await startGallery(port, [
  ...pagePages,
  ...pagePieces,
  ...objectPages,
  ...playlistHeadPages,
  ...promptPages,
  ...statusPages,
  ...searchPages,
  ...servicePages,
  ...serviceThingPages,
  ...browserPages,
  ...focusPages,
  ...albumPages,
  ...artistPages,
  ...showPages,
  ...genreAndWorkPages,
  ...menuPages,
  ...downloadPages,
  ...homePages,
  ...playerPages,
  ...queuePages,
  ...settingsPages,
  ...soundDrawerPages,
  ...equalizerPages,
  ...headphonePages,
  ...soundDashboardPages,
  ...signalPathPages,
  ...benchmarkPages,
  ...designSystemPages,
  ...galleryPages,
])
// The address is the one that startGallery gives back, not one put together from the port.
console.log(`The gallery is at ${address}`)
