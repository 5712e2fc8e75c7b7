/*
 * Checks `PageCache` against a temporary store: what the key of a page contains, that a new page
 * replaces the old one, that long pages stored in the background keep their order with reads,
 * shorter pages and clearing, and which pages a rebuild removes. Other tests let it fetch albums
 * and browsers from a faked server. The last ones send answers that deny what the library or the
 * downloads have, and expect the stored page to outlast them while that is so. The background
 * queue is switched on for the whole class, so a test that enables it disables it at its end.
 */
import { finalize, from, lastValueFrom, mergeAll, type Observable, throwError, toArray } from 'rxjs'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { HttpContent } from '#src/connectivity/http/http_content.ts'
import { ServerResponse } from '#src/connectivity/services/server_response.ts'
import type { IsolateConnectivityReader } from '#src/connectivity/workers/isolate_connectivity_reader.ts'
import { CachedMultipartPage } from '#src/database/cached_multipart_page.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { LongPagePart } from '#src/database/long_page_part.ts'
import { LibraryItem } from '#src/database/marks.ts'
import { Profile } from '#src/database/profile.ts'
import { StoreBackgroundOpQueueManager } from '#src/database/store_background_op_queue_manager.ts'
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import { ResponseFragment } from '#src/records/response_fragment.ts'
import type { TaskContext } from '#src/tasks/task_context.ts'
import { loggablePageKey, PageCache } from './page_cache.ts'

let stored: ReturnType<typeof temporaryStore>
let cache: PageCache
beforeEach(() => {
  stored = temporaryStore()
  cache = new PageCache(stored)
})
afterEach(() => stored[Symbol.dispose]())

const fragmentOf = (type: string, json: unknown = {}) =>
  new ResponseFragment(
    {},
    { headers: { 'x-tarnhaus-fragment-type': [type] }, body: Buffer.from(JSON.stringify(json)) },
  )
/**
 * Of these four only `page.a` and `object.album` end up in the cache; the initial fragment and
 * `other` are there to be left out.
 */
const page = [ResponseFragment.initial, fragmentOf('page.a'), fragmentOf('object.album'), fragmentOf('other')]
const noPage = [new ResponseFragment({}, undefined, { isFailure: true })]

/** A server that answers each path with these fragments, or with a page. */
function serverWith(answers: Record<string, Observable<ResponseFragment>> = {}) {
  const asked: string[] = []
  const textOf = (path: string, content?: HttpContent) => `${path} ${Buffer.from(content!.body)}`
  const connectivity = {
    pages: {
      post: (path: string, content?: HttpContent) => {
        asked.push(textOf(path, content))
        return answers[path] ?? from(page)
      },
    },
    requests: {
      post: async (path: string, content?: HttpContent) => {
        asked.push(textOf(path, content))
        // The track list and the metadata request both get this body; from the former come the ids
        // t1 and t2 that the latter asks for.
        const body = Buffer.from('{"tracks":[{"trackId":"t1"},{"trackId":"t2"}]}')
        return new ServerResponse(200, { 'content-type': 'application/json' }, body)
      },
    },
  } as unknown as IsolateConnectivityReader
  return { asked, connectivity }
}
/**
 * Reads the store itself and not through the cache, so a page that still waits in the background
 * queue doesn't show.
 */
const keys = () =>
  stored.store
    .box(CachedMultipartPage)
    .getAll()
    .map(({ key }) => key)

// Browse settings and the local time stay out of the key, so a page is found again when they
// differ. Focus criteria are reduced to a mere `focus: true`, put last, whatever they contain.
test.each([
  [{ albumId: '1', profileId: 'p', browseSettings: {} }, '{"albumId":"1","profileId":"p"}'],
  [{ localTime: 'now', profileId: 'p' }, '{"profileId":"p"}'],
  [{ focusCriteria: { a: 1 }, version: 3 }, '{"version":3,"focus":true}'],
])('the key of %j says what was asked for', (parameters, key) =>
  expect(PageCache.cacheKey('/pages/x', parameters)).toBe(`/pages/x/${key}`),
)

test('a key is logged without what was typed', () => {
  // The quotes and the backslash are escaped in the key's JSON. The redaction has to read past
  // them to the quote that really ends the text, or a piece of it would be logged.
  const key = PageCache.cacheKey('/pages/x', { q: 'a "b"\\', textFilter: 'c', profileId: 'p' })
  expect(loggablePageKey(key)).toBe('/pages/x/{"q":"<redacted>","textFilter":"<redacted>","profileId":"p"}')
})

