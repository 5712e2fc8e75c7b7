/*
 * Runs `firstAnswer` on a virtual clock against hand-made clients, and counts how many connections
 * are opened and how many of them send a request. The times in the clients decide which call
 * stands first and which come too late.
 */
import { expect, test } from 'vitest'
import { delay } from '#common/clock.ts'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import { SocketFailure } from '../http/failures.ts'
import type { HttpClient, HttpClientAnswer, HttpClientRequest } from '../http/http_client.ts'
import { firstAnswer } from './first_answer.ts'

// Calls start at 0 to 5 seconds, so six wait when the way opens at 5.5. The first to stand asks,
// and the others give up. If it is cut, a seventh is opened a second later and asks again.
test.each([
  ['one asks the server', false, [6, 1]],
  ['another one asks where that is cut', true, [7, 2]],
])('of the calls that come through at the end of a tunnel, %s', async (_, isCut, calls) => {
  const clock = new VirtualClock().install()
  const way = Promise.withResolvers<void>()
  let [opened, asked] = [0, 0]
  const answer = { status: 206 } as HttpClientAnswer
  const request = {
    abort: () => {},
    send: async () => {
      const isFirst = ++asked === 1
      // Keeps the first request under way while the other connections come to stand.
      await settle()
      if (isCut && isFirst) throw new SocketFailure('closed', 'It was cut')
      return answer
    },
  } as unknown as HttpClientRequest
  const client = {
    open: async () => {
      opened++
      await way.promise
      return request
    },
  } as unknown as HttpClient
  const place = { address: 'http://server/music', server: 'http://server/' }
  const first = firstAnswer(client, () => place, {}, new AbortController().signal, undefined)
  await clock.advance(5500)
  way.resolve()
  await clock.advance(2000)
  expect((await first).answer).toBe(answer)
  expect([opened, asked]).toEqual(calls)
  clock.restore()
})

// The first call stands after 1.5 seconds and fails at 3.5. When refused, the second is still
// connecting and isn't waited for. When cut, the second had come too late, and the third finds no
// way.
test.each([
  ['refused', 'while another connection doesn’t stand'],
  ['cut', 'where there is no way any more'],
])('a call that is %s is the last one %s', async kind => {
  const clock = new VirtualClock().install()
  let [opened, asked] = [0, 0]
  const request = {
    setHeader: () => {},
    abort: () => {},
    send: async () => {
      asked++
      await delay(2000)
      if (kind === 'cut') throw new SocketFailure('closed', 'It was cut')
      return { status: 403, reason: 'Forbidden', body: { destroy: () => {} } }
    },
  } as unknown as HttpClientRequest
  const client = {
    open: async () => {
      if (++opened > 2) throw new SocketFailure('refused', 'No way')
      if (opened === 2 && kind === 'refused') await new Promise(() => {})
      await delay(1500)
      return request
    },
  } as unknown as HttpClient
  const place = { address: 'http://server/music', server: 'http://server/' }
  const first = firstAnswer(client, () => place, {}, new AbortController().signal, undefined)
  // Caught before the clock moves, so that the rejection never goes unhandled.
  const failure = first.catch(error => error)
  expect(await Promise.race([failure, clock.advance(10_000)])).toBeInstanceOf(Error)
  expect(asked).toBe(1)
  clock.restore()
})
