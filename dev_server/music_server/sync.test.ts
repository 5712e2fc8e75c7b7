/*
 * Runs a real development server and a signed-in test phone, and checks what `/sync` answers when
 * edits and tokens go back and forth. The tests share one server, so what one changes is there for
 * the next. Each token taken from an answer marks a point in the history, and syncing with an
 * older one plays the part of a phone that has missed the edits since.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { idOf } from '../library/library.ts'
import { type DevServer, startDevServer } from '../start.ts'
import { TestPhone } from '../testing/test_phone.ts'
import { profileIds } from './demo_people.ts'

interface SyncAnswer {
  status: string
  token: string
  reset: boolean
  isPartial: boolean
  markers: { added: { objectId: string }[]; removed: { objectId: string }[] }
  playlists: { added: Playlist[]; updated: Playlist[]; removed: string[] }
  playlistFolders: { added: { name: string; parentId: string | null }[]; removed: string[] }
}
interface Playlist {
  playlistId: string
  name: string
  itemCount: number
  items: { playlistItemId: string; trackId: string }[]
  modificationTime: string
}

let server: DevServer
let phone: TestPhone
/**
 * Without a token this is the first sync of a new phone; without mutations it only asks for news.
 */
const sync = (token: string | null, mutations: object[] = []) =>
  phone.ask<SyncAnswer>('/sync', { syncApiVersion: 5, token, mutations })

beforeAll(async () => {
  server = await startDevServer()
  phone = new TestPhone(server)
  await phone.signIn()
})
afterAll(() => server.close())

const timestamp = '2026-01-02T03:04:05.000Z'
const playlistId = '40:1:b7a3'
const trackId = idOf.track('net-loft-1-2')

test('edits come back to every phone, once', async () => {
  const first = await sync(null)
  // Kept unused until after the edits, as the token of a second phone that sleeps through them.
  const other = await sync(null)
  expect(first.playlistFolders.added).toContainEqual(
    expect.objectContaining({ name: 'root', parentId: null }),
  )

  const created = await sync(first.token, [
    {
      mutationType: 'createPlaylist',
      timestamp,
      playlistId,
      name: 'Mine',
      items: [{ playlistItemId: 'local:1', trackId }],
      profileId: profileIds.ada,
      parentId: null,
      focusFilterBlob: null,
    },
    {
      mutationType: 'addMarker',
      timestamp,
      objectType: 'track',
      objectId: trackId,
      marker: 'banned',
      profileId: profileIds.ada,
    },
  ])
  const [playlist] = created.playlists.added
  expect(playlist).toMatchObject({ playlistId, itemCount: 1 })
  // The phone's temporary id has to be replaced by one of the server's.
  expect(playlist?.items[0]?.playlistItemId).not.toContain('local:')
  expect(created.markers.added).toHaveLength(1)

  const renamed = await sync(created.token, [
    {
      mutationType: 'editPlaylist',
      timestamp,
      modificationTime: playlist?.modificationTime,
      playlistId,
      name: { oldName: 'Mine', newName: 'Ours' },
      profileId: null,
      items: null,
      parentId: null,
    },
  ])
  // Seen from the token after the creation, the rename is an update, and the items survive because
  // the edit passes null for them.
  expect(renamed.playlists).toMatchObject({ added: [], updated: [{ name: 'Ours', items: playlist?.items }] })
  // Compared as text, as ISO times allow; it must be strictly later even if both edits fall into
  // one millisecond.
  expect(renamed.playlists.updated[0]!.modificationTime > playlist!.modificationTime).toBe(true)
  // The ban was told in the answer before, so it must not come again.
  expect(renamed.markers.added).toEqual([])

  // Creation and rename fold into one new playlist with its latest name, since this phone never
  // knew the old one.
  expect((await sync(other.token)).playlists).toMatchObject({ added: [{ name: 'Ours' }], updated: [] })
  const deleted = await sync(renamed.token, [{ mutationType: 'deletePlaylist', timestamp, playlistId }])
  expect(deleted.playlists.removed).toEqual([playlistId])
})

test('an unreadable edit changes nothing, and a foreign token starts anew', async () => {
  const { token } = await sync(null)
  const good = { mutationType: 'deletePlaylist', timestamp, playlistId: idOf.playlist('washing-up') }
  // Asks the server directly in order to see the status. The readable edit stands first, so
  // applying edits one by one would already have deleted the playlist.
  const answer = await phone.server('POST', '/sync', {
    syncApiVersion: 5,
    token,
    mutations: [good, { mutationType: 'x' }],
  })
  expect(answer.status).toBe(400)
  expect((await sync(token)).playlists.removed).toEqual([])
  // The numbers are well formed; it is the unknown epoch that forces the reset.
  expect(await sync('another/5/5')).toMatchObject({ reset: true })
})

test('a large library comes in pieces, all of it as new', async () => {
  // Stays in force on the shared server, so a test added below would get its answers in pieces
  // too.
  server.musicServer.mostChanges = 20
  const whole = server.musicServer.userData.all.playlists.values.map(({ playlistId: id }) => id)
  const seen: string[] = []
  let answer = await sync(null)
  // The last piece is not partial and ends the loop before it is collected, hence the push after
  // it.
  for (; answer.isPartial; answer = await sync(answer.token)) {
    seen.push(...answer.playlists.added.map(({ playlistId: id }) => id))
  }
  seen.push(...answer.playlists.added.map(({ playlistId: id }) => id))
  // Sorted because the order doesn't matter, but a playlist that is missing or told twice would
  // still show.
  expect(seen.toSorted()).toEqual(whole.toSorted())
})
