/*
 * Takes one cache from its first object to its disposal, using small classes that offer just what
 * the cache calls on. Time moves by hand through the test app, so the throttled second notice
 * comes when asked for.
 */
import { expect, test } from 'vitest'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { CoreObjectCache } from './core_object_cache.ts'

const app = givenTestApp()

class Album {
  readonly id: string
  constructor(id: string) {
    this.id = id
  }
  outdate() {}
}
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
  // Three objects make one burst: listeners hear at the first and once more after 100 ms, so 2
  // changes and not 3.
  for (const object of [album, track, new Album('2')]) cache.cacheObject(object)
  await app.time.advance(100)
  expect([cache.readObject(Album, '1'), cache.readObject(Track, '1'), changes]).toEqual([album, track, 2])
  cache.updateAvailability(true)
  expect(track.isAvailable).toBe(true)

  cache.awaitObject('3')
  cache.awaitObject('3')
  cache.stopAwaitingObject('3')
  // Two waits less one stop leave a count of 1.
  expect(cache.isAwaited('3')).toBe(true)
  cache.stopAwaitingObject('3')
  cache.stopAwaitingObject('3')
  expect(cache.isAwaited('3')).toBe(false)
  cache.dispose()
  cache.cacheObject(new Album('4'))
  expect(cache.readObject(Album, '4')).toBeUndefined()
})
