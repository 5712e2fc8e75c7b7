/*
 * Lets a page hang up over real HTTP while the relay still waits for its answer, and checks that
 * the body which comes too late is closed through its iterator's return.
 */
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test, vi } from 'vitest'
import { partOf } from './sound_bytes.ts'
import { SoundRelay } from './sound_relay.ts'

test('a page that leaves before a far place has begun to come leaves nobody behind who reads it', async () => {
  const relay = new SoundRelay()
  const coming = Promise.withResolvers<void>()
  const leave = vi.fn(async () => ({ done: true as const, value: undefined }))
  // This goes on without end, so the reading can't finish by itself and only a call of return
  // closes it.
  const next = async () => ({ done: false, value: new Uint8Array(1000) })
  const answer = vi.fn(async () => {
    await coming.promise
    return partOf(0, 1e9, 1e9, { [Symbol.asyncIterator]: () => ({ next, return: leave }) })
  })
  const path = relay.offer('1', { answer, release: () => {} }).replace('sound/', '')
  const server = createServer((request, response) => {
    // The answer is held back until the response has closed, so the relay gets its body when
    // nobody is there to take it.
    response.once('close', () => setImmediate(coming.resolve))
    return relay.serve(path, request, response)
  }).listen(0)
  onTestFinished(() => void server.close())
  await once(server, 'listening')
  const page = new AbortController()
  const reading = fetch(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`, page)
  await vi.waitUntil(() => answer.mock.calls.length > 0)
  page.abort()
  await expect(reading).rejects.toThrow()
  await vi.waitUntil(() => leave.mock.calls.length > 0)
})
