/*
 * Starts an HTTP or HTTPS server on the loopback address and notes each request before the given
 * listener answers it. The server is taken down when the running test finishes, so it has to be
 * started from within a test.
 */
import { once } from 'node:events'
import { createServer, type IncomingMessage, type RequestListener } from 'node:http'
import { createServer as createSecureServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import { onTestFinished } from 'vitest'
import { makeAuthority } from '#platform/http/testing/made_certificates.ts'

/** A server that answers as it likes, until the test ends. Gives its address, with a slash at its end. */
export async function startPeer(answer: RequestListener, { secure = false } = {}) {
  const arrivals: IncomingMessage[] = []
  const listener: RequestListener = (request, response) => {
    arrivals.push(request)
    // Lets the body flow away, so that a sender isn't held up by a listener that never reads it.
    request.resume()
    answer(request, response)
  }
  const server = secure
    ? createSecureServer(await (await makeAuthority()).issue('nobody.example'), listener)
    : createServer(listener)
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  onTestFinished(() => {
    // `close` alone would wait for connections that are still open, such as those whose answer
    // never ends.
    server.closeAllConnections()
    server.close()
  })
  const { port } = server.address() as AddressInfo
  return { endpoint: `http${secure ? 's' : ''}://127.0.0.1:${port}/`, arrivals }
}
