/*
 * Feeds scripted events to three judges of the connection: durations of hellos to `PoorLink`,
 * successes and losses to `ServerTracker`, network changes and rounds of hellos to `RecheckRound`.
 * The link cases pass their times in as arguments, while the other two classes read the shared
 * clock, which the tests move by hand. Each case builds its own instances, and the clock is
 * renewed before every test, so no case depends on another.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { EpochCounter } from '#src/connectivity/network/epochs.ts'
import type { RawResult } from '#src/connectivity/network/raw_result.ts'
import { PoorLink } from './poor_link.ts'
import { RecheckRound } from './recheck_round.ts'
import { ServerTracker } from './server_tracker.ts'

const seconds = 1000

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
afterEach(() => time.restore())

describe('the link', () => {
  const results = {
    answer: { status: 200, firstByteReceived: true },
    timeout: { firstByteReceived: false, cause: 'timeout' },
    /** … but the endpoint sent bytes to others. */
    busy: { firstByteReceived: false, cause: 'timeout', endpointSentBytes: true },
    stopped: { firstByteReceived: false, cause: 'timeout' },
  } as const satisfies Record<string, RawResult>

  type Hello = [sent: number, ended: number, result: keyof typeof results]

  /** The limit is that of the next hello, when the last has ended. All in seconds. */
  const links: [string, Hello[], string][] = [
    ['that is late once', [[0, 2, 'answer']], 'late 10'],
    ['that answers fast', [[0, 0.5, 'answer']], 'good 5'],
    [
      'that was late long ago',
      [
        [0, 3, 'answer'],
        [40, 40.1, 'answer'],
        [50, 50.1, 'answer'],
      ],
      'good 6',
    ],
    [
      'that was late just now',
      [
        [0, 3, 'answer'],
        [10, 10.1, 'answer'],
        [20, 20.1, 'answer'],
      ],
      'late 10',
    ],
    [
      'that is late again and again',
      [
        [0, 2, 'answer'],
        [10, 12, 'answer'],
      ],
      'poor late 10',
    ],
    [
      'that is late now and then',
      [
        [0, 2, 'answer'],
        [10, 10.1, 'answer'],
        [20, 22, 'answer'],
      ],
      'late 10',
    ],
    [
      'on which hellos queue',
      [
        [0, 2, 'answer'],
        [1, 3, 'answer'],
      ],
      'late 10',
    ],
    [
      'on which a later hello is answered first, and the other was given up',
      [
        [0, 4, 'stopped'],
        [1, 3, 'answer'],
        [10, 12, 'answer'],
      ],
      'poor late 10',
    ],
    [
      'that breaks off right after answers',
      [
        [0, 0.1, 'answer'],
        [2, 7, 'timeout'],
        [2.5, 7.5, 'timeout'],
      ],
      'poor 10',
    ],
    [
      'that is simply gone',
      [
        [0, 0.1, 'answer'],
        [5, 10, 'timeout'],
        [10, 15, 'timeout'],
      ],
      'good 5',
    ],
    [
      'that others keep busy',
      [
        [0, 5, 'busy'],
        [5, 10, 'busy'],
      ],
      'poor late 10',
    ],
  ]
  test.each(links)('%s', (_, hellos, expected) => {
    const link = new PoorLink()
    const events = hellos.flatMap(([sent, ended, result]) => {
      const hello = {}
      return [
        { at: sent, run: () => link.sent(hello, sent * seconds) },
        {
          at: ended,
          // Only `stopped` ends as stale, so it spoils no hello that overlapped it. In the case
          // with the given-up hello, the answer at 3 has to wait, counts as out alone once the
          // stop comes at 4, and gives the first strike; the late answer at 12 gives the second,
          // hence poor.
          run: () => link.ended(hello, ended * seconds, results[result], result === 'stopped'),
        },
      ]
    })
    // The sort is stable, so at equal times the earlier hello ends before the next is sent.
    // Otherwise the second busy hello, sent at 5, would overlap the first, be spoiled and give no
    // strike.
    events.sort((a, b) => a.at - b.at)
    for (const { run } of events) run()
    const words = [link.isPoor && 'poor', link.isLate && 'late'].filter(word => word !== false)
    // An old late answer still shapes the limit of a link that is good again: the 3 seconds from
    // the start, doubled, give 6 at 50.1, because they are kept for 120 seconds.
    const limit = link.limitOf((events.at(-1)?.at ?? 0) * seconds, true) / seconds
    expect(`${words.join(' ') || 'good'} ${limit}`).toBe(expected)
  })
})

