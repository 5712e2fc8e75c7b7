/*
 * Runs EditorialPlaylistPage against a sample library and a server page fed by hand. The one test
 * is a single story whose steps build on each other: the tracks arrive, the user removes one, the
 * library announces the change, and the server answers with a new order. After each step it
 * compares the visible row titles, and later also the number of pages opened at the server.
 */
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { LibrarySampleCore } from '#src/ui/objects/testing/library_sample_core.ts'
import { SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import { EditorialPlaylistPage } from './playlist_page.tsx'

givenTestApp()

/**
 * The item id is derived from the track id, so removeItem('item b') below hits the row of track b.
 */
const item = (trackId: string) => ({ playlistItemId: `item ${trackId}`, trackId })

test('a playlist that the user has at a service keeps its tracks when it changes', async () => {
  await using core = new LibrarySampleCore()
  const page = new TestPage()
  Object.assign(core.connectivity, new TestPageCore().connectivity)
  Object.assign(core.api, { getTarnEditorialPlaylistPage: page.open })
  // Each title equals its track id, so the visible titles spell out the order of the tracks.
  for (const id of ['a', 'b', 'c']) await core.objects.storeObject('track', trackMetadata(id, { title: id }))
  // The library knows how many tracks there are, but not which.
  const stored = {
    playlistId: 'p',
    name: 'Mine',
    type: 'tidal',
    itemCount: 3,
    canEdit: true,
    modificationTime: '2030-01-01T00:00:00.000Z',
  }
  core.store.box(PlaylistData).put(new PlaylistData(stored))
  const playlist = core.playlistManager.getPlaylist('p')!
  const { screen } = mountControl(
    <MainThemeProvider data={new LightThemeData()}>
      <SampleCoreScope core={core}>
        <NavigatorView home={<EditorialPlaylistPage data={playlist.data} />} />
      </SampleCoreScope>
    </MainThemeProvider>,
  )
  // A function, because the rows have to be read afresh after each step.
  const titles = () => screen.allById('track_row_title').map(({ text }) => text)
  page.send(partOf('page.playlist.items', { items: ['a', 'b', 'c'].map(item) }))
  page.end()
  await settle()
  expect(titles()).toEqual(['a', 'b', 'c'])

  // Only the local playlist changes here. The summary has to count its items, now 2, and not the 3
  // that the server sent.
  playlist.removeItem('item b')
  await settle()
  expect([titles(), screen.has(/· 2 tracks/)]).toEqual([['a', 'c'], true])
  // The server has taken it over.
  core.deliver()
  // The stored record gets the new count but no list of tracks. The rows must stay a, c while a
  // second page is opened to fetch the tracks.
  const [edited] = core.store.box(PlaylistData).query({ playlistId: 'p' }).find()
  core.store.box(PlaylistData).put(new PlaylistData({ ...edited!, itemCount: 2 }))
  core.playlistManager.notifyChanged(['p'])
  await settle()
  expect([titles(), page.streams.length]).toEqual([['a', 'c'], 2])
  // The answer swaps the order, then the unchanged record is announced once more. The stream count
  // has to stay at 2: the same news must not open a third page, nor lose the tracks just received.
  page.send(partOf('page.playlist.items', { items: ['c', 'a'].map(item) }))
  core.playlistManager.notifyChanged(['p'])
  await settle()
  expect([titles(), page.streams.length]).toEqual([['c', 'a'], 2])
})
