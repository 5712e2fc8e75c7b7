/*
 * Puts a connectivity controller into a made-up world of transport, session, store and virtual
 * clock, changes one thing at a time and checks what the rest of the application would be told. A
 * table of changes feeds one parameterised test, which flattens the answers for screens, cars and
 * requests into a single line and compares it at several moments. The remaining tests look at what
 * is written to the store, at which calls go out and how often, and at the wait for a server
 * update. Time passes through the shared virtual clock, so a test has to advance it before it can
 * see the effect of a timer or a delayed answer.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { replaceRandom } from '#common/random.ts'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import { denied, noAnswer } from '#src/connectivity/session/key_protocol.ts'
import { keyOf } from '#src/connectivity/session/testing/test_session.ts'
import { carAnswer } from './answers/car_answer.ts'
import { lockoutAnswer } from './answers/lockout.ts'
import { cloudRequestAnswer, serverRequestAnswer } from './answers/request_answers.ts'
import { connectivityStatusOf, screenAnswer } from './answers/screen_answer.ts'
import { waitForServerUpdate } from './server_update_wait.ts'
import { bindingOf, givenConnected, givenConnectivity } from './testing/test_connectivity.ts'
import { entryOf } from './testing/test_transport.ts'

/**
 * Times are in milliseconds, so 10 * minutes is 600,000.
 */
const seconds = 1000
const minutes = 60 * seconds

/**
 * Assigned anew before each test, so no test starts at the time that another one has reached.
 */
let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
  // With a fixed number, whatever draws on chance comes out the same in every run, and the moments
  // expected below can be exact.
  replaceRandom({ next: () => 0.5, uuid: () => '' })
})
afterEach(() => {
  // Both replacements are global; left in place, they would reach into whatever runs next in the
  // same process.
  time.restore()
  replaceRandom(undefined)
})

type World = Awaited<ReturnType<typeof givenConnected>>

/** Everything that anybody shows or does about the connection, in one line. */
function answersOf({ controller: { state: facts } }: World): string {
  // The server's answer is an object of which just the outcome goes into the line; the cloud's
  // answer is a plain word.
  const server = serverRequestAnswer(facts)
  return [
    screenAnswer(facts),
    carAnswer(facts),
    connectivityStatusOf(facts),
    `server ${server.outcome}`,
    `cloud ${cloudRequestAnswer(facts)}`,
    lockoutAnswer(facts) ?? 'no lockout',
  ].join(', ')
}

/**
 * The six parts stand in the order in which answersOf joins them: screen, car, status, server
 * request, cloud request, lockout. An expectation that differs in one part is made from these
 * lines with replace.
 */
const connected = 'connected, online, available, server send, cloud send, no lockout'
const offline = 'offline, connecting, offline, server blocked, cloud blocked, no lockout'
const unreachable =
  'serverUnreachable, connecting, serverUnavailable, server awaitProbe, cloud send, no lockout'
/**
 * The state between a return of the network and the first verdict: requests to the server wait,
 * those to the cloud already go.
 */
const checking = 'connected, connecting, available, server awaitVerdict, cloud send, no lockout'
/**
 * Differs from the connected line in the car's part alone; requests still go to the server.
 */
const suspicious = 'connected, connecting, available, server send, cloud send, no lockout'

