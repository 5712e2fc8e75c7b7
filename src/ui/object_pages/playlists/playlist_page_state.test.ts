/*
 * Tests EditorialPlaylistPageState without drawing a page. A fake server sends the tracks and then
 * the info, and the state is checked after each part.
 */
import { expect, test } from 'vitest'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { ObjectPageCore } from '#src/ui/object_pages/object_page_state.ts'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { EditorialPlaylistPageState } from './playlist_page_state.ts'

givenTestApp()

// The blank description is trimmed to nothing and so doesn't count, while an empty link does,
// because it isn't undefined.
test.each([
  [{}, false],
  [{ description: ' \n' }, false],
  [{ description: 'Onions, butter, brushes.' }, true],
  [{ externalLink: '' }, true],
])('a playlist gets the tracks of its page, which has %j to read', (text, hasInfo) => {
  const server = new TestPage()
  // A real notifier, since the state adds and removes a listener.
  const playlist = Object.assign(new ChangeNotifier(), {
    items: [],
    objectId: 'p',
    data: new PlaylistData({ playlistId: 'p', name: 'Kitchen Jazz', curatedBy: 'The Desk' }),
    // Swaps the data without notifying, so the state's listener stays out of this test.
    reload(data: PlaylistData) {
      this.data = data
    },
  })
  const core = Object.assign(new TestPageCore(), { api: { getTarnEditorialPlaylistPage: server.open } })
  const state = new EditorialPlaylistPageState(
    core as unknown as ObjectPageCore,
    playlist as unknown as Playlist,
  )
  const items = [{ playlistItemId: '1', trackId: 'a' }]
  server.send(partOf('page.playlist.items', { items }))
  // One part of two isn't enough for 'primarySet'.
  expect([state.items, state.receptionSynopsis, state.hasInfo]).toEqual([items, 'none', false])
  // The curator must survive, as the tracks are merged into the old data.
  expect(playlist.data).toMatchObject({ items, curatedBy: 'The Desk' })
  server.send(partOf('page.playlist.info', { playlist: { playlistId: 'p', name: 'Kitchen Jazz' }, ...text }))
  expect([state.receptionSynopsis, state.hasInfo]).toEqual(['primarySet', hasInfo])
  state.dispose()
})
