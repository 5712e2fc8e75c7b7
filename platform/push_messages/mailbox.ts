import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { json } from 'node:stream/consumers'
import * as z from 'zod'

const Message = z.object({ data: z.record(z.string(), z.string()) })

/** Takes messages that are posted to an address which nobody can guess, and gives that address. */
export async function openMailbox(receive: (message: z.infer<typeof Message>) => void): Promise<string> {
  const path = `/${randomBytes(16).toString('hex')}`
  const server = createServer(async (request, response) => {
    try {
      if (request.method !== 'POST' || request.url !== path) return void response.writeHead(404).end()
      receive(Message.parse(await json(request)))
      response.writeHead(204).end()
    } catch {
      response.writeHead(400).end()
    }
  })
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  // The application ends without waiting for more.
  server.unref()
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}${path}`
}
