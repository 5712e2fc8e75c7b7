import { connect } from 'node:net'
import { text } from 'node:stream/consumers'
import { afterEach, expect, test, vi } from 'vitest'
import { realClock, replaceClock } from '#common/clock.ts'
import { phoneControl } from '#platform/phone.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { Logger, type LogRecord } from '#src/logging/logger.ts'
import { DrellLumoNotRenderingException } from '../state_capture.ts'
import { givenServer } from '../testing/test_server.ts'
import { type DrellLumoRouteMount, ok, Refusal } from './route.ts'

const app = givenTestApp()
const stopped = vi.fn()
const work = { begins: vi.fn(), end: () => {} }

const shop: DrellLumoRouteMount = {
  prefix: '/shop',
  stop: stopped,
  routes: {
    '/': { GET: { answer: () => ok({ isOpen: true }) } },
    '/window': { GET: { needsScreen: true, answer: () => ok({}) } },
    '/order': {
      POST: {
        slot: 'action',
        refusalStart: { success: false },
        answer: async ({ readBody }) => ok({ length: (await readBody()).length }),
      },
    },
    '/work': {
      GET: {
        slot: 'action',
        answer: () => {
          work.begins()
          return new Promise(resolve => {
            work.end = () => resolve(ok({}))
          })
        },
      },
    },
    '/closed': {
      GET: { answer: () => Promise.reject(new Refusal(409, 'Closed', 'come back')) },
    },
    '/dark': { GET: { answer: () => Promise.reject(new DrellLumoNotRenderingException('at night')) } },
    '/broken': { GET: { answer: () => Promise.reject(new Error('a secret')) } },
  },
}
const shopServer = givenServer(() => [shop])
const { ask } = shopServer
afterEach(() => phoneControl.lifecycle.report(undefined))

/** Sends this and gives all that comes back until the connection ends. */
function sendLines(...lines: string[]): Promise<string> {
  const socket = connect(shopServer.port, '127.0.0.1')
  socket.write(lines.join('\r\n'))
  return text(socket)
}
const token = 'Authorization: Bearer a token'

test.each([
  ['the token', '/shop', [token], '200 OK'],
  ['no token', '/shop', [], '401 Unauthorized'],
  ['no token, for something that is not there', '/nowhere', [], '401 Unauthorized'],
  ['another token', '/shop', [`${token}s`], '401 Unauthorized'],
  ['the token twice', '/shop', [token, token], '401 Unauthorized'],
])('who sends %s', async (_, path, headers, status) => {
  const answer = await sendLines(
    `GET ${path} HTTP/1.1`,
    'Host: phone',
    'Connection: close',
    ...headers,
    '',
    '',
  )
  expect(answer).toContain(`HTTP/1.1 ${status}`)
  expect(answer.includes('isOpen')).toBe(status === '200 OK')
})

test('what is asked finds its answer, or hears why there is none', async () => {
  const logged: LogRecord[] = []
  const log = (record: LogRecord) => logged.push(record)
  Logger.root.addListener(log)
  expect(await ask('GET', '/shop/')).toEqual([200, { isOpen: true }])
  expect(await ask('GET', '/shopping')).toEqual([404, { error: 'NotFound' }])
  expect(await ask('PUT', '/shop')).toEqual([405, { error: 'MethodNotAllowed' }])
  expect(await ask('GET', '/shop/closed')).toEqual([409, { error: 'Closed', message: 'come back' }])
  expect(await ask('GET', '/shop/dark')).toEqual([503, { error: 'not_rendering' }])
  const internal = { error: 'Internal', message: 'Internal server error' }
  expect(await ask('GET', '/shop/broken')).toEqual([500, internal])
  Logger.root.removeListener(log)
  expect(logged.map(({ message, error }) => [message, error])).toEqual([
    ['Drell Lumo /shop/dark not rendering: at night', undefined],
    ['Drell Lumo internal server error (Error)', undefined],
  ])

  expect(await ask('GET', '/shop/window')).toEqual([200, {}])
  phoneControl.lifecycle.report('hidden')
  expect(await ask('GET', '/shop/window')).toEqual([503, { error: 'not_rendering' }])
})

test('there is one action at a time', async () => {
  const first = ask('GET', '/shop/work')
  await vi.waitFor(() => expect(work.begins).toHaveBeenCalled())
  expect(await ask('POST', '/shop/order', 'tea')).toEqual([503, { success: false, error: 'Busy' }])
  work.end()
  expect(await first).toEqual([200, {}])
  expect(await ask('POST', '/shop/order', 'tea')).toEqual([200, { length: 3 }])
})

test('a body that is too long, too slow or no text is refused', async () => {
  expect(await ask('POST', '/shop/order', 'x'.repeat(65_536))).toEqual([200, { length: 65_536 }])
  const tooLarge = { success: false, error: 'PayloadTooLarge' }
  expect(await ask('POST', '/shop/order', 'x'.repeat(65_537))).toEqual([413, tooLarge])

  const order = ['POST /shop/order HTTP/1.1', 'Host: phone', token]
  const unannounced = await sendLines(
    ...[...order, 'Transfer-Encoding: chunked', '', '10001', 'x'.repeat(65_537), '0', '', ''],
  )
  expect(unannounced).toContain(JSON.stringify(tooLarge))
  const noText = await shopServer.send('POST', '/shop/order', { body: Uint8Array.of(0xff) })
  expect([noText.status, await noText.json()]).toMatchObject([400, { error: 'BadRequest' }])

  let answer = ''
  const slow = sendLines(...order, 'Content-Length: 3', '', 'te').then(text => {
    answer = text
  })
  await vi.waitFor(async () => {
    await app.time.advance(5000)
    expect(answer).toContain('408 Request Timeout')
  })
  await slow

  // Who hangs up in the middle is no fault of the server.
  const logged = vi.fn()
  Logger.root.addListener(logged)
  const socket = connect(shopServer.port, '127.0.0.1')
  socket.write([...order, 'Content-Length: 3', '', 'te'].join('\r\n'))
  await vi.waitFor(async () => expect(await ask('POST', '/shop/order', 'tea')).toMatchObject([503, {}]))
  socket.destroy()
  await vi.waitFor(async () => expect(await ask('POST', '/shop/order', 'tea')).toMatchObject([200, {}]))
  Logger.root.removeListener(logged)
  expect(logged).not.toHaveBeenCalled()
})

test('its end cuts what is under way, and ends what its parts pretend', async () => {
  const waiting = ask('GET', '/shop/work').catch(() => 'cut')
  work.begins.mockClear()
  await vi.waitFor(() => expect(work.begins).toHaveBeenCalled())
  stopped.mockClear()
  expect(await shopServer.server.acceptsConnections()).toBe(true)
  await shopServer.server.stop()
  expect([await waiting, stopped.mock.calls.length]).toEqual(['cut', 1])
  expect(await shopServer.server.acceptsConnections()).toBe(false)
})

test('a phone that was busy for a while does not take its server for dead', async () => {
  // The time is over before anything can be heard.
  replaceClock({ ...realClock, after: (_, action) => realClock.after(0, action) })
  const answer = shopServer.server.acceptsConnections()
  const end = performance.now() + 5
  while (performance.now() < end);
  expect(await answer).toBe(true)
  app.time.install()
})
