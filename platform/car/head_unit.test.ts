import { beforeEach, expect, test } from 'vitest'
import { MessengerStandIn } from '../channels/messenger.ts'
import { MethodChannel } from '../channels/method_channel.ts'
import { callerOf, serve } from '../channels/operations.ts'
import { PlaybackEngineStandIn } from '../playback_engine/playback_engine.ts'
import {
  AndroidAutoAppApi,
  type AndroidAutoAppApiServer,
  AndroidAutoHostApi,
  type MediaItemDto,
  type UiStringsDto,
} from './android_auto_api.ts'
import { carChannels } from './car_channels.ts'
import { HeadUnit } from './head_unit.ts'

/**
 * A folder whose title is its id, unless the fields say otherwise.
 */
const item = (mediaId: string, fields: Partial<MediaItemDto> = {}): MediaItemDto => ({
  mediaId,
  title: mediaId,
  isBrowsable: true,
  isPlayable: false,
  mediaType: 'folder',
  ...fields,
})
const playback = {
  ...({ state: 'paused', title: 'Herons', positionMs: 0, nextAllowed: true, isDownloaded: false } as const),
  ...({ shuffleMode: 'off', repeatMode: 'off', favorite: 'unavailable', radio: 'off' } as const),
}
const track = (mediaId: string) => item(mediaId, { isBrowsable: false, isPlayable: true })

const messenger = new MessengerStandIn()
const host = callerOf(messenger, AndroidAutoHostApi)
let car: HeadUnit
let heard: string[]
let library: Record<string, readonly MediaItemDto[]>

beforeEach(() => {
  heard = []
  // Home mixes two groups, an entry with its own style and one without a group, to show where
  // sections split. The 40 tracks are more than a driver is shown.
  library = {
    'tarn://root': [item('home', { childrenStyle: 'grid' }), item('library', { childrenStyle: 'list' })],
    home: [
      item('a', { groupTitle: 'New' }),
      item('b', { groupTitle: 'New' }),
      item('c', { groupTitle: 'New', singleItemStyle: 'list' }),
      item('d', { groupTitle: 'Old' }),
      item('e'),
    ],
    library: Array.from({ length: 40 }, (_, number) => track(`track ${number}`)),
  }
  // Chosen ids and pressed buttons land in the same list, so tests can check their order. Since
  // playFromSearch finds nothing to play, spoken wishes end on a page of search results.
  const application = {
    getChildren: id => ({ items: library[id] ?? [] }),
    search: ({ rawQuery }) => ({ items: [track(`found ${rawQuery}`)] }),
    playMediaId: id => {
      heard.push(id)
      return 'started'
    },
    playFromSearch: () => 'nothingToPlay',
    play: () => void heard.push('play'),
    pause: () => void heard.push('pause'),
    next: () => void heard.push('next'),
    getUiStrings: () => ({ coreNotReady: 'One moment' }) as UiStringsDto,
    requestPlaybackResync: () => {},
  } satisfies Partial<AndroidAutoAppApiServer>
  new MethodChannel(carChannels.activation, messenger).setHandler(method => {
    heard.push(method)
    // Anything but 'activate', be it 'flushLogs' or 'deactivate', takes the application off the
    // channels.
    const served = method === 'activate' ? (application as Partial<AndroidAutoAppApiServer>) : undefined
    serve(messenger, AndroidAutoAppApi, served as AndroidAutoAppApiServer | undefined)
  })
  car = new HeadUnit(messenger.otherEnd, new PlaybackEngineStandIn())
})

const seen = () =>
  car.screen.value.page?.sections.map(
    ({ title, isGrid, rows }) => `${title}, ${isGrid ? 'grid' : 'list'}: ${rows.map(row => row.title)}`,
  )

test('what is offered stands under its headings, and follows what changes', async () => {
  await car.plugIn(true)
  expect(car.screen.value.tabs.map(tab => tab.title)).toEqual(['home', 'library'])
  // The entry c shares the group of a and b but not their style, so it gets a section of its own
  // without a heading; 'undefined' is just how a missing title prints here.
  expect(seen()).toEqual(['New, grid: a,b', 'undefined, list: c', 'Old, grid: d', 'undefined, grid: e'])
  await car.tap('a')
  // Home now lies below the page of a, so the change only marks it as stale; it is read when going
  // back uncovers it.
  library['home'] = [item('z')]
  await host.onBrowseContentChanged(['home'])
  expect(seen()).toEqual([])
  await car.goBack()
  expect(seen()).toEqual(['undefined, grid: z'])
})