test('a page takes the place of the older one, and everyone who reads it has all of it', async () => {
  const key = PageCache.cacheKey('/pages/x', {})
  for (const type of ['page.old', 'page.new']) cache.cachePage(key, [fragmentOf(type), fragmentOf('page.b')])
  const read = (await cache.readPageWithStream(key))!
  // Two subscriptions to the same observable must each get the page from its beginning; a stream
  // used up by the first would leave the second with nothing.
  for (let listener = 0; listener < 2; listener++) {
    const fragments = await lastValueFrom(read.pipe(toArray()))
    expect(fragments.map(({ type, isFromCache }) => [type, isFromCache])).toEqual([
      ['page.new', true],
      ['page.b', true],
    ])
  }
  expect(keys()).toEqual([key])
  expect([cache.isCached('/pages/x', {}), cache.isCached('/pages/y', {})]).toEqual([true, false])
  expect(await cache.readPageWithStream('l')).toBeUndefined()
})

test('what would take long to store is stored in the background', async () => {
  StoreBackgroundOpQueueManager.enable()
  const storedBy = async (cache: PageCache) => {
    const read = await cache.readPageWithStream('long')
    return read && (await lastValueFrom(read)).jsonData
  }
  for (const letter of ['a', 'b', 'b']) {
    const text = letter.repeat(600_000)
    cache.cachePage('long', [fragmentOf('page.long', text)])
    // Right after `cachePage` the first page isn't in the store yet; in the later rounds the key
    // is there from the round before.
    expect(keys()).toEqual(letter === 'a' ? [] : ['long'])
    // What is read comes after what was stored before.
    expect(await storedBy(cache)).toBe(text)
  }
  // As another thread does.
  const other = new PageCache(stored)
  // `cache` itself last stored the b's. It has to notice that the other instance has written
  // since, and not answer from what it remembers.
  const text = 'c'.repeat(600_000)
  other.cachePage('long', [fragmentOf('page.long', text)])
  for (const each of [other, cache]) expect(await storedBy(each)).toBe(text)
  await StoreBackgroundOpQueueManager.disable()
})

test('a long page that is still being stored overtakes neither a shorter one nor the end of all pages', async () => {
  StoreBackgroundOpQueueManager.enable()
  const cacheLong = () => cache.cachePage('a', [fragmentOf('page.long', 'a'.repeat(600_000))])
  // Nobody waits for this one, so it may still be on its way to the store when the short page for
  // the same key comes.
  cacheLong()
  cache.cachePage('a', [fragmentOf('page.short')])
  const read = await cache.readPageWithStream('a')
  expect((await lastValueFrom(read!)).type).toBe('page.short')
  cacheLong()
  // A long page is pending again here; were it written after the clearing, it would reappear.
  await cache.clear()
  expect(await cache.readPageWithStream('a')).toBeUndefined()
  await StoreBackgroundOpQueueManager.disable()
})

test('of a long page only those lists are written that have changed, and they go with it', async () => {
  StoreBackgroundOpQueueManager.enable()
  const parts = stored.store.box(LongPagePart)
  const fragments = (played: string) =>
    Object.entries({ name: 'ä', played, small: 's' }).map(([list, letter]) =>
      fragmentOf(`page.${list}`, letter.repeat(list === 'small' ? 1 : 600_000)),
    )
  const read = async (from: PageCache) => {
    const all = await lastValueFrom((await from.readPageWithStream('long'))!.pipe(toArray()))
    return all.map(({ jsonData }) => String(jsonData).slice(0, 1)).join('')
  }
  cache.cachePage('long', fragments('a'))
  expect(await read(cache)).toBe('äas')
  const [name, played] = parts.getAll().map(({ id }) => id)
  cache.cachePage('long', fragments('b'))
  expect([await read(cache), await read(new PageCache(stored))]).toEqual(['äbs', 'äbs'])
  // `name` keeps its row, while `played` gets a new one with the next id: rows 1 and 2 would
  // become 1 and 3. Writing both again would change the first id as well. `small` has no row of
  // its own.
  expect(parts.getAll().map(({ id }) => id)).toEqual([name, played! + 1])
  await cache.clear()
  expect(parts.count()).toBe(0)
  // What was known of it isn't taken for what is there.
  cache.cachePage('long', fragments('b'))
  // After the clearing both long lists have to be written again although their text is the one
  // last stored; pointing to the removed rows would leave the page without them.
  expect(await read(cache)).toBe('äbs')
  await StoreBackgroundOpQueueManager.disable()
})

