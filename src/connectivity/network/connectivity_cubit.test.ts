import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { replaceRandom } from '#common/random.ts'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import { denied, noAnswer } from '#src/connectivity/session/key_protocol.ts'
import { carAnswer } from './answers/car_answer.ts'
import { lockoutAnswer } from './answers/lockout.ts'
import { cloudRequestAnswer, serverRequestAnswer } from './answers/request_answers.ts'
import { connectivityStatusOf, screenAnswer } from './answers/screen_answer.ts'
import { bindingOf, givenConnected, givenConnectivity } from './testing/test_connectivity.ts'
import { entryOf } from './testing/test_transport.ts'

const seconds = 1000
const minutes = 60 * seconds

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
  replaceRandom({ next: () => 0.5, uuid: () => '' })
})
afterEach(() => {
  time.restore()
  replaceRandom(undefined)
})

type World = Awaited<ReturnType<typeof givenConnected>>

/** Everything that anybody shows or does about the connection, in one line. */
function answersOf({ controller: { state: facts } }: World): string {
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

const connected = 'connected, online, available, server send, cloud send, no lockout'
const offline = 'offline, connecting, offline, server blocked, cloud blocked, no lockout'
const unreachable =
  'serverUnreachable, connecting, serverUnavailable, server awaitProbe, cloud send, no lockout'
const checking = 'connected, connecting, available, server awaitVerdict, cloud send, no lockout'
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
    'server and cloud fall silent',
    ({ transport }) => {
      transport.servers.clear()
      transport.cloud = 'silent'
    },
    [[60, unreachable.replace('serverUnreachable', 'cloudUnreachable')]],
  ],
  [
    'the cloud alone falls silent',
    ({ transport }) => {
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
    ({ transport }) => transport.servers.set('http://home/', 401),
    [[10, 'connected, noServer, offline, server sessionError, cloud send, pairingRefused']],
  ],
  [
    'the server is not signed in any more',
    ({ transport, controller }) => {
      transport.entries = [entryOf('core', { clientData: { accountStatus: 'Unauthorized' } })]
      controller.onNetworkChanged({ type: 'wifi' })
    },
    [[10, connected.replace('no lockout', 'serverAccountIssue')]],
  ],
  [
    'the cloud denies another key',
    ({ protocol }) => {
      protocol.onRenew = async () => denied
    },
    [[3600, 'unauthorized, notSignedIn, offline, server sessionError, cloud sessionError, no lockout']],
  ],
  [
    'the key runs out',
    ({ protocol }) => {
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
      controller.unpair()
      await session.logout()
    },
    [[0, 'loggedOut, notSignedIn, offline, server blocked, cloud blocked, no lockout']],
  ],
]

describe('what screens, cars and requests are told after', () => {
  test.each(changes)('%s', async (_, change, expected) => {
    const world = await givenConnected()
    await time.advance(30 * seconds)
    expect(answersOf(world)).toBe(connected)
    await change(world)
    for (const [after, answers] of expected) {
      await time.advance(after * seconds)
      expect(answersOf(world)).toBe(answers)
    }
  })
})
