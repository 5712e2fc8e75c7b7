import { once } from 'node:events'
import { readFile } from 'node:fs/promises'
import { type AddressInfo, connect, createServer, type Server, type Socket } from 'node:net'
import { pipeline } from 'node:stream/promises'
import { setTimeout as pause } from 'node:timers/promises'

const pieceSize = 8192
/** In milliseconds: a busy machine may be so late without making the way slower. */
const mostLate = 100

/** A way over the network to servers on this machine. All connections share it, as those of a phone share its line. */
export class Way implements AsyncDisposable {
  /** Of all that comes from the servers: each connection that has something to bring gets the same share. */
  bytesPerSecond = Number.POSITIVE_INFINITY
  readonly #entries = new Map<Server, AddressInfo>()
  readonly #sockets = new Set<Socket>()
  /** When all is through that was sent so far. */
  #freeAt = 0
  #untilFound = Promise.withResolvers<void>()

  constructor() {
    this.#untilFound.resolve()
  }

  /** Gives the address that a server has over this way. */
  async to(address: string): Promise<string> {
    const { protocol, port } = new URL(address)
    const entry = createServer(near => this.#lead(near, connect(Number(port), '127.0.0.1')))
    await once(entry.listen(0, '127.0.0.1'), 'listening')
    const own = entry.address() as AddressInfo
    this.#entries.set(entry, own)
    return `${protocol}//127.0.0.1:${own.port}/`
  }

  /** Nobody says so to those who are on it, and others no longer find it. */
  lose(): void {
    this.#untilFound = Promise.withResolvers()
    for (const entry of this.#entries.keys()) entry.close()
  }

  /** As at the end of a tunnel: whoever is still on it goes on. */
  find(): void {
    for (const [entry, { port, address }] of this.#entries) entry.listen(port, address)
    this.#untilFound.resolve()
  }

  async [Symbol.asyncDispose](): Promise<void> {
    for (const socket of this.#sockets) socket.destroy()
    for (const entry of this.#entries.keys()) entry.close()
  }

  #lead(near: Socket, far: Socket): void {
    for (const socket of [near, far]) {
      this.#sockets.add(socket)
      socket.on('close', () => this.#sockets.delete(socket))
    }
    // Whoever leaves takes the other end along.
    void pipeline(near, sent => this.#carry(sent), far).catch(() => {})
    void pipeline(far, sent => this.#carry(sent, near), near).catch(() => {})
  }

  /** Slowly to a `reader`, at once to a server. */
  async *#carry(sent: AsyncIterable<Buffer>, reader?: Socket): AsyncGenerator<Buffer> {
    for await (const data of sent) {
      for (let at = 0; at < data.length; at += pieceSize) {
        const piece = data.subarray(at, at + pieceSize)
        if (reader) await this.#turnOf(piece, reader)
        await this.#untilFound.promise
        yield piece
      }
    }
  }

  async #turnOf({ length }: Buffer, reader: Socket): Promise<void> {
    while (await isFull(reader)) await pause(mostLate)
    const now = performance.now()
    this.#freeAt = Math.max(this.#freeAt, now - mostLate) + (length / this.bytesPerSecond) * 1000
    await pause(Math.max(0, this.#freeAt - now))
  }
}

/** Whoever no longer reads takes nothing from a real line, but Linux would still take megabytes for him. */
async function isFull({ remotePort = 0 }: Socket): Promise<boolean> {
  const connections = await readFile('/proc/net/tcp', 'latin1').catch(() => '')
  const port = remotePort.toString(16).toUpperCase().padStart(4, '0')
  // To this port a connection stands, on which 64 KiB or more wait.
  return new RegExp(`:${port} 01 (?!0000)`).test(connections)
}
