/*
 * Runs the recents lists against a test core with a virtual clock. Rows are put straight into the
 * store as if the server had sent them, while edits go through the manager or an album. The tests
 * then compare what the observables emit, mostly their last and complete list, and look at the
 * edits that are left to deliver.
 */
import { lastValueFrom, type Observable, toArray } from 'rxjs'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { delay } from '#common/clock.ts'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { RecentData } from '#src/database/recent_data.ts'
import { albumMetadata } from '#src/library/objects/testing/test_core.ts'
import { LibraryTestCore } from '#src/library/testing/library_test_core.ts'
import type { Recent } from '#src/server_answers/recent.ts'

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock(Date.UTC(2030, 0, 1)).install()
})
afterEach(() => time.restore())

/** As the server reports them, the first of them the newest. */
function store(core: LibraryTestCore, ...recents: (Partial<Recent> & { recentId: string })[]) {
  // Day 100 of January 2029 is 10 April, and each further row is a day older. All lie before the
  // clock's start in 2030, so whatever a test records is newer. The row's own fields come last and
  // override the defaults.
  const rows = recents.map((recent, index) =>
    RecentData.fromRecent({
      type: 'play',
      profileId: 'me',
      count: 1,
      time: new Date(Date.UTC(2029, 0, 100 - index)).toISOString(),
      ...recent,
    }),
  )
  core.store.box(RecentData).putMany(rows)
}

/**
 * Waits for the observable to complete, so it gives every list that was sent.
 */
const emissions = (recents: Observable<Recent[]>) => lastValueFrom(recents.pipe(toArray()))
const ids = async (recents: Observable<Recent[]>) =>
  (await emissions(recents)).at(-1)!.map(({ recentId }) => recentId)

test('lists each thing once, where it was last, and only what can be played', async () => {
  await using core = new LibraryTestCore()
  const { recentManager, profileManager } = core
  core.unavailableLocations.add('nas')
  await core.objects.storeObject('album', albumMetadata('gone', { locationId: 'nas' }))
  for (const id of ['a', 'c']) await core.objects.storeObject('album', albumMetadata(id))
  const album = (albumId: string) => ({ album: { albumId } })
  const track = (trackId: string) => ({ track: { trackId } })
  // Left out are 0, which can't be played; 2, a track without an album; 3, whose album came with
  // 1; 5, of another profile; 6, a search; 7, as genres aren't listed; and 8, which is about
  // nothing. Row 4 has no profile and so belongs to everybody.
  store(
    core,
    { recentId: '0', ...album('gone') },
    { recentId: '1', ...track('t'), ...album('a') },
    { recentId: '2', ...track('lonely') },
    { recentId: '3', ...album('a') },
    { recentId: '4', type: 'radio', artist: { artistId: 'x' }, profileId: undefined },
    { recentId: '5', ...album('b'), profileId: 'you' },
    { recentId: '6', type: 'search', ...album('b') },
    { recentId: '7', genre: { name: 'Jazz', parentGenre: undefined } },
    { recentId: '8' },
    { recentId: '9', ...album('c') },
  )
  expect(await ids(recentManager.getRecentlyPlayed())).toEqual(['1', '4', '9'])
  // The first round takes 0 and 1 and loses 0, so a second round has to fetch 4.
  expect(await ids(recentManager.getRecentlyPlayed({ n: 2 }))).toEqual(['1', '4'])
  // Without a profile, only recents that have none themselves remain.
  profileManager.selectedProfile = undefined
  expect(await ids(recentManager.getRecentlyPlayed())).toEqual(['4'])
})

test('while the server is away, albums that the phone does not know are waited for once', async () => {
  await using core = new LibraryTestCore()
  // Answers that the album is unknown, which counts as playable.
  vi.spyOn(core.objects, 'readObject').mockImplementation(() => delay(2000).then(() => undefined))
  store(
    core,
    ...Array.from({ length: 9 }, (_, index) => ({ recentId: `${index}`, album: { albumId: `${index}` } })),
  )
  // Not awaited here, because the answers come only once the clock is moved on.
  const listed = ids(core.recentManager.getRecentlyPlayed())
  // Enough for all nine when they are asked together; one after another would take 18000.
  await time.advance(2000)
  // If the list isn't ready, the race gives undefined and the test fails instead of hanging.
  expect(await Promise.race([listed, undefined])).toHaveLength(9)
})

test('searches are listed at once, and stay away once they are deleted', async () => {
  await using core = new LibraryTestCore()
  const { recentManager } = core
  const searches = async () => (await emissions(recentManager.getRecentSearches())).at(-1)!
  const words = ['old', 'abc', 'abcd']
  store(core, ...words.map((text, index) => ({ recentId: `${index + 1}`, type: 'search', text })))
  // The word "abc" is searched for twice, and its later time puts it before "xyz".
  for (const text of ['abc', 'xyz', 'abc']) {
    recentManager.recordTextSearch(text)
    // Gives each search a time of its own, so that the order is certain.
    await time.advance(1000)
  }
  recentManager.recordInstantSearchResult('composition', 'c')
  const found = await searches()
  // Three recents say "abc", two from edits and one stored, but it is listed once.
  expect(found.map(({ text, composition }) => text ?? composition)).toEqual([
    { compositionId: 'c' },
    'abc',
    'xyz',
    'old',
    'abcd',
  ])
  // The beginning comes first, and may be all there is.
  const firstFour = found.slice(0, 4)
  expect(await emissions(recentManager.getRecentSearches())).toEqual([firstFour, found])

  // This one came from an edit, yet the stored row with the same text has to vanish as well.
  recentManager.deleteRecent(found[1]!)
  recentManager.deleteRecent(found[3]!)
  // The undefined is the composition, which has no text.
  expect((await searches()).map(({ text }) => text)).toEqual([undefined, 'xyz', 'abcd'])
  // Both edits for "abc" are gone, and its deletion names 2, the id of the stored row.
  expect(core.deliver()).toMatchObject([
    { mutationType: 'recent', type: 'search', text: 'xyz', objectId: null },
    { mutationType: 'deleteRecent', recentId: '2' },
    { mutationType: 'recent', objectType: 'composition', objectId: 'c' },
    { mutationType: 'deleteRecent', recentId: '1' },
  ])
})

test('an album that is added to the library is recent, and deleting that leaves it there', async () => {
  await using core = new LibraryTestCore()
  const { recentManager } = core
  await core.objects.storeObject('album', albumMetadata('a'))
  const album = await core.objects.readObject('album', 'a')
  // Counts notifications; adding the album must cause exactly one.
  let news = 0
  recentManager.addListener(() => news++)
  album!.addToLibrary()
  expect(news).toBe(1)
  const [added] = (await emissions(recentManager.getRecentlyAdded())).at(-1)!
  expect(added).toMatchObject({ album: { albumId: 'a' }, type: 'add_to_library' })
  recentManager.deleteRecent(added!)
  expect(await ids(recentManager.getRecentlyAdded())).toEqual([])
  // The deletion hides the recent but leaves the edit that adds the album waiting.
  expect(core.store.box(PendingMutation).query({ dbMutationType: 'addToLibrary' }).count()).toBe(1)
})
