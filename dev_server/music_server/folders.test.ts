/*
 * Takes names away from three albums of the library and checks that playing the root folder still
 * yields the tracks of all its own albums.
 */
import { expect, onTestFinished, test } from 'vitest'
import { startDevServer } from '../start.ts'
import { TestPhone } from '../testing/test_phone.ts'

test('a folder is played with all that lies in it, also what has no name', async () => {
  const server = await startDevServer()
  onTestFinished(() => server.close())
  const phone = new TestPhone(server)
  await phone.signIn()
  const { library } = server.musicServer
  const albums = [...library.albums.values()].filter(({ service }) => !service)
  const unnamed = [{ title: '', artistText: '' }, { title: '' }, { artistText: '' }]
  // Changes the albums in place, so the server and the expected count below see the same ones; at
  // least three must be there.
  for (const [place, names] of unnamed.entries()) Object.assign(albums[place]!, names)
  const { tracks } = await phone.ask<{ tracks: unknown[] }>('/folder/tracks', {
    contentLocation: { locationId: 'music-folder', relativePath: '' },
    limit: 100_000,
    shuffle: false,
  })
  expect(tracks).toHaveLength(albums.flatMap(album => library.tracksOf(album)).length)
})
