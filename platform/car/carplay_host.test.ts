import { expect, test, vi } from 'vitest'
import { MessengerStandIn } from '../channels/messenger.ts'
import { callerOf, serve } from '../channels/operations.ts'
import { PlaybackEngineStandIn } from '../playback_engine/playback_engine.ts'
import { CarPlayAppApi, type CarPlayAppApiServer, CarPlayHostApi, type ScreenData } from './carplay_api.ts'
import { HeadUnit } from './head_unit.ts'

const home = { tabId: 'home', title: 'Home', systemIconName: 'house', screenRef: { kind: 'home' } } as const

test.each<[how: string, answer: () => Promise<ScreenData>]>([
  ['fails', () => Promise.reject(new Error('no server'))],
  ['never comes', () => new Promise(() => {})],
])('a page whose first answer %s shows what is sent later', async (_, answer) => {
  const messenger = new MessengerStandIn()
  const getScreenData = vi.fn<CarPlayAppApiServer['getScreenData']>(answer)
  const nothing = () => {}
  serve(messenger, CarPlayAppApi, {
    getScreenData,
    getRootState: () => ({ kind: 'ready', tabs: [home] }),
    getNowPlayingConfig: () => ({
      shuffleMode: 'off',
      repeatMode: 'off',
      favorite: 'unavailable',
      radioMode: 'off',
      enabled: false,
    }),
    onCarPlayConnected: nothing,
    onScreenDisposed: nothing,
    onTabSelected: nothing,
    limitsChanged: nothing,
  } as Partial<CarPlayAppApiServer> as CarPlayAppApiServer)
  const car = new HeadUnit(messenger.otherEnd, new PlaybackEngineStandIn())
  await car.choose('carPlay')
  const host = callerOf(messenger, CarPlayHostApi)
  await host.setDartReady(1, true)
  void car.plugIn(true)

  await vi.waitFor(() => expect(getScreenData).toHaveBeenCalled())
  const [, screenId, registrationId] = getScreenData.mock.lastCall!
  const data = { screenId, title: 'At last', sections: [], showAssistantCell: false }
  await host.screenDataChanged(1, 1, screenId, registrationId, data)
  await vi.waitFor(() =>
    expect(car.screen.value.page).toMatchObject({ title: 'At last', isLoading: false, message: undefined }),
  )
})