/** What happens to a phone that is connected, and what it answers after that many seconds. */
const changes: [string, (world: World) => unknown, [after: number, answers: string][]][] = [
  ['nothing happens', () => {}, [[600, connected]]],
  [
    'the network goes',
    ({ controller }) => controller.onOsConnectivity(false, { type: 'none' }),
    [[0, offline]],
  ],
  [
    'the network comes back',
    async ({ controller }) => {
      // The controller reacts to a change of state, so the loss has to be reported first; a second
      // "online" in a row would not count as a return.
      controller.onOsConnectivity(false, { type: 'none' })
      await time.advance(minutes)
      controller.onOsConnectivity(true, { type: 'cellular' })
    },
    [
      [0, checking],
      [2, connected],
    ],
  ],
  [
    'another network takes over',
    ({ controller }) => controller.onNetworkChanged({ type: 'cellular' }),
    [
      [0, connected],
      [10, connected],
    ],
  ],
  [
    'the user goes offline',
    ({ controller }) => controller.setForcedOffline(true),
    [[0, 'offline, chosenOffline, offline, server blocked, cloud blocked, no lockout']],
  ],
  [
    'the user comes back from being offline',
    async ({ controller }) => {
      // Coming back by choice lets the controller check at once, so a tenth of a second is enough
      // here, while a returning network is given two seconds.
      controller.setForcedOffline(true)
      await time.advance(minutes)
      controller.setForcedOffline(false)
    },
    [
      [0, checking],
      [0.1, connected],
    ],
  ],
  [
    'the server falls silent',
    ({ transport }) => transport.servers.clear(),
    [
      [10, connected],
      [10, suspicious],
      [10, unreachable],
      [600, unreachable],
    ],
  ],
  [
    'the server falls silent, and the cloud misses it too',
    ({ transport }) => {
      // The cloud's word changes the lockout and nothing else: 30 seconds in there is none yet,
      // and 90 seconds in the server counts as offline.
      transport.servers.clear()
      transport.entries = [entryOf('core', { isOnline: false })]
    },
    [
      [30, unreachable],
      [60, unreachable.replace('no lockout', 'serverOffline')],
    ],
  ],
  [
    'the server has moved to another address',
    ({ transport }) => {
      // The cloud's entry is the one place that tells the new address. Without it the car would be
      // told "connecting" after 20 seconds, as when the server just falls silent.
      transport.servers.clear()
      transport.servers.set('https://away/', 'usual')
      transport.entries = [entryOf('core', { localEndpoints: ['https://away'] })]
    },
    [
      [20, connected],
      [60, connected],
    ],
  ],
  [
    'the server has moved, and a stranger has its old address',
    ({ transport }) => {
      // The old address still answers, but with a 404. That must not be taken for the server, nor
      // end in a lockout while the cloud knows the right address.
      transport.servers.set('http://home/', 404)
      transport.servers.set('https://away/', 'usual')
      transport.entries = [entryOf('core', { localEndpoints: ['https://away'] })]
    },
    [
      [60, connected],
      [600, connected],
    ],
  ],
  [
    'server and cloud fall silent',
    ({ transport }) => {
      // With both silent the screen names the cloud instead of the server; the other five parts
      // stay as they are for an unreachable server.
      transport.servers.clear()
      transport.cloud = 'silent'
    },
    [[60, unreachable.replace('serverUnreachable', 'cloudUnreachable')]],
  ],
  [
    'the cloud alone falls silent',
    ({ transport }) => {
      // The server goes on answering, so ten minutes without the cloud change nothing.
      transport.cloud = 'silent'
    },
    [[600, connected]],
  ],
  [
    'something else answers at the address of the server',
    ({ transport }) => transport.servers.set('http://home/', 404),
    [[10, unreachable.replace('no lockout', 'serverUpdateRequired')]],
  ],
  [
    'the server refuses every key',
    async ({ session }) => {
      // Each refusal names the key generation in use at that moment. Settling in between lets the
      // session deal with the first one before the generation is read again.
      for (let key = 0; key < 2; key++) {
        session.noteRefused('server', session.state.credentials?.keyGeneration ?? 0)
        await settle()
      }
    },
    [[3600, 'connected, noServer, offline, server sessionError, cloud send, pairingRefused']],
  ],
  [
    'the server is not signed in any more',
    ({ transport, controller }) => {
      // A changed entry has no effect until it is fetched; the change of network gives the
      // controller a reason to look again within the ten seconds.
      transport.entries = [entryOf('core', { clientData: { accountStatus: 'Unauthorized' } })]
      controller.onNetworkChanged({ type: 'wifi' })
    },
    [[10, connected.replace('no lockout', 'serverAccountIssue')]],
  ],
  [
    'the cloud denies another key',
    ({ protocol }) => {
      // A denial ends the session within the hour, whereas a renewal without an answer, as in the
      // next case, leaves the old key in use until it runs out.
      protocol.onRenew = async () => denied
    },
    [[3600, 'unauthorized, notSignedIn, offline, server sessionError, cloud sessionError, no lockout']],
  ],
  [
    'the key runs out',
    ({ protocol }) => {
      // Still connected after 36,000 seconds, expired when looked at 90 seconds later.
      protocol.onRenew = async () => noAnswer
    },
    [
      [10 * 3600, connected],
      [90, 'sessionExpired, connecting, offline, server sessionError, cloud sessionError, no lockout'],
    ],
  ],
  [
    "the server's keypair runs out",
    ({ protocol }) => {
      // Just the server's keypair is missing, so requests to the cloud still go out while those to
      // the server fail with a session error.
      protocol.onFetchKeypair = async () => noAnswer
    },
    [[24 * 3600 + 90, 'cloudUnreachable, connecting, offline, server sessionError, cloud send, no lockout']],
  ],
  ['the clock is set a day ahead', () => time.setNow(time.now() + 24 * 60 * minutes), [[7200, connected]]],
  [
    'the user leaves the server',
    ({ controller }) => controller.unpair(),
    [[0, 'unpaired, noServer, offline, server blocked, cloud send, no lockout']],
  ],
  [
    'the user signs out',
    async ({ controller, session }) => {
      // The server is left first, so the expected line shows neither a binding nor a session.
      controller.unpair()
      await session.logout()
    },
    [[0, 'loggedOut, notSignedIn, offline, server blocked, cloud blocked, no lockout']],
  ],
]

