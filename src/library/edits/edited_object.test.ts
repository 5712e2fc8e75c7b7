/*
 * Checks how playlists and tags build a new edit on those still waiting in the store. Every item
 * edit carries the whole list, so an edit that overlooked an earlier one would undo it at the
 * server.
 */
import { expect, test, vi } from 'vitest'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { TagData } from '#src/database/tag_data.ts'
import { LibraryTestCore } from '#src/library/testing/library_test_core.ts'

const album = (objectId: string) => ({ objectType: 'album', objectId, imageUri: undefined })

test('what two profiles of one phone put into a shared list all reaches the server', async () => {
  await using core = new LibraryTestCore()
  const modificationTime = '2030-01-01T00:00:00.000Z'
  core.store.box(PlaylistData).put(new PlaylistData({ playlistId: 'list', name: 'Party', modificationTime }))
  core.store.box(TagData).put(new TagData({ tagId: 'tag', name: 'Lent', modificationTime }))
  // The second profile must start from the waiting edit of the first, since only the newest list
  // is sent.
  for (const profileId of ['ada', 'joss']) {
    core.profileManager.selectedProfile = { profileId }
    core.playlistManager.getPlaylist('list')!.addItems([`of ${profileId}`])
    core.tagManager.getTag('tag').addItem(album(`of ${profileId}`))
  }
  expect(core.deliver()).toMatchObject([
    { playlistId: 'list', items: { newItems: [{ trackId: 'of ada' }, { trackId: 'of joss' }] } },
    { tagId: 'tag', items: { newItems: [{ objectId: 'of ada' }, { objectId: 'of joss' }] } },
  ])
})

test('taking out a track does not read again what was taken out before', async () => {
  await using core = new LibraryTestCore()
  const items = Array.from({ length: 50 }, (_, index) => ({ playlistItemId: `${index}`, trackId: 'a' }))
  core.store.box(PlaylistData).put(new PlaylistData({ playlistId: 'jazz', name: 'Jazz', items }))
  const playlist = core.playlistManager.getPlaylist('jazz')!
  // None of these is delivered, so 40 edits are waiting when the counting starts.
  for (const { playlistItemId } of items.slice(0, 40)) playlist.removeItem(playlistItemId)
  // Each edit has the whole list, which may be long.
  const reads = vi.spyOn(PendingMutation.prototype, 'dbItems', 'set')
  playlist.removeItem('40')
  // Of 50 entries 41 are out.
  expect(playlist.items).toHaveLength(9)
  // Reading all waiting edits again would take at least 40 calls; the bound leaves a little room
  // for the new edit itself.
  expect(reads.mock.calls.length).toBeLessThan(5)
})
