import { afterEach, beforeEach, expect, test } from 'vitest'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import { bindingOf, givenConnectivity } from '#src/connectivity/network/testing/test_connectivity.ts'
import { keyOf } from '#src/connectivity/session/testing/test_session.ts'
import { CarFeed } from './car_feed.ts'
import { carStateText } from './car_wait.ts'

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
afterEach(() => time.restore())

test('a car shows that it loads until the first word on the server, and again with another one', async () => {
  const { controller, session, app, transport } = givenConnectivity()
  const feed = new CarFeed(controller)
  const shown = [carStateText(feed.current)]
  feed.changes.subscribe(state => shown.push(carStateText(state)))
  const signedOut: boolean[] = []
  feed.signedOut.subscribe(isSignedOut => signedOut.push(isSignedOut))

  app.start({ carAttached: true, lifecycle: 'resumed', playing: false })
  controller.onOsConnectivity(true, { type: 'wifi' })
  await session.load()
  controller.onRootStarted()
  await settle()
  await session.onLoggedIn(keyOf('ada'))
  await settle()
  controller.selectServer(bindingOf('core'))
  controller.selectProfile('ada')
  await time.advance(5000)
  transport.servers.clear()
  await time.advance(60_000)
  transport.servers.set('http://home/', 'usual')
  controller.setForcedOffline(true)
  await time.advance(1000)
  expect(shown).toEqual([
    'starting, loading',
    'notSignedIn',
    'noServer',
    'noProfile, loading',
    'starting, loading',
    'online',
    'connecting',
    'chosenOffline',
  ])
  expect(signedOut).toEqual([false, true, false])

  feed.close()
  controller.setForcedOffline(false)
  await time.advance(5000)
  expect(shown.length).toBe(8)
})
