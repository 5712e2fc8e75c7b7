import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, expect, test } from 'vitest'
import { type WebSocket, WebSocketServer } from 'ws'
import { openWebSocket } from './web_socket.ts'

const endings: (() => void)[] = []
afterEach(() => {
  for (const end of endings.splice(0)) end()
})

async function serve(onConnection: (socket: WebSocket) => void, autoPong = true): Promise<string> {
  const server = new WebSocketServer({ port: 0, host: '127.0.0.1', autoPong })
  server.on('connection', onConnection)
  endings.push(() => {
    for (const socket of server.clients) socket.terminate()
    server.close()
  })
  await once(server, 'listening')
  return `ws://127.0.0.1:${(server.address() as AddressInfo).port}`
}

test('frames that come at once wait for their listener, and the end is told', async () => {
  const url = await serve(socket => {
    socket.send('first')
    socket.send(new Uint8Array([1, 2]))
    socket.on('message', data => {
      socket.send(`heard ${data}`)
      socket.close()
    })
  })
  const connection = await openWebSocket(url)
  await new Promise(resolve => setTimeout(resolve, 30))
  const frames: unknown[] = []
  const end = new Promise<void>(resolve => {
    connection.frames.subscribe({ next: frame => frames.push(frame), complete: resolve })
  })
  await connection.send('hello')
  await end
  expect(frames).toEqual(['first', Buffer.from([1, 2]), 'heard hello'])
  expect(connection.isOpen).toBe(false)
  await expect(connection.send('late')).rejects.toThrow()
  await connection.close()
})

test('a peer that answers no ping is given up', async () => {
  const connection = await openWebSocket(await serve(() => {}, false))
  connection.pingInterval = 30
  await new Promise<void>(resolve => connection.frames.subscribe({ complete: resolve }))
})

test('a refused or unanswered handshake fails the opening', async () => {
  const server = createServer((_, response) => response.writeHead(403).end())
  server.on('upgrade', (request, socket) => {
    if (request.url === '/refused') socket.end('HTTP/1.1 403 Forbidden\r\n\r\n')
  })
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  endings.push(() => {
    server.closeAllConnections()
    server.close()
  })
  const url = `ws://127.0.0.1:${(server.address() as AddressInfo).port}`
  await expect(openWebSocket(`${url}/refused`)).rejects.toMatchObject({ kind: 'protocol' })
  const signal = AbortSignal.timeout(50)
  await expect(openWebSocket(`${url}/silent`, { signal })).rejects.toMatchObject({ kind: 'aborted' })
})