describe('what screens, cars and requests are told after', () => {
  test.each(changes)('%s', async (_, change, expected) => {
    // The world is checked before the change too; otherwise a case that expects "connected" could
    // pass without the change having been survived.
    const world = await givenConnected()
    await time.advance(30 * seconds)
    expect(answersOf(world)).toBe(connected)
    // Some changes return a promise and others nothing; awaiting copes with both.
    await change(world)
    for (const [after, answers] of expected) {
      // The seconds add up. A list of 10, 10, 10 and 600 is checked 10, 20, 30 and 630 seconds
      // after the change.
      await time.advance(after * seconds)
      expect(answersOf(world)).toBe(answers)
    }
  })
})

describe('the bound server', () => {
  test('shows before anything runs, with the network that was read, or a cellular one', async () => {
    const { controller } = givenConnectivity()
    // No network type is given, which counts as cellular and therefore as online.
    controller.seed(bindingOf('core'), undefined, undefined)
    expect(controller.state.connection).toMatchObject({
      binding: { coreId: 'core' },
      online: true,
      networkType: 'cellular',
      discovered: { accountStatus: 'unknown' },
    })
    // A second seed replaces the first one whole: the binding is gone, and the older server shows
    // as being restored.
    controller.seed(undefined, 'none', bindingOf('old'))
    expect(controller.state.connection).toMatchObject({
      binding: undefined,
      restoring: { coreId: 'old' },
      online: false,
    })
    // From here on the seeded network no longer stands in, and the real reading decides.
    controller.onFirstReadingEnded()
    controller.onOsConnectivity(true, { type: 'wifi' })
    expect(controller.state.connection).toMatchObject({ online: true, networkType: 'wifi' })
  })

  test('is remembered once it has answered, and never in place of a later choice', async () => {
    const { controller, store, transport } = await givenConnected()
    const endpoints = ['http://cellar', 'http://attic']
    // Nobody answers at first, so the new choice stays pending and the store keeps the server
    // before.
    transport.servers.clear()
    transport.entries = [entryOf('other', { localEndpoints: endpoints })]
    controller.selectServer(bindingOf('other', { connectivityEndpoints: endpoints }))
    await time.advance(20 * seconds)
    expect(store.binding).toMatchObject({ coreId: 'core' })
    expect(controller.state.connection.bindingStored).toBe(false)
    // One of the two endpoints starts to answer. Nothing is written until a hello has found it,
    // which is why the old profile is still stored on the next line.
    transport.servers.set('http://attic/', 'usual')
    expect(store.profileId).toBe('ada')
    await time.advance(2 * seconds)
    expect(store.profileId).toBeUndefined()
    // The endpoint that answered has moved to the front: cellar, attic has become attic, cellar.
    const attic = { coreId: 'other', connectivityEndpoints: ['http://attic/', 'http://cellar/'] }
    expect(store.binding).toMatchObject(attic)
    // Comes after the user's choice and must not replace it.
    await controller.takeStoredBinding(bindingOf('core'), undefined)
    expect(controller.state.connection.binding).toMatchObject(attic)
    // Binding fails before anything else has been touched, so the server chosen earlier stays
    // bound.
    expect(() => controller.selectServer(bindingOf('core', { connectivityEndpoints: [] }))).toThrow(
      'is empty',
    )
    expect(controller.state.connection.binding).toMatchObject(attic)
    controller.unpair()
    // Clearing is queued behind earlier writes, so the store can be looked at only after the queue
    // has run.
    await controller.storeWritten
    expect(store.binding).toBeUndefined()
  })

  test('keeps its profile for as long as the account stays', async () => {
    const { controller, session, store } = await givenConnected()
    expect(controller.selectProfile('grace')).toBe(true)
    await controller.storeWritten
    expect(store.profileId).toBe('grace')
    await session.logout()
    // Signed out, there is nobody to have a profile, so the choice is turned down. The server
    // itself stays bound, and just the stored profile is removed.
    expect(controller.selectProfile('grace')).toBe(false)
    await settle()
    expect(store.profileId).toBeUndefined()
    expect(controller.state.connection.binding).toMatchObject({ coreId: 'core', profileId: undefined })
  })

  test('of an older version is bound again as soon as the cloud tells where it is', async () => {
    const world = givenConnectivity()
    const { controller, session, transport, store, keyStore } = world
    keyStore.stored = keyOf('ada')
    // The cloud fails at first, and the older binding has no endpoints of its own, so there is
    // nothing yet that could be bound.
    transport.cloud = 503
    controller.onOsConnectivity(true, { type: 'wifi' })
    await session.load()
    // Kept rather than awaited, because restoring waits for the cloud and that takes virtual time,
    // which passes on the next line.
    const taken = controller.takeStoredBinding(
      undefined,
      bindingOf('core', { connectivityEndpoints: [], profileId: 'ada' }),
    )
    await time.advance(seconds)
    await taken
    controller.onRootStarted()
    // Screen and car differ here: nothing is bound for the screen, but the car is told that a
    // server is still being restored.
    expect(screenAnswer(controller.state)).toBe('unpaired')
    expect(carAnswer(controller.state)).toBe('connecting')
    transport.cloud = 'usual'
    await time.advance(10 * minutes)
    // A working cloud alone doesn't bring another attempt; the single call is the one that failed.
    // Losing and regaining the network does.
    expect(transport.calls).toEqual(['discover'])
    controller.onOsConnectivity(false, { type: 'none' })
    controller.onOsConnectivity(true, { type: 'wifi' })
    await time.advance(seconds)
    expect(screenAnswer(controller.state)).toBe('connected')
    // The endpoint comes from the cloud's answer, the profile from the older binding.
    expect(store.binding).toMatchObject({ connectivityEndpoints: ['http://home/'], profileId: 'ada' })
  })
})

