/*
 * Checks the port against real controllers on a virtual clock, with a hand-made object in place of
 * the starts. That object lets a test replace the controller, say whether another start may come,
 * and see which calls the port made. The tests cover the life of the change streams, how addresses
 * are resolved while the server is there and when it is gone, and where commands go.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ValueNotifier } from '#common/change_notifier.ts'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import { ServerUnreachableException } from '#src/connectivity/network/gate_exceptions.ts'
import { bindingOf, givenConnected } from '#src/connectivity/network/testing/test_connectivity.ts'
import { startsOrChangesOnceStarted } from './follow_current.ts'
import { MainConnectivityPort } from './main_connectivity_port.ts'
import { serverPlaybackUrlOf } from './server_addresses.ts'

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
afterEach(() => time.restore())

async function givenPort() {
  const { controller: first, ...given } = await givenConnected()
  await time.advance(5000)
  const controller = new ValueNotifier<ConnectivityCubit>(first)
  // `retry` and `act` only record their calls, so an action given to `act` changes nothing until a
  // test runs it.
  const starts = { controller, isRestartPending: true as boolean, retry: vi.fn(), act: vi.fn() }
  return { ...given, controller, starts, port: new MainConnectivityPort(starts) }
}

test('a stream of changes goes over to the next start, and ends with its view or with the last start', async () => {
  const { port, controller, starts } = await givenPort()
  const seen: string[] = []
  const view = port.view()
  port.networkChanges.subscribe({ next: type => seen.push(type), complete: () => seen.push('end') })
  view.networkChanges.subscribe({
    next: type => seen.push(`view ${type}`),
    complete: () => seen.push('view end'),
  })
  // 'cellular' is heard as 'mobile', by the port and by its view.
  controller.value.onNetworkChanged({ type: 'cellular' })
  await settle()
  view.end()
  // A restart is pending, so the end of this controller completes nothing.
  controller.value.close()
  await settle()
  // The new controller's first value is compared with the last one of the old: 'wifi' after
  // 'mobile' is a change and is heard.
  controller.value = (await givenConnected()).controller
  await settle()
  // With no restart pending, the next close ends the port's stream too.
  starts.isRestartPending = false
  controller.value.close()
  await settle()
  expect(seen).toEqual(['mobile', 'view mobile', 'view end', 'wifi', 'end'])
  // The view ended before this subscription, which therefore completes at once, without a settle.
  view.networkChanges.subscribe({ complete: () => seen.push('ended before') })
  expect(seen.at(-1)).toBe('ended before')
})

test('what the server has is found at its endpoint, pictures also while requests wait', async () => {
  const { port, controller, transport } = await givenPort()
  // Only the playback line is to change: its match stops at '.ogg', so '?x=1' stays, and the
  // picture and the foreign address are left alone.
  const playlist = '#EXTM3U\napi:playback/1/a.ogg?x=1\napi:images/b\nhttps://c.example/d.ogg\n'
  const playbackUrlOf = (address: string) => port.read(facts => serverPlaybackUrlOf(address, facts))
  expect(playbackUrlOf('api:playback/1/a')).toBe('http://home/playback/1/a')
  expect(playbackUrlOf(playlist)).toBe(playlist.replace('api:playback', 'http://home/playback'))
  expect(port.imageUrlOf('api:images/b')).toBe('http://home/images/b')

  // No server answers from here on. After 9 seconds the verdict is 'unconfirmed' and pictures
  // still get an address; 120 seconds later they get none.
  transport.servers.clear()
  controller.value.onNetworkChanged({ type: 'wifi' })
  await time.advance(9000)
  expect(port.read(facts => facts.connection.verdict)).toBe('unconfirmed')
  expect(port.imageUrlOf('api:images/b')).toBe('http://home/images/b')
  await time.advance(120_000)
  expect(port.imageUrlOf('api:images/b')).toBeUndefined()
  expect(port.imageUrlOf('https://c.example/d')).toBe('https://c.example/d')
  // In the same state a picture gives undefined, but playback throws.
  expect(() => playbackUrlOf('api:playback/1/a')).toThrow(ServerUnreachableException)
})

test('what is done on the port reaches the controller, or the next one', async () => {
  const { port, controller, starts } = await givenPort()
  port.selectServer(bindingOf('other'))
  // The test plays the part of the starts here: it takes the recorded action and runs it on the
  // controller.
  const [action] = starts.act.mock.calls[0] as [(controller: ConnectivityCubit) => void]
  action(controller.value)
  expect(port.server?.coreId).toBe('other')
  expect(port.canUnpair).toBe(true)
  port.probeForUser()
  expect(starts.retry).toHaveBeenCalledOnce()
})

test('before the root has started no change counts, but its start does', () => {
  const isNews = startsOrChangesOnceStarted(({ revision }) => revision)
  // The cast will do because the predicate reads just these two fields.
  const at = (rootStarted: boolean, revision: number) => ({ rootStarted, revision }) as Facts
  expect([
    isNews(at(false, 1), at(false, 2)),
    isNews(at(false, 1), at(true, 1)),
    isNews(at(true, 1), at(true, 1)),
    isNews(at(true, 1), at(true, 2)),
  ]).toEqual([false, true, false, true])
})
