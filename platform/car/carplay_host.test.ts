import { expect, test, vi } from 'vitest'
import { MessengerStandIn } from '../channels/messenger.ts'
import { callerOf, serve } from '../channels/operations.ts'
import { PlaybackEngineStandIn } from '../playback_engine/playback_engine.ts'
import {
  CarPlayAppApi,
  type CarPlayAppApiServer,
  CarPlayHostApi,
  type NowPlayingConfig,
  type ScreenData,
} from './carplay_api.ts'
import { HeadUnit } from './head_unit.ts'

const home = { tabId: 'home', title: 'Home', systemIconName: 'house', screenRef: { kind: 'home' } } as const
/**
 * Without `upNext` there is no queue to ask for, so the first request is the one for the tab's
 * page.
 */
const silence: NowPlayingConfig = {
  shuffleMode: 'off',
  repeatMode: 'off',
  favorite: 'unavailable',
  radioMode: 'off',
  enabled: false,
}

/** A car that is being plugged in, and an application with one tab. */
async function givenCar(answer: () => Promise<ScreenData>) {
  const messenger = new MessengerStandIn()
  const getScreenData = vi.fn<CarPlayAppApiServer['getScreenData']>(answer)
  const nothing = () => {}
  serve(messenger, CarPlayAppApi, {
    getScreenData,
    getRootState: () => ({ kind: 'ready', tabs: [home] }),
    getNowPlayingConfig: () => silence,
    onCarPlayConnected: nothing,
    onScreenDisposed: nothing,
    onTabSelected: nothing,
    limitsChanged: nothing,
  } as Partial<CarPlayAppApiServer> as CarPlayAppApiServer)
  const car = new HeadUnit(messenger.otherEnd, new PlaybackEngineStandIn())
  // `CarPlayHost` serves `setDartReady` from its constructor on, so the kind is chosen before the
  // application reports itself.
  await car.choose('carPlay')
  const host = callerOf(messenger, CarPlayHostApi)
  await host.setDartReady(1, true)
  // Not awaited, so that a test can go on while `getScreenData` is still unanswered.
  void car.plugIn(true)
  await vi.waitFor(() => expect(getScreenData).toHaveBeenCalled())
  return { car, host, getScreenData }
}

test.each<[how: string, answer: () => Promise<ScreenData>]>([
  ['fails', () => Promise.reject(new Error('no server'))],
  ['never comes', () => new Promise(() => {})],
])('a page whose first answer %s shows what is sent later', async (_, answer) => {
  const { car, host, getScreenData } = await givenCar(answer)
  // The host finds the page by the `registrationId` that it made up itself, so the news must carry
  // the one from its request.
  const [, screenId, registrationId] = getScreenData.mock.lastCall!
  const data = { screenId, title: 'At last', sections: [], showAssistantCell: false }
  await host.screenDataChanged(1, 1, screenId, registrationId, data)
  await vi.waitFor(() =>
    expect(car.screen.value.page).toMatchObject({ title: 'At last', isLoading: false, message: undefined }),
  )
})

test('a queue that comes when the music has gone is not shown', async () => {
  const answer = Promise.withResolvers<ScreenData>()
  const { car, host, getScreenData } = await givenCar(() => answer.promise)
  // `upNext` makes the host ask for the queue as a further screen; both requests wait for the same
  // promise.
  await host.nowPlayingChanged(1, 1, { ...silence, upNext: { button: 'Queue', queue: 'Queue' } })
  await vi.waitFor(() => expect(getScreenData.mock.lastCall?.[0].kind).toBe('queue'))
  // Without `upNext` the host closes the queue's page while its answer is still due.
  await host.nowPlayingChanged(1, 2, silence)
  const row = {
    rowId: 'a',
    title: 'A',
    placeholder: 'none',
    enabled: true,
    action: { kind: 'none' },
  } as const
  const badges = { downloadBadge: false, explicitBadge: false, showsSpinnerOnTap: false }
  const sections = [{ rows: [{ ...row, ...badges }] }]
  answer.resolve({ screenId: '', title: 'At last', sections, showAssistantCell: false })
  // The title shows that the answer has come through, so the empty queue below isn't just one that
  // is still waiting for its row.
  await vi.waitFor(() => expect(car.screen.value.page?.title).toBe('At last'))
  expect(car.screen.value.queue).toEqual([])
})
