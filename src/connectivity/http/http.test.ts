import { expect, test } from 'vitest'
import { TimeoutError } from '#common/clock.ts'
import { HttpProtocolFailure, RequestAborted, SocketFailure, TlsFailure } from '#platform/http/failures.ts'
import { startPeer } from '#src/connectivity/testing/hostile_peer.ts'
import { givenRealCloud } from '#src/connectivity/testing/real_cloud.ts'
import { FormatError } from '#src/logging/format_error.ts'
import { describeHttpFailure, FailureMapper } from './failure_mapper.ts'
import { openTarnHttp } from './http_calls.ts'
import { HttpEnv, joinedUrl } from './http_env.ts'
import { HttpError } from './http_error.ts'
import { NativeHttpClient } from './native_http_client.ts'
import { createServiceClient } from './service_client.ts'

const cloud = givenRealCloud()

test.each([
  ['http://h//', '/a', 'http://h/a'],
  ['http://h/', 'a', 'http://h/a'],
  ['http://h/b', 'a', 'http://h/ba'],
])('%s and %s are %s', (base, path, url) => expect(joinedUrl(base, path)).toBe(url))

test.each([
  [new SocketFailure('lookup', 'no host'), 'dns'],
  [new SocketFailure('timedOut', 'late'), 'timeout'],
  [new SocketFailure('closed', 'cut'), 'refused'],
  [HttpError.of(new TlsFailure('unknown')), 'tls'],
  [HttpError.ofConnecting(new RequestAborted('late')), 'timeout'],
  [new TimeoutError('late'), 'timeout'],
  [new RequestAborted('unwanted'), undefined],
  [new FormatError('no JSON'), undefined],
])('%s has the cause %s', (error, cause) => {
  expect(FailureMapper.map(error)).toMatchObject({ cause, firstByteReceived: false })
  expect(FailureMapper.map(error, 200)).toMatchObject({ status: 200, cause: cause ?? 'refused' })
})

test.each([true, false])('a service hears all that it is asked; native engine: %s', async isNative => {
  const { server } = cloud
  const address = server.environment.ACCOUNTS_SERVER_BASE_URL
  const client = createServiceClient(isNative, address, { timeout: 5000 })
  await client.get('accounts/3/authlumo', { query: { token: 'a&b', format: 'json' } })
  expect(server.arrivals.cloud.at(-1)?.query).toBe('?token=a%26b&format=json')
  client.close()
})

test('no failure tells what follows the path of an address', async () => {
  const url = new URL('https://ada:pass@h.example:8/a?token=secret#b')
  const text = describeHttpFailure(HttpError.of(new HttpProtocolFailure('no HTTP', url)))
  expect(text).toBe('type=other cause=HttpProtocolFailure: no HTTP uri=https://h.example:8/a')
  const peer = await startPeer((_, response) => response.writeHead(404).end())
  const failure = await new HttpEnv().get(`${peer.endpoint}a?token=secret`).catch(error => error)
  expect(String(failure)).toBe(`HttpError: 404 Not Found from ${peer.endpoint}a`)
  expect(describeHttpFailure(failure)).toBe('status=404 type=response')
})

test.each([
  ['nothing', false],
  ['half an answer', true],
])('a service that sends %s is given up in time', async (_, answers) => {
  const { endpoint } = await startPeer((_, response) => {
    if (answers) response.writeHead(200).write('half')
  })
  await expect(new HttpEnv({ timeout: 50 }).get(endpoint)).rejects.toBeInstanceOf(HttpError)
  const late = 'Timed out after 0:00:00.050000'
  await expect(new NativeHttpClient('', { timeout: 50 }).get(endpoint)).rejects.toThrow(late)
})

test.each([
  [new TypeError('no function'), true],
  [new Error('asked too early'), true],
  [Object.assign(new Error('the disk is full'), { code: 'ENOSPC' }), false],
  [new FormatError('no JSON'), false],
])('a call that fails by "%s": a mistake of the program = %s', async (error, isMistake) => {
  const env = new HttpEnv({
    interceptors: [
      {
        onRequest() {
          throw error
        },
      },
    ],
  })
  const failure = await env.get('http://127.0.0.1/').catch(reason => reason)
  expect(failure === error).toBe(isMistake)
  const call = { method: 'GET', path: 'http://127.0.0.1/', signal: new AbortController().signal }
  const answer = await openTarnHttp(env, call).catch(reason => reason)
  expect(answer === error).toBe(isMistake)
})