test('a rebuild ends with the pages that it has not renewed', () => {
  cache.cachePage('renewed', [])
  cache.cachePage('orphan', [])
  const generation = cache.incrementRebuildGeneration()
  cache.cachePage('renewed', [])
  // The elements are evaluated from left to right, so `keys()` sees the store after the removal.
  // `renewed` was cached again after the generation rose to 1 and stays; `orphan` is older and is
  // the one counted.
  expect([generation, cache.removeEntriesOlderThan(generation), keys()]).toEqual([1, 1, ['renewed']])
  expect(cache.incrementRebuildGeneration()).toBe(2)
})

test('all pages of a path can be forgotten', async () => {
  StoreBackgroundOpQueueManager.enable()
  // One path begins with the other, so forgetting has to match the whole path and not just its
  // first letters.
  for (const path of ['/pages/a', '/pages/ab']) cache.cachePage(PageCache.cacheKey(path, { q: 'x' }), page)
  await cache.forget('/pages/a')
  expect(keys()).toEqual(['/pages/ab/{"q":"x"}'])
  await StoreBackgroundOpQueueManager.disable()
})

test('a long page that the server confirms while a rebuild runs outlasts it', async () => {
  StoreBackgroundOpQueueManager.enable()
  const visit = async () => {
    cache.cachePage('long', [fragmentOf('page.long', 'a'.repeat(600_000))])
    await cache.readPageWithStream('long')
  }
  await visit()
  const generation = cache.incrementRebuildGeneration()
  await visit()
  // The second visit brings the same text. Even if none of it has to be written again, the page
  // must count as renewed, or the rebuild would remove it.
  expect([cache.removeEntriesOlderThan(generation), keys()]).toEqual([0, ['long']])
  await StoreBackgroundOpQueueManager.disable()
})

test("an album is kept with its tracks' metadata", async () => {
  const { asked, connectivity } = serverWith()
  await PageCache.cacheAlbumPage('a', { sort: 1 }, connectivity, 'p', stored.store)
  // The browse settings go to the server with each request but are missing from the keys below.
  // The track list yields the ids for the metadata and isn't kept under a key.
  expect(asked).toEqual([
    '/pages/album {"albumId":"a","profileId":"p","browseSettings":{"sort":1}}',
    '/albums/a/tracks {"browseSettings":{"sort":1}}',
    '/metadata {"objectIds":["t1","t2"],"browseSettings":{"sort":1}}',
  ])
  expect(keys()).toEqual([
    '/pages/album/{"albumId":"a","profileId":"p"}',
    '/metadata/{"objectIds":["t1","t2"]}',
  ])
  const read = await cache.readPageWithStream(keys()[0]!)
  const fragments = await lastValueFrom(read!.pipe(toArray()))
  expect(fragments.map(({ type }) => type)).toEqual(['page.a', 'object.album'])
})

const cacheBrowsers = (connectivity: IsolateConnectivityReader, enableFocus: boolean) =>
  PageCache.cacheBrowserPages.run(
    { store: stored.store, connectivity, getLoggerByName: () => ({ info() {} }) } as unknown as TaskContext,
    { browseSettings: {}, enableFocus, profileId: 'p' },
  )

test('all browsers are kept as they ask for their pages', async () => {
  await cacheBrowsers(serverWith().connectivity, true)
  // With focus the track browser is kept in version 2 as well as 3, and genres have no version.
  // Sorted, since the order of the rows doesn't matter here.
  expect(keys().sort()).toEqual([
    '/pages/albumbrowser/{"profileId":"p","version":3}',
    '/pages/artistbrowser/{"profileId":"p","version":3}',
    '/pages/composerbrowser/{"profileId":"p","version":3}',
    '/pages/compositionbrowser/{"profileId":"p","version":3}',
    '/pages/genrebrowser/{"profileId":"p"}',
    '/pages/trackbrowser/{"profileId":"p","version":2}',
    '/pages/trackbrowser/{"profileId":"p","version":3}',
  ])
})

test.each([
  ['has no page', from(noPage)],
  ['breaks off', throwError(() => new Error('broken'))],
])('the task fails when the server %s, and the old page stays', async (_, answer) => {
  // With focus disabled the album browser asks for version 2, so this is the very page that a
  // successful attempt would have replaced.
  const key = '/pages/albumbrowser/{"profileId":"p","version":2}'
  cache.cachePage(key, [fragmentOf('page.old')])
  const { connectivity } = serverWith({ '/pages/albumbrowser': answer })
  await expect(cacheBrowsers(connectivity, false)).rejects.toThrow()
  const [first] = stored.store.box(CachedMultipartPage).query({ key }).findFirst()!.fragments
  expect(first?.type).toBe('page.old')
})