describe('hellos and discoveries', () => {
  const countOf = ({ transport: { calls } }: World, call: string) => calls.filter(c => c === call).length

  test('go out at once to all endpoints of a stored server, then rarely to the one that answers', async () => {
    const world = await givenConnected(
      bindingOf('core', { connectivityEndpoints: ['http://away/', 'http://home/'] }),
    )
    await time.advance(seconds)
    expect(world.transport.calls.slice(0, 2)).toEqual(['http://away/', 'http://home/'])
    expect(world.controller.state.connection.binding?.connectivityEndpoints[0]).toBe('http://home/')
    const before = countOf(world, 'http://home/')
    await time.advance(minutes)
    // Six in a minute makes one hello every ten seconds.
    expect(countOf(world, 'http://home/') - before).toBe(6)
    expect(countOf(world, 'discover')).toBe(1)
  })

  test('rest while the application is idle in the background', async () => {
    const world = await givenConnected()
    await time.advance(seconds)
    world.app.onLifecycle('hidden')
    // Counted after going into the background, so that a later difference can come only from calls
    // made while hidden.
    const before = world.transport.calls.length
    await time.advance(10 * minutes)
    expect(world.transport.calls).toHaveLength(before)
    world.app.onLifecycle('resumed')
    // One millisecond is enough: both calls are due at once on return and don't wait for the next
    // regular hello.
    await time.advance(1)
    expect(world.transport.calls.slice(before)).toEqual(['discover', 'http://home/'])
  })

  test('are asked for after a failed request, but not again within a second', async () => {
    const world = await givenConnected()
    await time.advance(5 * seconds)
    const before = countOf(world, 'http://home/')
    // Three demands within 300 milliseconds lead to a single hello.
    for (let probe = 0; probe < 3; probe++) {
      world.controller.probeAfterFailure()
      await time.advance(100)
    }
    expect(countOf(world, 'http://home/') - before).toBe(1)
  })

  test('that come back after the network or the server has changed tell nothing', async () => {
    const { controller, transport } = await givenConnected()
    await time.advance(seconds)
    // The hello to the old server takes three seconds and is still under way when the other one is
    // chosen. Its answer arrives before the check at four seconds and must not give the new server
    // a verdict.
    transport.latency = 3 * seconds
    controller.probeNow()
    controller.selectServer(bindingOf('other', { connectivityEndpoints: ['http://nowhere/'] }))
    await time.advance(4 * seconds)
    expect(controller.state.connection).toMatchObject({ verdict: 'unknown', bindingStored: false })
    expect(controller.state.connection.binding?.connectivityEndpoints).toEqual(['http://nowhere/'])
  })

  test('that are lost while others still get bytes leave the server connected, but in doubt', async () => {
    const { controller, transport } = await givenConnected()
    await time.advance(seconds)
    // Bytes that arrive for other requests speak for the server although its hellos are lost. Once
    // they stop too, the verdict falls.
    transport.serverSentBytes = true
    transport.servers.clear()
    await time.advance(minutes)
    expect(controller.state.connection).toMatchObject({ verdict: 'reachable', heldByTraffic: true })
    transport.serverSentBytes = false
    await time.advance(minutes)
    expect(controller.state.connection).toMatchObject({ verdict: 'unreachable', heldByTraffic: false })
  })

  test('nothing goes out or is published once the controller is closed', async () => {
    const { controller, transport } = await givenConnected()
    controller.close()
    const [facts, before] = [controller.state, transport.calls.length]
    controller.setForcedOffline(true)
    controller.probeNow()
    await time.advance(10 * minutes)
    expect(transport.calls).toHaveLength(before)
    // Compares identity, not content: not even an equal state may have been published.
    expect(controller.state).toBe(facts)
  })
})

test('an update of the server is watched to its end; the time in the background does not count', async () => {
  const { controller, transport, app } = await givenConnected()
  const status = (updateStatus: string) => {
    transport.entries = [entryOf('core', { clientData: { updateStatus } })]
  }
  const wait = () => waitForServerUpdate(controller, controller, new AbortController().signal)
  status('Installing')
  const first = wait()
  // The time in the foreground is 200 + 99 + 1 = 300 seconds, at which the wait times out. The
  // hour in between would have used it up long before if it counted.
  await time.advance(200 * seconds)
  app.onLifecycle('hidden')
  await time.advance(60 * minutes)
  app.onLifecycle('resumed')
  await time.advance(99 * seconds)
  expect(controller.state.connection.updateWatch).toBe('watching')
  await time.advance(seconds)
  expect(await first).toBe('timedOut')
  const second = wait()
  // Set after the second wait has begun, so the watch itself has to notice the end, here within
  // ten seconds.
  status('UpToDate')
  await time.advance(10 * seconds)
  expect(await second).toBe('done')
})
