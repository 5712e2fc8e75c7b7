/*
 * Plays edits made through the library managers of a `LibraryTestCore` against a real development
 * server, and checks what the server and the store hold after synchronisations that are broken
 * off, late or simultaneous. The core and the `SyncingPhone` share one store, so an edit waits
 * there until `phone.sync()` tells it. The tests replace `phone.answer` to act at the moment
 * between the server's work and the storing of its answer, or to lose that answer. Where a
 * replaced `answer` is still in place before the next synchronisation, it is put back to plain
 * asking first.
 */
import { lastValueFrom } from 'rxjs'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { profileIds } from '#dev_server/music_server/demo_people.ts'
import { type DevServer, startDevServer } from '#dev_server/start.ts'
import { Store } from '#platform/object_store/store.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { getStoreModel } from '#src/database/store_model.ts'
import { Token } from '#src/database/tokens.ts'
import { PlaylistFolder } from '#src/library/playlists/playlist_folder.ts'
import { LibraryTestCore } from '#src/library/testing/library_test_core.ts'
import { libraryOf, libraryOfServer } from './testing/compared_libraries.ts'
import { SyncingPhone } from './testing/syncing_phone.ts'

let server: DevServer
let core: LibraryTestCore
let phone: SyncingPhone
beforeEach(async () => {
  server = await startDevServer()
  core = new LibraryTestCore()
  phone = await SyncingPhone.signedIn(server)
  // This comes before the first synchronisation, which would otherwise fill the phone's own
  // temporary store and leave the core without a library.
  phone.seenStore = core.store
  await phone.sync()
})
// The server is closed last, when neither the phone nor the core can need it any more.
afterEach(async () => {
  phone[Symbol.dispose]()
  await core[Symbol.asyncDispose]()
  await server.close()
})

/** The server hears of the edits, and the phone doesn't hear its answer. */
async function loseAnswer(): Promise<void> {
  // Asking comes before the throw, so the server has already applied the edits when the phone sees
  // a failure and keeps nothing of the answer.
  phone.answer = async ask => {
    await ask()
    throw new Error('broken off')
  }
  await expect(phone.sync()).rejects.toThrow('broken off')
  // Without this the next synchronisation would break off as well.
  phone.answer = ask => ask()
}

test('what is taken back is gone, though the server had heard of it and its answer was lost', async () => {
  const { playlists, tags } = server.musicServer.userData.all
  // The name is kept from before the edits, because it is what the playlist has to be called again
  // at the end.
  const { playlistId, name } = playlists.values[0]!
  const { tagId } = tags.values[0]!
  const playlist = core.playlistManager.getPlaylist(playlistId)!
  const tag = core.tagManager.getTag(tagId)
  playlist.addItems(['x'])
  playlist.changeName('Another')
  tag.addItem({ objectType: 'album', objectId: 'x', imageUri: undefined })
  await loseAnswer()
  // The added entry is the last one, so `at(-1)` finds it and leaves the entries that were there
  // before.
  playlist.removeItem(playlist.items.at(-1)!.playlistItemId!)
  playlist.changeName(name)
  tag.removeItem('x')
  await phone.sync()
  expect({
    name: playlists.get(playlistId)!.name,
    tracks: playlists.get(playlistId)!.items.filter(({ trackId }) => trackId === 'x').length,
    tagged: tags.get(tagId)!.items.filter(({ objectId }) => objectId === 'x').length,
  }).toEqual({ name, tracks: 0, tagged: 0 })
})

test('what is taken back before the server has heard of it undoes nothing that others have done', async () => {
  const { userData } = server.musicServer
  const { playlists, tags } = userData.all
  const [list, tagData] = [playlists.values[0]!, tags.values[0]!]
  const entry = { trackId: 'x', playlistItemId: 'of another phone' }
  const tagged = { objectType: 'album', objectId: 'x' } as const
  // The change is made on the server alone. The phone hasn't synchronised since, so its playlist
  // still has the old name and lacks the other phone's entry.
  userData.setPlaylist({ ...list, name: 'Renamed', items: [...list.items, entry] })
  userData.setTag({ ...tagData, items: [...tagData.items, { ...tagged, imageUri: null }] })
  const playlist = core.playlistManager.getPlaylist(list.playlistId)!
  const tag = core.tagManager.getTag(tagData.tagId)
  playlist.addItems(['x'])
  playlist.removeItem(playlist.items.at(-1)!.playlistItemId!)
  playlist.changeName('Another')
  // This goes back to the name that the phone knows, not to the server's. If it were told as a
  // change of name, 'Renamed' would be lost.
  playlist.changeName(list.name)
  tag.addItem({ ...tagged, imageUri: undefined })
  tag.removeItem('x')
  await phone.sync()
  expect(playlists.get(list.playlistId)).toMatchObject({ name: 'Renamed', items: [...list.items, entry] })
  expect(tags.get(tagData.tagId)!.items).toContainEqual(expect.objectContaining(tagged))
})

