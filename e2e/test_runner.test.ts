import { loadImage } from '@napi-rs/canvas'
import { beforeEach, expect, test } from 'vitest'
import { PhoneVisit, patience } from './phone_visit.ts'

// A program that knows nothing of the phone but where it listens, and its token.
const visit = new PhoneVisit({ tracks: 2500 })
const headers = { authorization: 'Bearer a token' }

beforeEach(() => {
  Object.assign(visit.server.environment, {
    DRELL_LUMO_ENABLED: 'true',
    DRELL_LUMO_TOKEN: 'a token',
    DRELL_LUMO_PORT: '0',
    DRELL_LUMO_CAR_PORT: '0',
    DRELL_LUMO_BIND: 'loopback',
    DRELL_LUMO_FAKE_NETWORK: 'true',
  })
  visit.server.cloud.bits.values.set('tarnmobile.dev_modal.enabled', true)
})

/** Also a stream that tells nothing ends. */
function send(method: string, path: string, body?: object): Promise<Response> {
  const [, address] = /Test runners find the application at (\S+)/.exec(visit.phone.output) ?? []
  const signal = AbortSignal.timeout(2 * patience.timeout)
  return fetch(`${address}${path}`, { method, headers, signal, body: body ? JSON.stringify(body) : null })
}

/** What the program reads of a node of "/state". */
interface SeenNode {
  instanceId: number
  automationId: string | null
  visible: boolean
  properties: { text?: string; scrollOffset?: number; maxScrollExtent?: number }
  children: SeenNode[]
}

/** All that can be seen, with this id. */
async function look(id: string): Promise<SeenNode[]> {
  const answer = await send('GET', '/state')
  const withAll = (node: SeenNode): SeenNode[] => [node, ...node.children.flatMap(withAll)]
  const { windows } = (await answer.json()) as { windows: SeenNode[] }
  return windows.flatMap(withAll).filter(node => node.visible && node.automationId === id)
}

/** Waits for something with this id, and this text. */
async function find(id: string, text?: string): Promise<SeenNode> {
  let found: SeenNode | undefined
  const isText = (node: SeenNode) => node.properties.text === text || node.children.some(isText)
  await expect
    .poll(async () => (found = (await look(id)).find(node => text === undefined || isText(node))), patience)
    .toBeDefined()
  return found!
}

async function act(type: string, { instanceId }: SeenNode, params: Record<string, string> = {}) {
  const answer = await send('POST', '/action', { type, id: instanceId, params })
  expect(await answer.json()).toMatchObject({ success: true })
}
const click = async (id: string, text?: string) => act('click', await find(id, text))

test('it plays an album, changes what comes next, and reaches the end of a long list', async () => {
  await visit.arrive()
  const { library } = visit.server.musicServer
  const [album] = [...library.albums.values()].filter(({ service, format }) => !service && !format)
  const tracks = library.tracksOf(album!).map(({ title }) => title)

  await click('search')
  const field = await find('search_field')
  await act('input', field, { text: album!.title })
  await act('keypress', await find('search_field', album!.title), { key: 'enter' })
  await click('search_result_row', album!.title)
  await click('album_play')
  const engineState = async () => (await (await send('GET', '/playback')).json()).engine_state
  await expect.poll(engineState, patience).toBe('playing')

  await click('nowplaying_bar')
  await click('nowplaying_queue')
  const upNext = async () => (await look('queue_row_title')).slice(0, 3).map(node => node.properties.text)
  await expect.poll(upNext, patience).toEqual(tracks.slice(0, 3))
  const [, , third] = await look('queue_row')
  await act('drag', third!.children[0]!, { by_x: '0', by_y: '-80' })
  await expect.poll(upNext, patience).toEqual([tracks[0], tracks[2], tracks[1]])

  await act('long_press', await find('queue_row', tracks[2]))
  await click('menu_item_go_to_album_name')
  await find('album_title', album!.title)

  await click('my_music')
  await click('library_tile_tracks')
  await find('track_row')
  const position = async () => (await find('page_scroll_view')).properties
  await act('scroll', await find('page_scroll_view'), { direction: 'down' })
  expect((await position()).scrollOffset).toBeGreaterThan(100)
  await act('jump', await find('page_scroll_view'), { direction: 'down', pixels: '1000000' })
  const { scrollOffset, maxScrollExtent } = await position()
  expect([scrollOffset, maxScrollExtent! > 50_000]).toEqual([maxScrollExtent, true])
  await find('track_row')
})

test('it follows the screen, and takes the phone off the net', async () => {
  await visit.arrive()
  const isOnline = () => visit.phone.run(({ connectivity }) => connectivity.isOnline)
  await expect.poll(isOnline, patience).toBe(true)

  // A body that nobody reads yet ends when its answer is collected as waste.
  const stream = (await send('GET', '/stream')).body!.pipeThrough(new TextDecoderStream())
  await send('POST', '/capture/start')
  let events = ''
  for await (const chunk of stream) {
    events += chunk
    if (/event: frame\n.*\n\n/.test(events)) break
  }
  const [, frame] = /event: frame\ndata: (.*)/.exec(events)!
  const { width, height, jpeg } = JSON.parse(frame!)
  const picture = await loadImage(Buffer.from(jpeg, 'base64'))
  expect([width, height, picture.width, picture.height]).toEqual([370, 800, 370, 800])

  await send('POST', '/network', { type: 'none' })
  await expect.poll(isOnline, patience).toBe(false)
})
