/*
 * Lets two phones edit one library at random while their synchronisations break off in different
 * ways, and checks that both end with exactly what the server has. `editSome` changes the followed
 * lists through a `ShownLibrary` and writes other edits straight into the store, then `cutSync`
 * tells them with some failure. Undisturbed rounds at the end must repair everything. The choices
 * of a run come from one `Seeded`, and the functions share the `server` of the current test. A
 * last test follows cached browser pages while albums leave the library on the server.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Album } from '#dev_server/library/library.ts'
import { Seeded } from '#dev_server/library/seeded.ts'
import { profileIds } from '#dev_server/music_server/demo_people.ts'
import { applyEdit } from '#dev_server/music_server/edits.ts'
import { type DevServer, startDevServer } from '#dev_server/start.ts'
import type { Store } from '#platform/object_store/store.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { PlaylistFolderData } from '#src/database/playlist_folder_data.ts'
import { readPage } from '#src/database/stored_page.ts'
import { TagData } from '#src/database/tag_data.ts'
import { Token } from '#src/database/tokens.ts'
import { MutationsManager } from '#src/library/edits/mutations_manager.ts'
import { TestCore } from '#src/library/objects/testing/test_core.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { StoredPlaylistFolders } from '#src/library/playlists/stored_playlist_folders.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import type { MutationType } from '#src/records/edits/mutation_type.ts'
import { PageCache } from '#src/server_answers/page_cache.ts'
import { libraryOf, libraryOfServer } from './testing/compared_libraries.ts'
import { SyncingPhone } from './testing/syncing_phone.ts'

let server: DevServer
beforeEach(async () => {
  server = await startDevServer()
})
afterEach(() => server.close())

/** A playlist and a tag that nobody deletes, whose entries are followed to the end. */
const followed = { playlistId: '40:1:followed', tagId: '42:1:followed' }

/** As the application shows and changes the library of a phone, until it is started anew. */
class ShownLibrary extends TestCore {
  readonly #store: Store
  override readonly mutationsManager: MutationsManager

  constructor(store: Store) {
    // The private field exists only once this returns, so nothing in the base constructor may read
    // `store`, whose getter would throw.
    super()
    this.#store = store
    this.profileManager.selectedProfile = { profileId: profileIds.ada }
    // The manager only records edits here. When they are told is up to the test, which
    // synchronises by itself.
    this.mutationsManager = new MutationsManager({ store, sync: async () => {} })
  }

  override get store(): Store {
    return this.#store
  }

  get playlist(): Playlist | undefined {
    return this.playlistManager.getPlaylist(followed.playlistId)
  }

  /**
   * The store decides whether the tag is there, so a phone that hasn't received it yet gives
   * undefined.
   */
  get tag(): Tag | undefined {
    const isStored = this.#store.box(TagData).query({ tagId: followed.tagId }).count() > 0
    return isStored ? this.tagManager.getTag(followed.tagId) : undefined
  }

  /** Adds an entry to both, or gives false when this phone doesn't know them yet. */
  add(id: string): boolean {
    const { playlist, tag } = this
    // Both are checked before either is changed. An entry in only one of them would break the
    // final comparison, which expects the same entries in both.
    if (!playlist || !tag) return false
    playlist.addItems([id])
    tag.addItem({ objectType: 'album', objectId: id, imageUri: undefined })
    return true
  }

  /** False for one that this phone doesn't show. */
  remove(id: string): boolean {
    const { playlist, tag } = this
    const entry = playlist?.items.find(({ trackId }) => trackId === id)
    // As in `add`, nothing is changed until the entry is known to be in both lists, so a false
    // means that both are as they were.
    if (!entry?.playlistItemId) return false
    if (!tag?.containsItem({ objectType: 'album', objectId: id })) return false
    playlist!.removeItem(entry.playlistItemId)
    tag.removeItem(id)
    return true
  }

  /**
   * A synchronisation writes to the store behind the managers' backs, so they are told which
   * objects to read again.
   */
  reload(): void {
    this.playlistManager.notifyChanged([followed.playlistId])
    this.tagManager.notifyChanged([followed.tagId])
  }
}