test('a playlist that is moved out of a folder outlives it, though the folder was edited first', async () => {
  const { playlists, playlistFolders } = server.musicServer.userData.all
  const rootId = PlaylistFolder.getRootFolderId(core)
  // A playlist directly in the root folder would prove nothing, as its folder couldn't be deleted
  // from around it.
  const { playlistId, parentId } = playlists.values.find(playlist => playlist.parentId !== rootId)!
  const folder = core.playlistManager.getPlaylistFolder(parentId!)!
  // This early edit matters. If the later deletion took its place in the order of telling, the
  // server would delete the folder while the playlist was still in it.
  folder.changeName('Old')
  core.playlistManager.getPlaylist(playlistId)!.moveToFolder(rootId)
  folder.delete()
  await phone.sync()
  expect(playlistFolders.get(parentId!)).toBeUndefined()
  expect(playlists.get(playlistId)).toMatchObject({ parentId: rootId })
})

test('a search that is deleted while the server hears of it, or after its answer was lost, is gone', async () => {
  const { recentManager } = core
  core.profileManager.selectedProfile = { profileId: profileIds.ada }
  const searches = async () => {
    const recents = await lastValueFrom(recentManager.getRecentSearches())
    // The beginning 'a present' fits both searches of this test, the bare one and the one for
    // Joss.
    return recents.filter(({ text }) => text?.startsWith('a present'))
  }
  const deleteAll = async () => (await searches()).forEach(recent => void recentManager.deleteRecent(recent))
  recentManager.recordTextSearch('a present')
  await loseAnswer()
  await deleteAll()
  recentManager.recordTextSearch('a present for Joss')
  phone.answer = async ask => {
    const answer = await ask()
    await deleteAll()
    // The deletion happens during one request only. Further rounds of the same synchronisation ask
    // plainly.
    phone.answer = again => again()
    return answer
  }
  await phone.sync()
  expect(await searches()).toEqual([])
  // Another round shows that the server doesn't bring the searches back and that no edit is left
  // waiting.
  await phone.sync()
  expect(await searches()).toEqual([])
  expect(core.store.box(PendingMutation).count()).toBe(0)
  const { recents } = server.musicServer.userData.all
  expect(recents.values.filter(({ text }) => String(text).startsWith('a present'))).toEqual([])
})

test('an older answer that is stored after a newer one brings nothing old back', async () => {
  const inBackground = await SyncingPhone.signedIn(server)
  inBackground.seenStore = core.store
  const { userData } = server.musicServer
  const [playlist] = userData.all.playlists.values
  // The background phone fetches its answer while the name is 'Old', but gets it back only after
  // the other phone has stored 'New' in the same store. So the older answer is written last, which
  // is the order that must do no harm.
  inBackground.answer = async ask => {
    userData.setPlaylist({ ...playlist!, name: 'Old' })
    const answer = await ask()
    userData.setPlaylist({ ...playlist!, name: 'New' })
    await phone.sync()
    // Later rounds ask plainly. Otherwise each would set the name to 'Old' and start another
    // synchronisation inside this one.
    inBackground.answer = again => again()
    return answer
  }
  await inBackground.sync()
  inBackground[Symbol.dispose]()
  expect(core.playlistManager.getPlaylist(playlist!.playlistId)!.name).toBe('New')
})

