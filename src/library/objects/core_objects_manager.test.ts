/*
 * Pins down where `CoreObjectsManager` gets an object from and that everybody is handed the same
 * instance. A `TestCore` supplies the repo, cache and API, and the tests replace the API call with
 * one that records what was asked. They then compare titles, identity and the list of requests
 * after reads, stores and reloads.
 */
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { ArtistMetadata } from '#src/records/metadata.ts'
import { albumMetadata, TestCore } from './testing/test_core.ts'

givenTestApp()
const named = (title: string) => albumMetadata('album', { title })

function givenCore() {
  const core = new TestCore()
  const asked: string[] = []
  // An empty answer can't be parsed as an album, which stands for a server reply that yields no
  // object; any other id is described as 'Server'.
  core.api.getMetadataObject = async (type, id) => {
    asked.push(`${type} ${id}`)
    return id === 'unreadable' ? { data: {} } : { data: { ...named('Server'), albumId: id } }
  }
  return { core, objects: core.objects, asked }
}

test('what is stored comes first, then what the caller knows, then the server', async () => {
  const { core, objects, asked } = givenCore()
  await core.repo.putMetadataObject('album', named('Stored'))
  // Each read ends at a different source: the repo beats the caller's title, the caller fills in
  // for an empty repo, a plain read stops without asking, and only the last one reaches the
  // server.
  const titles = [
    await objects.readObject('album', 'album', { metadata: named('Caller'), fetchOnDemand: true }),
    await objects.readObject('album', 'other', { metadata: albumMetadata('other'), fetchOnDemand: true }),
    await objects.readObject('album', 'unknown'),
    await objects.readObject('album', 'unreadable', { fetchOnDemand: true }),
  ].map(album => album?.title)
  expect([titles, asked]).toEqual([['Stored', 'Blue', undefined, undefined], ['album unreadable']])
  expect(await objects.readObject('album', 'unknown', { fetchOnDemand: true })).toMatchObject({
    title: 'Server',
  })
  // What came from the caller or the server has been stored on the way; the unreadable answer has
  // left no record.
  expect([...core.repo.records.keys()]).toEqual(['album', 'other', 'unknown'])
})

test('all get the same object, and at once when it is there', async () => {
  const { core, objects } = givenCore()
  await core.repo.putMetadataObject('album', named('Stored'))
  const reads = await Promise.all([1, 2].map(() => objects.readObject('album', 'album')))
  expect(reads[0]).toBe(reads[1])
  // No `await` here: a cached object is returned itself, not in a promise.
  expect(objects.readObject('album', 'album')).toBe(reads[0])
})

test('what one caller knows of an object will do for those who ask at the same time', async () => {
  const { objects, asked } = givenCore()
  const options = [{ metadata: named('Caller') }, { fetchOnDemand: true }, {}]
  // The first read notes its metadata before it waits for the repo, so the other two find it there
  // and the server isn't asked.
  const reads = await Promise.all(options.map(each => objects.readObject('album', 'album', each)))
  expect([reads.map(album => album?.title), asked]).toEqual([['Caller', 'Caller', 'Caller'], []])
  expect(new Set(reads).size).toBe(1)
})

test('an object that is shown takes over newer metadata', async () => {
  const { core, objects } = givenCore()
  await objects.storeObject('album', named('First'))
  const album = await objects.readObject('album', 'album')
  let news = 0
  album!.addListener(() => news++)
  await objects.storeObject('album', named('Second'))
  expect([album!.title, news]).toEqual(['Second', 1])

  await core.repo.putMetadataObject('album', named('Third'))
  objects.reloadObject({ objectId: 'album', objectType: 'album' })
  // `reloadObject` returns nothing to wait for, so its repo read has to run out before the title
  // is checked.
  await settle()
  expect([album!.title, news]).toEqual(['Third', 2])
})

test('objects forget what was said of them in another language, once they are described anew', async () => {
  const { core, objects } = givenCore()
  const name = 'Yuki Tanamori'
  const described = (artistId: string, nativeName?: string) =>
    ArtistMetadata.parse({ artistId, name, nativeName })
  const ids = ['shown', 'opened meanwhile']
  for (const id of ids) await core.repo.putMetadataObject('artist', described(id, '棚森 ゆき'))
  const shown = await objects.readObject('artist', 'shown')
  // Only 'shown' is in memory now. The other is created later and is outdated as it enters the
  // cache.
  core.cache.outdate()
  // A mark from elsewhere has it read again before the server has said anything new.
  objects.reloadObject({ objectId: 'shown', objectType: 'artist' })
  await settle()
  const names = async () =>
    Promise.all(ids.map(async id => (await objects.readObject('artist', id))?.localizedName))
  // The reload brought the old record again, native name included, so that name is still shown.
  expect(await names()).toEqual(['棚森 ゆき', '棚森 ゆき'])
  for (const id of ids) await objects.storeObject('artist', described(id))
  // The new description has no native name, and being outdated the objects don't fall back on the
  // earlier one.
  expect(await names()).toEqual([name, name])
  expect(objects.cached('artist', 'shown')).toBe(shown)
})

test('reloading brings only what somebody waits for', async () => {
  const { core, objects } = givenCore()
  await core.repo.putMetadataObject('album', named('Stored'))
  const reload = async () => {
    // A playlist has no metadata type and is passed over; the album is read only if it is cached
    // or awaited.
    for (const objectType of ['playlist', 'album'] as const)
      objects.reloadObject({ objectId: 'album', objectType })
    await settle()
    return core.cache.readObject((await import('./album.ts')).Album, 'album')
  }
  expect(await reload()).toBeUndefined()
  core.cache.awaitObject('album')
  expect(await reload()).toMatchObject({ title: 'Stored' })
})
