/*
 * Plays outages of network and server on a virtual clock, and checks what `afterTunnel` ends with
 * and when.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { afterTunnel } from './after_tunnel.ts'
import { MediaFailure } from './media_failure.ts'

let clock: VirtualClock
beforeEach(() => {
  clock = new VirtualClock().install()
})
afterEach(() => clock.restore())

// The patience with a server starts at its first 503, not at the first try: without a network
// until 300 s it ends at 361, with one from the start at 61.
test.each([
  [300, 350, 'music', 350],
  [700, 700, 'no way', 601],
  [0, 700, 'HTTP 503', 61],
  [300, 700, 'HTTP 503', 361],
])(
  'without a network for %s s, and a server until %s s, there is “%s” after %s s',
  async (networkAt, serverAt, outcome, seconds) => {
    const ask = async () => {
      if (clock.elapsed() < networkAt * 1000)
        throw new MediaFailure('stoppedOpenFailed', 'no way', 'No network', true)
      if (clock.elapsed() < serverAt * 1000)
        throw new MediaFailure('stoppedOpenFailed', 'HTTP 503', 'Service Unavailable')
      return 'music'
    }
    const heard: unknown[] = []
    const hear = (what: string) => heard.push(what, clock.elapsed() / 1000)
    afterTunnel(ask, new AbortController().signal).then(hear, ({ code }) => hear(code))
    // Longer than every row needs, so each outcome has come by then.
    await clock.advance(800_000)
    expect(heard).toEqual([outcome, seconds])
  },
)