/** One edit, as the application stores it. */
function edit(store: Store, chance: Seeded): void {
  const { library } = server.musicServer
  // Few albums and tracks are used, so that edits of both phones often meet on the same object.
  const albums = [...library.albums.keys()].slice(0, 12)
  const tracks = [...library.tracks.keys()].slice(0, 30)
  // Gives undefined for an empty list, and `put` then stores nothing. A phone without playlists
  // thus simply skips an edit of one.
  const one = <T>(all: readonly T[]) => (all.length > 0 ? chance.pick(all) : undefined)
  const put = (
    mutationType: MutationType,
    objectType: string,
    objectId: string | undefined,
    fields: Partial<PendingMutation> = {},
  ) => {
    if (objectId === undefined) return
    store
      .box(PendingMutation)
      .put(new PendingMutation({ mutationType, objectType, objectId, profileId: profileIds.ada, ...fields }))
  }
  const playlist = () => {
    const ids = store.box(PlaylistData).query().values('playlistId')
    // The followed playlist is left out, since a random deletion or new list of items would spoil
    // the record of its entries.
    return one(ids.filter(id => id !== followed.playlistId))
  }
  const folders = store.box(PlaylistFolderData).getAll()
  const folder = () => one(folders)?.playlistFolderId
  // A folder without a parent is the root, which is not renamed, moved or deleted. As a parent,
  // `folder` may still choose it.
  const ownFolder = () => one(folders.filter(({ parentId }) => parentId !== undefined))?.playlistFolderId
  const tag = () => {
    const ids = store.box(TagData).query().values('tagId')
    return one(ids.filter(id => id !== followed.tagId))
  }
  const name = `name ${chance.below(1000)}`
  // The number tells the kind, as in the followed ids: a folder with the draw 512 gets '41:1:512'.
  // Ids that end in 'followed' can't come up.
  const newId = (kind: number) => `${kind}:1:${chance.below(1_000_000)}`
  const playlistItems = () =>
    Array.from({ length: chance.below(4) }, () => ({
      trackId: chance.pick(tracks),
      playlistItemId: 'local:1',
    }))
  const tagItems = () =>
    Array.from({ length: chance.below(4) }, () => ({ objectType: 'album', objectId: chance.pick(albums) }))
  // These are functions, so that only the chosen one writes. A folder and its new parent are drawn
  // independently, so a folder can also be moved into itself or below itself. A drawn rating of 0
  // becomes undefined, which stands for no rating.
  const edits: (() => void)[] = [
    ...(['favorite', 'unFavorite', 'ban', 'unBan', 'addToLibrary', 'removeFromLibrary'] as const).map(
      type => () => put(type, 'album', chance.pick(albums)),
    ),
    () => put('updateRating', 'album', chance.pick(albums), { rating: chance.below(6) || undefined }),
    () => put('addListenLaterItem', 'album', chance.pick(albums)),
    () => put('removeListenLaterItem', 'album', chance.pick(albums)),
    () => put('recent', 'album', chance.pick(albums), { type: 'play' }),
    () => put('createPlaylist', 'playlist', newId(40), { name, items: playlistItems(), parentId: folder() }),
    () => put('changePlaylistName', 'playlist', playlist(), { name }),
    () => put('updatePlaylistItems', 'playlist', playlist(), { items: playlistItems() }),
    () => put('changePlaylistParent', 'playlist', playlist(), { parentId: folder() }),
    () => put('deletePlaylist', 'playlist', playlist()),
    () => put('createPlaylistFolder', 'playlistFolder', newId(41), { name, parentId: folder() }),
    () => put('changePlaylistFolderName', 'playlistFolder', ownFolder(), { name }),
    () => put('changePlaylistFolderParent', 'playlistFolder', ownFolder(), { parentId: folder() }),
    () => put('deletePlaylistFolder', 'playlistFolder', ownFolder()),
    () => put('createTag', 'tag', newId(42), { name, items: tagItems() }),
    () => put('updateTagItems', 'tag', tag(), { items: tagItems() }),
    () => put('deleteTag', 'tag', tag()),
  ]
  chance.pick(edits)()
}

class Killed extends Error {}