test('the browsers are asked for one after the other: a slow server would answer them all too late', async () => {
  let [open, most] = [0, 0]
  const post = () => {
    most = Math.max(most, ++open)
    // The promise makes the answer come later. Fragments that came at once would end each request
    // before the next began, and `most` would be 1 even for requests made together.
    return from(Promise.resolve(page)).pipe(
      mergeAll(),
      finalize(() => open--),
    )
  }
  await cacheBrowsers({ pages: { post } } as unknown as IsolateConnectivityReader, true)
  expect([keys().length, most]).toEqual([7, 1])
})

/** What is kept under a key: of each part its type, and whether it says anything. */
async function keptUnder(key: string): Promise<string[]> {
  const read = await cache.readPageWithStream(key)
  const parts = read ? await lastValueFrom(read.pipe(toArray())) : []
  // Drops the first two words of the type: `page.album.info` becomes `info`, and `page.not_found`
  // an empty text. So a stored denial gives a list with one empty text, but no page at all an
  // empty list.
  return parts.map(({ type, isEmpty }) => `${type?.split('.').slice(2).join('.')}${isEmpty ? ' -' : ''}`)
}
const notFound = fragmentOf('page.not_found')

test.each([
  [
    'in the library',
    () => stored.store.box(LibraryItem).put(new LibraryItem({ objectId: 'a', profileId: 'somebody' })),
  ],
  [
    'downloaded',
    () =>
      stored.store
        .box(DownloadableEntity)
        .put(new DownloadableEntity({ objectId: 'a', objectType: 'album', dbStatus: 'completed' })),
  ],
])('the page of an album that is %s stays, though anyone may say that there is none', async (_, have) => {
  const question = { albumId: 'a', profileId: 'p' }
  const key = PageCache.cacheKey('/pages/album', question)
  const whole = ['info', 'tracks', 'review'].map(name => fragmentOf(`page.album.${name}`))
  // Three ways to deny an album: saying so, sending its parts without content, and sending `info`
  // while `tracks` isn't even named.
  const denials = [
    [notFound],
    ['info', 'tracks', 'review'].map(name => fragmentOf(`page.album.${name}`, null)),
    [whole[0]!],
  ]
  // Marks are looked up for the profiles in the store, so the one of `somebody` counts only once
  // that profile is there, though the question comes from `p`.
  stored.store.box(Profile).put(new Profile({ profileId: 'somebody', name: '' }))
  const visited = PageCache.cacheKey('/pages/album', { ...question, profileId: 'q' })
  // The album isn't known yet. This page has `info` and `tracks` and is kept without the denial at
  // its end; the next one is nothing but a denial and is believed for now.
  cache.cachePage(visited, [...whole, notFound])
  cache.cachePage(key, [notFound])
  have()
  expect(await keptUnder(visited)).toEqual(['info', 'tracks', 'review'])
  // Now that the album is known, the denial stored earlier no longer passes for a page.
  expect(cache.isCached('/pages/album', question)).toBe(false)
  await cache.clear()
  for (const denial of denials) {
    const { connectivity } = serverWith({ '/pages/album': from(denial) })
    // Whoever wants to keep the page has to try again.
    await expect(PageCache.cacheAlbumPage('a', {}, connectivity, 'p', stored.store)).rejects.toThrow()
    cache.cachePage(key, denial)
    expect(await keptUnder(key)).toEqual([])
  }
  cache.cachePage(key, [...whole, notFound])
  expect(cache.isCached('/pages/album', question)).toBe(true)
  for (const denial of denials) cache.cachePage(key, denial)
  expect(await keptUnder(key)).toEqual(['info', 'tracks', 'review'])
  stored.store.box(LibraryItem).removeAll()
  stored.store.box(DownloadableEntity).removeAll()
  cache.cachePage(key, [notFound])
  expect(await keptUnder(key)).toEqual([''])
})

