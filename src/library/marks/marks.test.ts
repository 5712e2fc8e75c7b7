/*
 * Checks the marks from the edit on an object to what is sent, and from stored rows and server
 * reports back to what is shown. The first test follows pending edits across a restart and a
 * delivery, the second switches profiles while marks are being read, and the third counts tracks
 * in a cached page. Where loading or storing isn't awaited, the expectations poll.
 */
import { expect, test } from 'vitest'
import { di } from '#common/service_locator.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { Favorite, LibraryItem } from '#src/database/marks.ts'
import { Album } from '#src/library/objects/album.ts'
import { albumMetadata, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { Track } from '#src/library/objects/track.ts'
import { LibraryTestCore } from '#src/library/testing/library_test_core.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { ResponseFragment } from '#src/records/response_fragment.ts'
import { PageCache } from '#src/server_answers/page_cache.ts'

const marksOf = ({ isFavorite, isBanned, isInLibrary }: Track) => ({ isFavorite, isBanned, isInLibrary })

test('marks show at once, survive a kill, and reach the server once and in order', async () => {
  await using core = new LibraryTestCore()
  const track = new Track(core, trackMetadata('t'))
  track.markAsFavorite()
  track.unMarkAsFavorite({ sync: false })
  track.markAsFavorite()
  track.markAsBanned()
  track.unMarkAsBanned()
  track.addToLibrary()
  const marks = { isFavorite: true, isBanned: false, isInLibrary: true }
  // Six edits but five synchronisations: the removal with `sync: false` is kept without asking for
  // one.
  expect([marksOf(track), core.syncs]).toEqual([marks, 5])

  // The new core starts without marks in memory, so what shows here must come from the stored
  // edits, the last one of each kind winning.
  await using later = await core.restarted()
  const again = new Track(later, trackMetadata('t'))
  expect(marksOf(again)).toEqual(marks)
  // The seventh edit is made during the delivery. It isn't among the six sent, and goes out with
  // the next one.
  const sent = later.deliver(() => again.unMarkAsFavorite())
  expect(sent.map(({ marker, mutationType }) => `${mutationType} ${marker}`)).toEqual([
    'addMarker favorite',
    'removeMarker favorite',
    'addMarker favorite',
    'addMarker banned',
    'removeMarker banned',
    'addMarker library',
  ])
  // What the server now reports doesn't undo what was edited meanwhile.
  later.favoriteManager.addFavorite('me', again.toObjectId())
  later.libraryManager.addToLibrary(undefined, again.toObjectId())
  // The favourite stays `false` because the pending removal hides the synced `true` just reported.
  expect(marksOf(again)).toEqual({ isFavorite: false, isBanned: false, isInLibrary: true })
  expect(later.deliver()).toHaveLength(1)
  expect(later.deliver()).toEqual([])
})

test('each profile has its own marks', async () => {
  await using core = new LibraryTestCore()
  const favorites = core.store.box(Favorite)
  favorites.putMany([
    new Favorite({ profileId: 'me', objectId: 'mine' }),
    new Favorite({ profileId: 'you', objectId: 'yours' }),
    new Favorite({ profileId: undefined, objectId: 'ours' }),
  ])
  // Only another profile has a library item, so `hasLibraryItems` must be false for `me`.
  core.store.box(LibraryItem).put(new LibraryItem({ profileId: 'you', objectId: 'yours' }))
  await core.load()
  const { favoriteManager, libraryManager, profileManager } = core
  const shown = () => ['mine', 'yours', 'ours'].filter(id => favoriteManager.isFavorite(id))
  const { hasLibraryItems } = libraryManager
  expect([shown(), hasLibraryItems]).toEqual([['mine', 'ours'], false])

  // The first answer comes too late.
  profileManager.selectedProfile = undefined
  profileManager.notifyListeners()
  profileManager.selectedProfile = { profileId: 'you' }
  profileManager.notifyListeners()
  // Reported while the store is still being read, this has to survive the load: `loadState` lays
  // such news over the stored rows, which give `you` only `yours` and `ours`.
  favoriteManager.addFavorite('you', { objectId: 'mine', objectType: 'album' })
  favoriteManager.addFavorite('me', { objectId: 'theirs', objectType: 'album' })
  await expect.poll(shown).toEqual(['mine', 'yours', 'ours'])
  await expect.poll(() => libraryManager.hasLibraryItems).toBe(true)
  expect(favoriteManager.isFavorite('theirs')).toBe(false)

  profileManager.selectedProfile = undefined
  expect(() => new Album(core, albumMetadata()).markAsFavorite()).toThrow('No profile is selected')
})

test('the tracks of a library are counted in the stored list, which may have no more than what is sorted', async () => {
  di.registerSingleton(PreferencesManager, new PreferencesManager(new Preferences()))
  await using core = new LibraryTestCore()
  await core.load()
  const count = () => core.libraryManager.libraryTracksCount()
  // No page is stored yet, which gives undefined and not 0.
  expect(await count()).toBeUndefined()
  const headers = { 'x-tarnhaus-fragment-type': ['page.trackbrowser.items.sorted.name'] }
  // Has to be built from the same parameters as in `libraryTracksCount`, or the count would look
  // under another key.
  const key = PageCache.cacheKey('/pages/trackbrowser', { profileId: 'me', browseSettings: {}, version: 2 })
  const store = (list: object) => {
    const part = new ResponseFragment({}, { headers, body: Buffer.from(JSON.stringify(list)) })
    new PageCache(core).cachePage(key, [part])
  }
  store({ primarySort: ['a', 'b', 'c'], fallbackSort: ['d', 'e'] })
  await expect.poll(count).toBe(5)
  store({ primarySort: ['a', 'b', 'c'] })
  await expect.poll(count).toBe(3)
})