test('two threads that synchronise at once come to an end', async () => {
  using inBackground = await SyncingPhone.signedIn(server)
  inBackground.seenStore = core.store
  const { userData } = server.musicServer
  const change = (name: string) => userData.setPlaylist({ ...userData.all.playlists.values[0]!, name })
  const threads = [phone, inBackground] as const
  /** Resolved when each asks the next time, or has ended. */
  const next = threads.map(() => Promise.withResolvers<void>())
  // Counts the requests of both threads together. The 21st throws, so threads that keep each other
  // busy fail the test and don't run on for good.
  let asked = 0
  const sync = async (index: 0 | 1, meanwhile = async () => {}) => {
    threads[index].answer = async ask => {
      if (++asked > 20) throw new Error('without an end')
      // Asking releases the other thread if it waits for this one. A new promise must follow,
      // since a resolved one would let every later wait pass at once.
      next[index]!.resolve()
      next[index] = Promise.withResolvers()
      // Taken before asking, so that a request which the other thread makes in the meantime counts
      // too.
      const other = next[1 - index]!.promise
      const answer = await ask()
      // Only the first request sees 1 here: until `meanwhile` runs, nobody else counts up. It
      // can't wait for the other thread, which `meanwhile` has yet to start.
      if (asked === 1) await meanwhile()
      // Each hears its answer while the other waits for one.
      else await other
      return answer
    }
    await threads[index].sync()
    // A thread that has ended asks no more, so without this the other would wait for it for ever.
    next[index]!.resolve()
  }
  let last: Promise<void> | undefined
  change('first')
  await sync(1, async () => {
    phone.answer = ask => ask()
    await phone.sync()
    change('second')
    // Taken before the phone starts, because its first request puts a new promise into `next[0]`.
    const begun = next[0]!.promise
    last = sync(0)
    await begun
  })
  await last
  expect(core.playlistManager.getPlaylist(userData.all.playlists.values[0]!.playlistId)?.name).toBe('second')
})

test('a thread that ends while it stores the whole library leaves no gaps in what another one stores', async () => {
  const { store } = core
  // Without a token the next synchronisation fetches the whole library and not just the changes.
  store.box(Token).removeAll()
  using inBackground = await SyncingPhone.signedIn(server)
  const attached = Store.attach(store.directory, getStoreModel())
  inBackground.seenStore = attached
  // Only this second handle on the directory fails. The phone goes on writing through `store`.
  vi.spyOn(attached, 'runInTransaction').mockImplementation(() => {
    throw new Error('killed')
  })
  const begun = Promise.withResolvers<void>()
  // Bound before the spy is set, or the replacement would call itself.
  const write = store.runInTransaction.bind(store)
  vi.spyOn(store, 'runInTransaction').mockImplementation((...transaction) => {
    begun.resolve()
    return write(...transaction)
  })
  // The answer is held back until the phone has begun to write, so the thread fails in the middle
  // of the other's storing.
  inBackground.answer = async ask => {
    const answer = await ask()
    await begun.promise
    return answer
  }
  // Both must run at once: the background thread waits for a write of the phone's, and alone it
  // would never go on.
  await Promise.all([phone.sync(), inBackground.sync().catch(() => {})])
  attached.close()
  expect(libraryOf(store)).toEqual(libraryOfServer(server))
})

test('what is to come anew does, though a synchronisation is just being stored', async () => {
  const { store } = core
  const { userData } = server.musicServer
  const [changed, lost] = userData.all.playlists.values
  // The playlist goes from the phone only, and the server sees no change in it. An answer with
  // mere changes wouldn't bring it back.
  store.box(PlaylistData).query({ playlistId: lost!.playlistId }).remove()
  userData.setPlaylist({ ...changed!, name: 'Changed' })
  const write = store.runInTransaction.bind(store)
  // The token vanishes just before the first transaction, when the answer with changes is already
  // there. Storing that answer must not hide that everything is wanted anew.
  vi.spyOn(store, 'runInTransaction').mockImplementationOnce((...transaction) => {
    store.box(Token).removeAll()
    return write(...transaction)
  })
  await phone.sync()
  expect(store.box(PlaylistData).query({ playlistId: lost!.playlistId }).count()).toBe(1)
})

test('what was added to a new playlist is told as soon as the phone has the playlist from the server', async () => {
  const { playlistManager, store } = core
  const playlistId = playlistManager.createPlaylist('Mine')
  phone.answer = async ask => {
    const answer = await ask()
    playlistManager.getPlaylist(playlistId)!.addItems(['x'])
    return answer
  }
  // The server creates the playlist, but the phone can't store the answer that says so. The entry
  // added meanwhile therefore has to wait for the second synchronisation.
  const writes = vi.spyOn(store, 'runInTransaction').mockImplementation(() => {
    throw new Error('killed')
  })
  await expect(phone.sync()).rejects.toThrow('killed')
  writes.mockRestore()
  phone.answer = ask => ask()
  await phone.sync()
  expect(store.box(PendingMutation).count()).toBe(0)
  expect(server.musicServer.userData.all.playlists.get(playlistId)?.items).toMatchObject([{ trackId: 'x' }])
})
