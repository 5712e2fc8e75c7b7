/*
 * Sends a row of requests through one SyncSender to a pretended server of a given speed and reads
 * the timeout that each was given. The sender remembers a cut-off between calls, so the
 * expectations depend on their order.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { delay } from '#common/clock.ts'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { ServerUnreachableException } from '#src/connectivity/network/gate_exceptions.ts'
import { ServerResponse } from '#src/connectivity/services/server_response.ts'
import { SyncSender } from './sync_sender.ts'

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
afterEach(() => time.restore())

test('a server that was cut off gets more time, until it is fast again', async () => {
  const sender = new SyncSender()
  /** Gives the limit, in seconds, for a server that takes so long. */
  const limitFor = async (seconds: number, token: string | null = 't', continuesPartialSync = false) => {
    let limit = 0
    const post = async (_path: string, _content: unknown, { timeout = 0 } = {}) => {
      limit = timeout
      await delay(Math.min(seconds * 1000, timeout))
      // An answer that takes exactly the limit counts as cut off.
      if (seconds * 1000 >= timeout) throw new ServerUnreachableException()
      return new ServerResponse(200, {}, Buffer.from(''))
    }
    const sent = sender.post({ post }, { token }, { continuesPartialSync }).catch(() => {})
    // Longer than the longest limit of 240 seconds, so every request has ended.
    await time.advance(300_000)
    await sent
    return limit / 1000
  }
  expect(await limitFor(1, null)).toBe(240)
  expect(await limitFor(1, 't', true)).toBe(240)
  expect(await limitFor(29)).toBe(30)
  expect(await limitFor(40)).toBe(30)
  // The cut-off at 30 seconds just before has raised the limit. The 29-second answer further down
  // still gets 240, but brings 30 back for the next.
  expect(await limitFor(40)).toBe(240)
  expect(await limitFor(300)).toBe(240)
  expect(await limitFor(29)).toBe(240)
  expect(await limitFor(1)).toBe(30)
})