test('the car says why a list is empty, and calls it as the application does now', async () => {
  await car.plugIn(true)
  // Home has no entry of its own any more, so its list is empty and there is room for a message.
  library = { 'tarn://root': [item('home', { title: 'Start' })] }
  const page = () => [car.screen.value.page?.title, car.screen.value.page?.message]
  await host.onCarConnectionChanged('starting')
  // The car reads in the background after such news, so the new page may come later than the
  // answer to the call.
  await expect.poll(page).toEqual(['Start', 'One moment'])
  await host.onCarConnectionChanged('online')
  await expect.poll(page).toEqual(['Start', undefined])
})

test('who drives sees fewer rows, and hears or is shown what he says', async () => {
  await car.plugIn(true)
  await car.openTab('library')
  // Needs no await: the screen is drawn anew before the first pause inside drive.
  car.drive(true)
  const { page } = car.screen.value
  // Of the 40 tracks 30 are left, and the page says that it was cut.
  expect([page?.isCut, page?.sections[0]?.rows.length]).toEqual([true, 30])
  await car.tap('track 3')
  await car.say('herons')
  expect(seen()).toEqual(['undefined, list: found herons'])
  await car.tap('found herons')
  expect(heard).toEqual(['activate', 'track 3', 'found herons'])
})

test('who says "pause" means the button, and "please" is part of no name', async () => {
  await car.plugIn(true)
  // The first three are heard as buttons; the last loses its polite words and leaves 'herons' to
  // search for.
  for (const sentence of ['pause', 'next song', 'go on', 'Could you play herons, please?'])
    await car.say(sentence)
  expect(heard).toEqual(['activate', 'pause', 'next', 'play'])
  expect(seen()).toEqual(['undefined, list: found herons'])
  await car.say('Shuffle my library')
  expect(seen()).toEqual(['undefined, list: found my library'])
})

test('who wants some music and hears it already is shown nothing', async () => {
  await car.plugIn(true)
  const { page } = car.screen.value
  // The same sentence depends on this state: with music playing already, a wish for just some
  // music needs no answer, while one for jazz still leads to a search.
  await host.onPlaybackStateChanged({ ...playback, state: 'playing' })
  await car.say('play some music')
  expect(car.screen.value.page).toEqual(page)
  await car.say('play some jazz')
  expect(seen()).toEqual(['undefined, list: found some jazz'])
})

test('where no application serves the car, nobody hears what is said', async () => {
  serve(messenger, AndroidAutoAppApi, undefined)
  await car.say('play herons')
  expect([heard, car.screen.value.page]).toEqual([[], undefined])
})

test('a plug that is pulled out at once leaves nothing behind', async () => {
  // All four calls flip the plug before the first has finished, yet each begin and end must reach
  // the application whole and in turn.
  await Promise.all([car.plugIn(true), car.plugIn(false), car.plugIn(true), car.plugIn(false)])
  expect(heard).toEqual(['activate', 'flushLogs', 'deactivate', 'activate', 'flushLogs', 'deactivate'])
  expect(car.screen.value).toMatchObject({ isPluggedIn: false, tabs: [], page: undefined })
  // With the plug out nobody listens on the host's channel, so the call fails instead of being
  // answered.
  await expect(host.onBrowseContentChanged([])).rejects.toMatchObject({ code: 'channel-error' })
})

test('what the application still tells after the plug was pulled out is not shown', async () => {
  await car.plugIn(true)
  await host.onPlaybackStateChanged(playback)
  expect(car.screen.value.player?.title).toBe('Herons')
  // Not awaited yet: the plug counts as out at once, while the news below still reaches a host
  // that is busy ending.
  const pulledOut = car.plugIn(false)
  await Promise.all([host.onPlaybackStateChanged(playback), host.onBrowseContentChanged(['home']), pulledOut])
  expect(car.screen.value).toMatchObject({ player: undefined, tabs: [], page: undefined })
})
