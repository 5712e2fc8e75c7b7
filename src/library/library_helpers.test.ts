/*
 * Exercises small helpers of the library: the object cache, tag expansion, storage locations,
 * shared links, address joining and de-duplication. The app set up at the top serves them all: the
 * cache test moves its clock, and the link test depends on its base address. Otherwise each test
 * builds its own objects, so none relies on what another left behind.
 */
import { mkdtempSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { uniqueBy } from '#common/unique_by.ts'
import { UrlHelpers } from '#common/url_paths.ts'
import { directories } from '#platform/files/files.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { LocationData } from '#src/database/location_data.ts'
import { openStore } from '#src/database/open_store.ts'
import { CoreObjectCache } from './core_object_cache.ts'
import { LinkSharingService } from './link_sharing_service.ts'
import { LocationManager } from './location_manager.ts'
import { TagFilterExpander } from './tag_filter_expander.ts'

const app = givenTestApp({ LINK_SHARING_BASE_URL: 'https://share.test/' })

class Album {
  readonly id: string
  constructor(id: string) {
    this.id = id
  }
}
/**
 * Being an Album too, a Track with the same id shows that the cache goes by the exact class: a
 * lookup that accepted subclasses could hand out the track for the album.
 */
class Track extends Album {
  isAvailable = false
  updateAvailability(hasConnectivity: boolean) {
    this.isAvailable = hasConnectivity
  }
}

test('the cache keeps one object for each kind and id, and tells of a burst twice', async () => {
  const cache = new CoreObjectCache()
  let changes = 0
  cache.addListener(() => changes++)
  const [album, track] = [new Album('1'), new Track('1')]
  for (const object of [album, track, new Album('2')]) cache.cacheObject(object)
  await app.time.advance(100)
  // Three objects were added without a pause, yet the listener has counted 2 calls once the clock
  // has moved on by 100.
  expect([cache.readObject(Album, '1'), cache.readObject(Track, '1'), changes]).toEqual([album, track, 2])
  cache.updateAvailability(true)
  expect(track.isAvailable).toBe(true)

  // Waits are counted for each id. After two calls, one stop still leaves '3' awaited, and `clear`
  // in between drops the objects but not the count. The last stop is one more than there were
  // waits, and must do no harm.
  cache.awaitObject('3')
  cache.awaitObject('3')
  cache.clear()
  cache.stopAwaitingObject('3')
  expect([cache.isAwaited('3'), cache.readObject(Album, '1')]).toEqual([true, undefined])
  cache.stopAwaitingObject('3')
  cache.stopAwaitingObject('3')
  expect(cache.isAwaited('3')).toBe(false)
  cache.dispose()
  // A disposed cache takes nothing in any more, so an object that arrives late can't be found in
  // it.
  cache.cacheObject(album)
  expect(cache.readObject(Album, '1')).toBeUndefined()
})

test('tags cover what the server says, or else what was tagged', () => {
  const item = (objectType: string, objectId: string) => ({ objectType, objectId, imageUri: undefined })
  // The first tag has an expansion, so its own item counts for nothing. The second has none, so
  // its items stand in for it.
  const tags = [
    {
      items: [item('album', 'not this')],
      expansion: { albumIds: ['a'], artistIds: [], composerIds: ['c'], trackIds: ['t'], compositionIds: [] },
    },
    { items: [item('artist', 'b'), item('album', 'd'), item('track', 't')], expansion: undefined },
  ]
  // 'c' comes from the expansion. 'b' was tagged as an artist, and without an expansion it counts
  // as a composer as well.
  expect([...TagFilterExpander.expand(tags, 'composer')]).toEqual(['c', 'b'])
  // Both tags yield 't', which the set holds once. Neither the composer 'c' nor the artist 'b'
  // gets in here.
  expect([...TagFilterExpander.expandMany(tags)].sort()).toEqual(['a', 'd', 't'])
  expect(TagFilterExpander.expandMany([]).size).toBe(0)
})

test('a storage location is available unless the server says otherwise', async () => {
  const store = await openStore(mkdtempSync(join(directories.database, 'store-')))
  const locations = new LocationManager(store)
  // As long as no location is known at all, even an unknown id counts as available.
  expect(locations.isAvailable('any')).toBe(true)
  store.box(LocationData).put(new LocationData({ locationId: '1', name: 'NAS', isAvailable: false }))
  locations.loadLocations()
  // Once one location has been loaded, an id that isn't among them is unavailable, just like one
  // that is marked so.
  expect(['1', 'any'].map(id => locations.isAvailable(id))).toEqual([false, false])
  store.box(LocationData).put(new LocationData({ locationId: '2', name: 'Disk', isAvailable: true }))
  locations.loadLocations()
  expect(['1', '2'].map(id => locations.isAvailable(id))).toEqual([false, true])
  store.close()
})

test('each shared link is another one', async () => {
  const service = new LinkSharingService()
  const links = [1, 2].map(() => service.getShareableLink({ objectType: 'album', objectId: '47:1' }))
  const [first, second] = await Promise.all(links)
  expect(first).toMatch(/^https:\/\/share\.test\/album\/47:1\?linkId=[0-9a-f-]{36}$/)
  expect(second).not.toBe(first)
})

// Slashes where the two parts meet shrink to one, and a missing one is added, even if one part is
// empty. Only two empty parts stay empty, without a slash.
test.each([
  ['base//', '//api', 'base/api'],
  ['', 'token', '/token'],
  ['', '', ''],
  ['base', '', 'base/'],
])('%o and %o make the address %o', (base, path, address) =>
  expect(UrlHelpers.combine(base, path)).toBe(address),
)

// The key is the first letter: 'a2' has the key of 'a1' and is dropped, and the order stays.
test('the first of each key is kept', () =>
  expect(uniqueBy(['a1', 'b1', 'a2'], text => text[0])).toEqual(['a1', 'b1']))