/** The same store, in which nothing can be written any more after so many writes. */
function dyingStore(store: Store, writes: number): Store {
  const count = () => {
    // With 2 writes left, two pass and the third throws. The count stays below zero from then on,
    // so every later write throws too.
    if (writes-- <= 0) throw new Killed()
  }
  const changing = new Set(['put', 'putMany', 'remove', 'removeMany', 'removeAll'])
  const watch = <T extends object>(target: T): T =>
    new Proxy(target, {
      get(_, name) {
        // The target stands in for the proxy both here and in the call below, because private
        // fields can't be reached through a proxy.
        const member = Reflect.get(target, name, target)
        if (typeof member !== 'function') return member
        return (...args: unknown[]) => {
          // Counted before the call, so the write that fails leaves no trace.
          if (changing.has(name as string)) count()
          const result = member.apply(target, args)
          // Boxes and queries are wrapped as well and share the one count. Otherwise writes made
          // through them would go on after the end.
          return name === 'box' || name === 'query' ? watch(result) : result
        }
      },
    })
  return watch(store)
}

/** A synchronisation that may not live to its end. */
async function cutSync(phone: SyncingPhone, chance: Seeded, editMeanwhile: () => void): Promise<void> {
  // The repeated entry makes three of seven synchronisations die while they write.
  const kinds = ['whole', 'unsent', 'unheard', 'half', 'killed', 'killed', 'killed'] as const
  const kind = chance.pick(kinds)
  phone.answer = async ask => {
    // Thrown before asking, so the server hears nothing, while 'unheard' throws after the server
    // has applied the edits.
    if (kind === 'unsent') throw new Error('no way')
    const answer = (await ask()) as Record<string, unknown>
    // These edits come after the server's answer and before it is stored, so the answer can't know
    // them.
    editMeanwhile()
    if (kind === 'unheard') throw new Error('broken off')
    return kind === 'half' ? { ...answer, markers: {} } : answer
  }
  // The limit is drawn in two steps, so at least half of these runs die within their first 15
  // writes. A draw of 0 fails the very first one.
  if (kind === 'killed') phone.seenStore = dyingStore(phone.store, chance.below(chance.pick([15, 120])))
  // The value stays on the server after this synchronisation, so the last one drawn also holds for
  // the closing rounds.
  server.musicServer.mostChanges = chance.pick([20, 25_000])
  await phone.sync().catch(() => {})
  // Without this a dead store would fail the phone's later synchronisations too.
  phone.seenStore = phone.store
  phone.answer = ask => ask()
}

