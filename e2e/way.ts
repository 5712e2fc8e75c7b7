import { once } from 'node:events'
import { type AddressInfo, connect, createServer, type Server, type Socket } from 'node:net'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { setTimeout as pause } from 'node:timers/promises'

const pieceSize = 8192

/** A way over the network to a server on this machine, with an address of its own. */
export class Way implements AsyncDisposable {
  /** Of what comes from the server. */
  bytesPerSecond = Number.POSITIVE_INFINITY
  readonly #server: Server
  readonly #sockets = new Set<Socket>()
  #isLost = false

  private constructor(port: number) {
    this.#server = createServer(near => this.#lead(near, connect(port, '127.0.0.1')))
  }

  static async to(address: string): Promise<Way> {
    const way = new Way(Number(new URL(address).port))
    way.#server.listen(0, '127.0.0.1')
    await once(way.#server, 'listening')
    return way
  }

  get address(): string {
    return `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}/`
  }

  /** Nobody says so to those who are on it, and others no longer find it. */
  lose(): void {
    this.#isLost = true
    this.#server.close()
  }

  async [Symbol.asyncDispose](): Promise<void> {
    for (const socket of this.#sockets) socket.destroy()
    this.#server.close()
  }

  #lead(near: Socket, far: Socket): void {
    for (const socket of [near, far]) {
      this.#sockets.add(socket)
      socket.on('close', () => this.#sockets.delete(socket))
    }
    // Whoever leaves takes the other end along.
    void pipeline(near, far).catch(() => {})
    void pipeline(Readable.from(this.#slowly(far)), near).catch(() => {})
  }

  async *#slowly(far: Socket): AsyncGenerator<Buffer> {
    for await (const data of far as AsyncIterable<Buffer>) {
      for (let at = 0; at < data.length; at += pieceSize) {
        const piece = data.subarray(at, at + pieceSize)
        await pause((piece.length / this.bytesPerSecond) * 1000)
        if (this.#isLost) await new Promise(() => {})
        yield piece
      }
    }
  }
}