describe('the server', () => {
  const given = () => {
    const epochs = new EpochCounter()
    const tracker = new ServerTracker(epochs, undefined)
    tracker.succeeded(epochs.next())
    return { epochs, tracker }
  }

  test('has a while after each success in which losses weigh less', async () => {
    const { epochs, tracker } = given()
    await time.advance(10 * seconds)
    const verdicts = [1, 2, 3].map(() => {
      tracker.lost(epochs.next(), false)
      return tracker.verdict
    })
    expect(verdicts).toEqual(['failing', 'failing', 'unstable'])
    expect(tracker.applyGraceEnd()).toBe(30 * seconds)
    await time.advance(20 * seconds)
    // Grace counts from the success at 0, not from the first loss at 10, so it is over now. This
    // call itself turns `unstable` into `unreachable`, which is why the verdict is read after it.
    expect(tracker.applyGraceEnd()).toBeUndefined()
    expect(tracker.verdict).toBe('unreachable')
    // The long outage counts from the moment the verdict became `unreachable`, at 30, not from the
    // first loss.
    await time.advance(30 * seconds)
    tracker.applyUnreachableLong()
    expect(tracker.unreachableLong).toBe(true)
  })

  test('is gone after two losses once that is over, also when the phone has slept through it', () => {
    const { epochs, tracker } = given()
    // The tracker ends the grace as soon as either of its clocks is 30 seconds on, so this jump is
    // enough.
    time.setNow(time.now() + 120 * seconds)
    tracker.lost(epochs.next(), false)
    expect(tracker.verdict).toBe('failing')
    tracker.lost(epochs.next(), false)
    expect(tracker.verdict).toBe('unreachable')
    tracker.lostRecheck()
    expect(tracker.verdict).toBe('unreachable')
  })
})

describe('after a change of the network', () => {
  test('an early round may settle it; if the network then goes, the next waits for the window', async () => {
    const recheck = new RecheckRound()
    recheck.networkChanged()
    expect([recheck.due, recheck.startsAt]).toEqual(['afterChange', 1 * seconds])
    await time.advance(1 * seconds)
    const early = recheck.startRound(1)
    expect(recheck.startsAt).toBe(3 * seconds)
    expect(recheck.isRunningRound(early)).toBe(true)
    // The pass is booked for the window's end at 3, which is still ahead, so the loss at 1 can
    // undo it. An undone pass costs the next window its early round: the start is 1 + 3 = 4, not
    // 2.
    recheck.passed()
    expect(recheck.due).toBe('none')
    recheck.networkLost()
    recheck.networkBack({ immediately: false })
    expect([recheck.due, recheck.startsAt]).toEqual(['afterLoss', 4 * seconds])
  })

  test('only a regular round that all endpoints miss ends the recheck without an answer', async () => {
    const recheck = new RecheckRound()
    recheck.networkBack({ immediately: false })
    await time.advance(1 * seconds)
    const early = recheck.startRound(2)
    expect([recheck.missedIn(early), recheck.missedIn(early), recheck.due]).toEqual([
      false,
      false,
      'afterLoss',
    ])
    await time.advance(2 * seconds)
    const regular = recheck.startRound(2)
    expect(recheck.startsAt).toBeUndefined()
    // A straggler of the early round must not use up one of the regular round's two misses, or the
    // recheck would end one endpoint too soon.
    expect(recheck.missedIn(early)).toBe(false)
    expect([recheck.missedIn(regular), recheck.missedIn(regular), recheck.due]).toEqual([false, true, 'none'])
  })
})