test.each(['a', 'b', 'c', 'd', 'f29'])(
  'two phones whose synchronisations are cut anywhere end with the library of the server (%s)',
  async seed => {
    const chance = new Seeded(seed)
    using ada = await SyncingPhone.signedIn(server)
    using other = await SyncingPhone.signedIn(server)
    const phones = [ada, other]
    const { userData } = server.musicServer
    const [anyPlaylist] = userData.all.playlists.values
    // Both lists start empty, so whatever they hold at the end must come from the phones' own
    // additions.
    userData.setPlaylist({ ...anyPlaylist!, playlistId: followed.playlistId, parentId: null, items: [] })
    userData.setTag({ tagId: followed.tagId, profileId: null, name: 'Followed', items: [] })
    // The phones haven't synchronised yet, so `add` gives false until each has received the
    // followed lists.
    const shown = phones.map(({ store }) => new ShownLibrary(store))
    /** What each phone has added to the followed lists, and not taken out again. */
    const entries = phones.map(() => new Set<string>())
    /** Marked once and never touched again. */
    const lasting: string[] = []
    for (let step = 0; step < 40; step++) {
      // The phones take turns, with 20 steps each.
      const index = step % 2
      const { store } = phones[index]!
      const editSome = () => {
        const own = entries[index]!
        // `lasting` grows with each call, so no entry name comes twice, even when this runs both
        // before and during a synchronisation.
        const entry = `${seed}-entry-${lasting.length}`
        if (shown[index]!.add(entry)) own.add(entry)
        const old = chance.pick([...own])
        // An entry is struck off only when the phone could really remove it. One that it doesn't
        // show stays expected.
        if (old !== undefined && chance.below(3) === 0 && shown[index]!.remove(old)) own.delete(old)
        for (let edits = chance.below(4); edits > 0; edits--) edit(store, chance)
        const objectId = `${seed}-${lasting.length}`
        const favorite = { objectId, objectType: 'track', profileId: profileIds.ada } as const
        store.box(PendingMutation).put(new PendingMutation({ ...favorite, mutationType: 'favorite' }))
        // The key has the form that the compared libraries use: the first one with the seed 'a'
        // ends in '-a-0'.
        lasting.push(`${profileIds.ada}-${objectId}`)
      }
      editSome()
      // As if the server had lost its memory.
      const token = store.box(Token).query().findFirst()
      if (token && chance.below(12) === 0) {
        store.box(Token).put(Object.assign(token, { token: 'another library/1/1' }))
      }
      await cutSync(phones[index]!, chance, editSome)
      // One time in three the managers are built anew, as after a restart. Otherwise the old ones
      // go on and must take up the changes.
      if (chance.below(3) === 0) shown[index] = new ShownLibrary(store)
      else shown[index]!.reload()
    }
    // An edit of what a phone has lost waits until that is there again, and then goes to the other.
    for (const phone of [...phones, ...phones, ...phones]) await phone.sync()
    const expected = libraryOfServer(server)
    const lists = [userData.all.playlists.get(followed.playlistId), userData.all.tags.get(followed.tagId)]
    const ids = lists.map(list => list!.items.map(item => ('trackId' in item ? item.trackId : item.objectId)))
    const left = entries.flatMap(own => [...own]).toSorted()
    // Sorted on both sides, because the order in which the phones' entries reach the server isn't
    // fixed.
    expect(ids.map(list => list.toSorted())).toEqual([left, left])
    // Random edits mark other things as favourites too, so the list must contain these but may
    // hold more.
    expect(expected['favorite']).toEqual(expect.arrayContaining(lasting.map(key => JSON.stringify(key))))
    for (const { store } of phones) {
      expect(libraryOf(store)).toEqual(expected)
      expect(store.box(PendingMutation).getAll()).toEqual([])
      const { playlistManager } = new ShownLibrary(store)
      const rootId = StoredPlaylistFolders.root(store.box(PlaylistFolderData)).playlistFolderId
      const found = playlistManager.getAllPlaylistsInSubHierarchy('', rootId)
      // A playlist whose folder is gone, or sits in a ring of folders, can't be reached from the
      // root, and the numbers would differ.
      expect(found).toHaveLength(store.box(PlaylistData).count())
    }
  },
)

test('whatever somebody removes on another phone leaves the lists that this one keeps', async () => {
  using phone = await SyncingPhone.signedIn(server)
  const { library } = server.musicServer
  const profileId = profileIds.ada
  // Synchronises first, then builds the browser pages from the store and looks for a sorted list
  // with something in it. A page or list that isn't there gives false, just as an empty one does.
  const kept = async (kind: string) => {
    await phone.sync()
    const parameters = { browseSettings: {}, enableFocus: false, profileId }
    await PageCache.cacheBrowserPages.run(phone.context, parameters)
    const key = PageCache.cacheKey(`/pages/${kind}browser`, { profileId, version: 2 })
    const list = readPage(key, phone.store)?.fragments.find(({ type }) => type?.includes('.sorted.'))
    return list?.isEmpty === false
  }
  // The edits go straight to the server, as if from another phone, and this one learns of them in
  // the next `kept`.
  const remove = (albums: Iterable<Album>) => {
    const mark = { objectType: 'album', marker: 'library', profileId, timestamp: '' } as const
    for (const { id } of albums)
      applyEdit(server.musicServer, { ...mark, mutationType: 'removeMarker', objectId: id })
  }
  expect(await kept('composition')).toBe(true)
  // One track with a composition is enough for an album to go in the first round.
  const isOfWorks = (album: Album) => library.tracksOf(album).some(({ compositionId }) => compositionId)
  remove([...library.albums.values()].filter(isOfWorks))
  // The two calls run one after the other, and the artists must outlast the works because other
  // albums are left.
  expect([await kept('composition'), await kept('artist')]).toEqual([false, true])
  remove(library.albums.values())
  expect(await kept('artist')).toBe(false)
})