test.each([3, 50_000])('a library of %d albums is listed for as long as it has one of them', async count => {
  // Another thread sees short lists a little later.
  if (count > 3) StoreBackgroundOpQueueManager.enable()
  const key = PageCache.cacheKey('/pages/albumbrowser', { profileId: 'p', version: 3 })
  const part = (name: string, json: unknown = { primarySort: ids, fallbackSort: [] }) =>
    fragmentOf(`page.albumbrowser.items.${name}`, json)
  const ids = Array.from({ length: count }, (_, index) => `47:1:album-${index}`)
  const marks = stored.store.box(LibraryItem)
  // Of the listed albums only the last is marked. `someOf` asks for 1000 ids at a time, so among
  // 50,000 it is found in the fiftieth batch, which starts at index 49,000. `47:1:new` isn't in
  // the list and says nothing about it.
  marks.putMany([ids.at(-1)!, '47:1:new'].map(objectId => new LibraryItem({ objectId, profileId: 'p' })))
  const names = ['sorted.title', 'sorted.date', 'filter']
  const nothing = names.map(name => part(name, null))
  cache.cachePage(
    key,
    names.map(name => part(name)),
  )
  expect(await keptUnder(key)).toEqual(names.map(name => `items.${name}`))
  // The third answer has one list and denies the others: the one sent is taken, and the denied
  // ones are filled from the store.
  for (const denial of [nothing, [notFound], [part('sorted.title'), ...nothing.slice(1)]]) {
    cache.cachePage(key, denial)
    expect(await keptUnder(key)).toEqual(names.map(name => `items.${name}`))
  }
  // A server may give up an order.
  cache.cachePage(key, [part('sorted.title'), part('filter')])
  expect(await keptUnder(key)).toEqual(['items.sorted.title', 'items.filter'])
  // Others still have them.
  marks.removeAll()
  // Marks of another profile don't count for a list of `p`, whereas the page of an album stays for
  // the sake of any stored profile.
  marks.putMany(ids.slice(0, 3).map(objectId => new LibraryItem({ objectId, profileId: 'somebody else' })))
  cache.cachePage(key, nothing)
  await expect.poll(() => keptUnder(key)).toEqual(names.map(name => `items.${name} -`))
  await StoreBackgroundOpQueueManager.disable()
})

test('an artist is listed for as long as an album is there: a song on a compilation is not enough, but for composers', async () => {
  const listOf = (browser: string, json: unknown) => [fragmentOf(`page.${browser}.items.sorted.name`, json)]
  const keyOf = (browser: string) => PageCache.cacheKey(`/pages/${browser}`, { profileId: 'p' })
  const browsers = ['artistbrowser', 'composerbrowser']
  const afterDenial = async () => {
    for (const browser of browsers) cache.cachePage(keyOf(browser), listOf(browser, null))
    return (await Promise.all(browsers.map(browser => keptUnder(keyOf(browser))))).flat()
  }
  // No track album is set, so `haveAlbumBy` takes these for albums; the compilation is given no
  // main artist.
  const albumOf = (albumId: string, ...mainArtists: { artistId: string; name: string }[]) =>
    new CoreObjectState({ objectId: albumId, metadata: { albumId, title: '', albumArtist: '', mainArtists } })
  const ada = { artistId: 'ada', name: 'Ada' }
  stored.store.box(CoreObjectState).putMany([albumOf('album', ada), albumOf('compilation')])
  const marks = stored.store.box(LibraryItem)
  const have = (...ids: string[]) =>
    marks.putMany(ids.map(objectId => new LibraryItem({ objectId, profileId: 'p' })))
  for (const browser of browsers)
    cache.cachePage(keyOf(browser), listOf(browser, { primarySort: ['ada'], fallbackSort: [] }))
  have('ada', 'album', 'compilation')
  const [listed, gone] = ['items.sorted.name', 'items.sorted.name -']
  expect(await afterDenial()).toEqual([listed, listed])
  marks.removeAll()
  have('ada', 'compilation')
  // `ada` is still marked, which is enough for the list of composers. The list of artists needs a
  // marked album that has `ada` among its main artists, and the compilation has none.
  expect(await afterDenial()).toEqual([gone, listed])
})

test('what says that there is nothing is compared with a list that is still being stored', async () => {
  StoreBackgroundOpQueueManager.enable()
  const key = PageCache.cacheKey('/pages/albumbrowser', { profileId: 'p', version: 3 })
  const list = { primarySort: ['a'], fallbackSort: [], marks: 'a'.repeat(600_000) }
  stored.store.box(LibraryItem).put(new LibraryItem({ objectId: 'a', profileId: 'p' }))
  cache.cachePage(key, [fragmentOf('page.albumbrowser.items.sorted.title', list)])
  // The list before it is padded so as to be stored in the background. Judged before that is done,
  // this denial would find nothing to compare with and would be kept.
  cache.cachePage(key, [notFound])
  expect(await keptUnder(key)).toEqual(['items.sorted.title'])
  await StoreBackgroundOpQueueManager.disable()
})
