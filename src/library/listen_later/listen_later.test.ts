/*
 * Runs the listen-later list through a whole test core: edits on the phone, a restart, a delivery,
 * reports from the server and changes of the entire list. `listed` turns each object into its id
 * and status, so that one comparison covers membership, order and status. `givenList` fills the
 * store before it loads the core, since the manager reads its entries from there.
 */
import { expect, test } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { ListenLaterItem } from '#src/database/listen_later_item.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import type { Album } from '#src/library/objects/album.ts'
import { albumMetadata } from '#src/library/objects/testing/test_core.ts'
import { LibraryTestCore } from '#src/library/testing/library_test_core.ts'

const profileId = 'me'
const listed = async ({ listenLaterManager }: LibraryTestCore) =>
  (await listenLaterManager.listenLaterObjects(profileId)).map(object => `${object.id} ${object.getStatus()}`)

/** The list has "old", which was played, and "older"; "new" isn't on it. */
async function givenList() {
  const core = new LibraryTestCore()
  const entry = { objectType: 'album' as const, profileId }
  // The timestamps 1 and 2 put "old" before "older", as the newest comes first. The composition is
  // the newest of all, but isn't of a kind that the list shows, so no test expects it.
  core.store
    .box(ListenLaterItem)
    .putMany([
      new ListenLaterItem({ ...entry, objectId: 'older', timestamp: new Date(1) }),
      new ListenLaterItem({ ...entry, objectId: 'old', timestamp: new Date(2), status: 'played' }),
      new ListenLaterItem({ ...entry, objectType: 'composition', objectId: 'x', timestamp: new Date(3) }),
    ])
  const ids = ['new', 'old', 'older']
  // Entries whose object can't be read are left out, so the albums have to exist as well.
  for (const id of ids) await core.objects.storeObject('album', albumMetadata(id))
  await core.load()
  const [fresh, old, older] = ids.map(id => core.objects.readObject('album', id) as Album)
  return { core, fresh: fresh!, old: old!, older: older! }
}

test('the list follows the edits, also after a kill', async () => {
  const time = new VirtualClock().install()
  const { core: first, fresh, old, older } = await givenList()
  let news = 0
  first.listenLaterManager.addListener(() => news++)
  fresh.addToListenLater(undefined, undefined)
  expect(news).toBe(1)
  // Without this step "new" and "old" would be added at the same moment, and their order would not
  // show which came last.
  await time.advance(1)
  // Adding after removing replaces the pending removal with a fresh entry. That is why "old" ends
  // as 'listenLater', though its stored entry says 'played'. "older" goes the other way and ends
  // as removed.
  old.removeFromListenLater()
  old.addToListenLater('/album', 'old')
  older.addToListenLater(undefined, undefined)
  older.removeFromListenLater()
  const expected = ['old listenLater', 'new listenLater']
  expect(await listed(first)).toEqual(expected)

  // The new core has only the store to go by, so the edits must come back from the recorded
  // mutations.
  await using core = await first.restarted()
  for (const { id, state } of [fresh, old, older])
    await core.objects.storeObject('album', albumMetadata(id, state))
  expect(await listed(core)).toEqual(expected)

  // While the server answers, one more comes; what it heard of counts again by its own word.
  const readd = core.objects.readObject('album', 'older') as Album
  const sent = core.deliver(() => readd.addToListenLater(undefined, undefined))
  // One edit for "new" and two each for "old" and "older". The one made during the delivery isn't
  // among them and stays pending.
  expect(sent).toHaveLength(5)
  core.listenLaterManager.removeListenLaterItem({ objectType: 'album', objectId: 'old', profileId })
  core.listenLaterManager.removeListenLaterItem({ objectType: 'album', objectId: 'older', profileId: 'you' })
  // "new" was delivered, but the server never reported it back, so it is gone. "older" is held by
  // the edit still pending, and the removal for "you" concerns a profile that isn't selected.
  expect(await listed(core)).toEqual(['older listenLater'])
  time.restore()
})

test('the whole list is changed with one synchronisation', async () => {
  const { core, fresh, older } = await givenList()
  await using _ = core
  await core.listenLaterManager.markAllAsUnplayed()
  expect([await listed(core), core.syncs]).toEqual([['old listenLater', 'older listenLater'], 1])
  fresh.addToListenLater(undefined, undefined)
  // Which the phone can't show now.
  core.listenLaterManager.updateListenLaterItem(
    new ListenLaterItem({ objectId: 'unknown', objectType: 'album', profileId, timestamp: new Date(1) }),
  )
  await core.listenLaterManager.clearAll()
  expect([await listed(core), older.getStatus(), core.syncs]).toEqual([[], undefined, 3])
  // One edit for the played entry, one for the added album and four for the clearing: "new",
  // "old", "older" and "unknown".
  expect(core.store.box(PendingMutation).count()).toBe(6)
})

test('what the server reports while the list is read is not lost', async () => {
  const { core } = await givenList()
  await using _ = core
  const { listenLaterManager } = core
  const loading = listenLaterManager.loadState()
  const entry = { objectType: 'album' as const, profileId }
  // Both reports come while the read is under way, so its result may still lack "new" and contain
  // "older". They have to be applied again on top of it.
  listenLaterManager.updateListenLaterItem(
    new ListenLaterItem({ ...entry, objectId: 'new', timestamp: new Date(9) }),
  )
  listenLaterManager.removeListenLaterItem({ ...entry, objectId: 'older' })
  await loading
  expect(await listed(core)).toEqual(['new listenLater', 'old played'])
})

test('who asks for the list while it is read for the first time gets all of it', async () => {
  await using core = new LibraryTestCore()
  const entry = { objectType: 'album' as const, objectId: 'old', profileId }
  core.store.box(ListenLaterItem).put(new ListenLaterItem({ ...entry, timestamp: new Date(1) }))
  await core.objects.storeObject('album', albumMetadata('old'))
  // Deliberately not awaited yet: the list is asked for while its first read is still running.
  const loading = core.load()
  expect(await listed(core)).toEqual(['old listenLater'])
  await loading
})
