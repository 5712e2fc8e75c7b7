/*
 * Works a phone through requests such as GET /playback and through nodes that the runner looks up
 * by id and text, with no locators of the page. The first test goes from a search to the queue and
 * to the end of the track list; the second reads captured frames from an event stream. Both share
 * one phone, which ends up without a network.
 */
import { loadImage } from '@napi-rs/canvas'
import { expect, test } from 'vitest'
import { PhoneVisit } from './phone_visit.ts'
import { Runner } from './runner.ts'

const visit = new PhoneVisit({ tracks: 2500 })
const runner = new Runner(visit)

test('it plays an album, changes what comes next, and reaches the end of a long list', async () => {
  await visit.arrive()
  const { library } = visit.server.musicServer
  const [album] = [...library.albums.values()].filter(({ service, format }) => !service && !format)
  const tracks = library.tracksOf(album!).map(({ title }) => title)

  await runner.search(album!.title)
  await runner.click('search_result_row', album!.title)
  await runner.click('album_play')
  const engineState = async () => (await (await runner.send('GET', '/playback')).json()).engine_state
  await expect.poll(engineState).toBe('playing')

  await runner.click('nowplaying_bar')
  await runner.click('nowplaying_queue')
  const upNext = async () =>
    (await runner.look('queue_row_title')).slice(0, 3).map(node => node.properties.text)
  await expect.poll(upNext).toEqual(tracks.slice(0, 3))
  // The third row goes up by 80 pixels and lands above the second, so tracks 0, 1, 2 become 0, 2,
  // 1.
  const handle = async () => (await runner.look('queue_row'))[2]!.children[0]!
  await runner.act('drag', handle, { by_x: '0', by_y: '-80' })
  await expect.poll(upNext).toEqual([tracks[0], tracks[2], tracks[1]])

  await runner.act('long_press', () => runner.find('queue_row', tracks[2]))
  await runner.click('menu_item_go_to_album_name')
  await runner.find('album_title', album!.title)

  await runner.click('my_music')
  await runner.click('library_tile_tracks')
  await runner.find('track_row')
  const page = () => runner.find('page_scroll_view')
  const position = async () => (await page()).properties
  await runner.act('scroll', page, { direction: 'down' })
  expect((await position()).scrollOffset).toBeGreaterThan(100)
  // The jump is longer than the list, so the offset has to stop exactly at its maximum. With 2500
  // tracks, the limit of 50,000 means at least about 20 pixels for each.
  await runner.act('jump', page, { direction: 'down', pixels: '1000000' })
  const { scrollOffset, maxScrollExtent } = await position()
  expect([scrollOffset, maxScrollExtent! > 50_000]).toEqual([maxScrollExtent, true])
  await runner.find('track_row')
})

test('it follows the screen, and takes the phone off the net', async () => {
  await visit.arrive()
  const isOnline = () => visit.phone.run(({ connectivity }) => connectivity.isOnline)
  await expect.poll(isOnline).toBe(true)

  // A body that nobody reads yet ends when its answer is collected as waste.
  const stream = (await runner.send('GET', '/stream')).body!.pipeThrough(new TextDecoderStream())
  // Started only when the stream is open, so that the first frame finds a reader.
  await runner.send('POST', '/capture/start')
  let events = ''
  for await (const chunk of stream) {
    events += chunk
    // A chunk can end in the middle of an event, so the text is gathered until the blank line that
    // closes a frame has come. Leaving the loop also cancels the stream.
    if (/event: frame\n.*\n\n/.test(events)) break
  }
  const [, frame] = /event: frame\ndata: (.*)/.exec(events)!
  const { width, height, jpeg } = JSON.parse(frame!)
  const picture = await loadImage(Buffer.from(jpeg, 'base64'))
  // The size that the event states must be that of the decoded picture as well.
  expect([width, height, picture.width, picture.height]).toEqual([370, 800, 370, 800])

  await runner.send('POST', '/network', { type: 'none' })
  await expect.poll(isOnline).toBe(false)
})
