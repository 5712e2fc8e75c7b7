import { afterEach, beforeEach } from 'vitest'
import { DrellLumoServer } from '../server/drell_lumo_server.ts'
import type { DrellLumoRouteMount } from '../server/route.ts'

const token = 'a token'

/** A running server of these mounts for each test of a file, and a program that asks it. */
export function givenServer(mounts: () => readonly DrellLumoRouteMount[]) {
  let server: DrellLumoServer
  const asked = {
    get server() {
      return server
    },
    get port() {
      return server.address!.port
    },
    send: (method: string, path: string, init: RequestInit = {}) =>
      fetch(`http://127.0.0.1:${asked.port}${path}`, {
        method,
        headers: { authorization: `Bearer ${token}` },
        ...init,
      }),
    /** Gives the status and the JSON. */
    ask: async (method: string, path: string, body?: unknown): Promise<[number, unknown]> => {
      const text = typeof body === 'string' ? body : JSON.stringify(body)
      const answer = await asked.send(method, path, { body: text ?? null })
      return [answer.status, await answer.json()]
    },
  }
  beforeEach(async () => {
    server = new DrellLumoServer({ token, mounts: mounts() })
    await server.start(0, '127.0.0.1')
  })
  afterEach(() => server.stop())
  return asked
}
