/*
 * Lets a talking worker exit several times on a virtual clock and checks how long the shell waits
 * before each replacement.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import type { Port } from '#platform/threads/port.ts'
import { makeTalkingIsolate } from '#src/threads/testing/workers.ts'
import { type ConnectivityIsolateParams, ConnectivityIsolateShell } from './connectivity_isolate_shell.ts'

class Talk extends ConnectivityIsolateShell<ConnectivityIsolateParams> {
  protected readonly isolateName = 'Talk'
  starts = 0

  protected buildConnectivityParams(shellSendPort: Port, bridgePort: Port | undefined) {
    // Parameters are built once per spawn, so this counts the workers really started.
    this.starts++
    return { shellSendPort, bridgePort }
  }
}

let time: VirtualClock
let talk: Talk
beforeEach(() => {
  time = new VirtualClock().install()
  talk = new Talk(makeTalkingIsolate, Promise.resolve())
})
afterEach(async () => {
  time.restore()
  await talk.destroy()
})

test('a worker that dies again and again is replaced ever later, one that has worked for long at once', async () => {
  await talk.init()
  const isReplacedAfter = async (pause: number) => {
    await talk.dispatchUntilEnded('exit', undefined, 'gone')
    const { starts } = talk
    // The exit arrives in real time, whereas the pause runs on the virtual clock: the timer must
    // exist before the clock moves.
    await vi.waitFor(() => expect(time.pendingTimers).toBe(1))
    await time.advance(pause - 1)
    expect(time.pendingTimers).toBe(1)
    await time.advance(1)
    await vi.waitFor(() => expect(talk.starts).toBe(starts + 1))
  }
  await isReplacedAfter(1000)
  await isReplacedAfter(2000)
  // An hour is beyond the ten minutes after which a worker counts as steady, so the pause falls
  // back from 2000 to 1000.
  await time.advance(3_600_000)
  await isReplacedAfter(1000)
})
