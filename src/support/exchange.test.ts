/*
 * Checks on a virtual clock that sending a file and waiting for its answer have separate time
 * limits, using a fake client that spends the same number of minutes on both.
 */
import { expect, onTestFinished, test } from 'vitest'
import { delay } from '#common/clock.ts'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { setHttpOverrides } from '#platform/http/http_client.ts'
import { exchange } from './exchange.ts'

test.each([
  { minutes: 4, what: 'has as long for its answer as it has taken itself' },
  { minutes: 6, what: 'is given up' },
])('a file that takes $minutes min to send $what', async ({ minutes }) => {
  const time = new VirtualClock().install()
  onTestFinished(() => {
    time.restore()
    setHttpOverrides(undefined)
  })
  const open = async (_method: string, _url: URL, signal: AbortSignal) => ({
    setHeader() {},
    async send(body: AsyncIterable<Uint8Array>) {
      for await (const _ of body) await delay(minutes * 60_000, signal)
      await delay(minutes * 60_000, signal)
      return { status: 200, text: async () => 'taken' }
    },
  })
  // The fake has just the members that `exchange` uses.
  setHttpOverrides({ createHttpClient: () => ({ open, configure() {}, close() {} }) as never })
  async function* file() {
    yield new Uint8Array(1)
  }
  const url = new URL('http://support/')
  // Both outcomes are handled before the clock moves, so the rejection can't go unhandled.
  const outcome = exchange({ method: 'PUT', url, body: file(), limit: 300_000 }).then(
    ({ text }) => text,
    () => 'given up',
  )
  // Enough for both halves. With a limit of 5 minutes, 4 + 4 passes although it makes 8, while 6
  // is aborted during the sending.
  await time.advance(minutes * 120_000)
  expect(await outcome).toBe(minutes < 5 ? 'taken' : 'given up')
})
