import { randomBytes } from 'node:crypto'
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { type WebSocket, WebSocketServer } from 'ws'
import { reportFailure, unawaited } from '#common/failures.ts'
import type { ToPage, ToPhone } from '../protocol.ts'
import type { Page, ScreenTree } from './screen_tree.ts'
import { serveAssets } from './serve_assets.ts'
import { bundle, sendPage, sendScript } from './served_page.ts'

/** Answers a request for what stands at `path` behind the served name. */
export type Serve = (path: string, request: IncomingMessage, response: ServerResponse) => void | Promise<void>

type Connect = (client: WebSocket) => void

export interface ScreenServerOptions {
  tree: ScreenTree
  title: string
  /** 0 takes a free one. */
  port: number
  /** Without one, the screen has a new key and so another address at each start. */
  key?: string
}

export const newScreenKey = (): string => randomBytes(18).toString('base64url')

/** The browser sends along whatever cookies the sites and programs have set that it finds at other ports of this machine. */
const maxHeaderSize = 1024 * 1024

const pageSource = new URL('../screen/main.ts', import.meta.url)

/**
 * Gives the screen to its owner's browser: on this machine only, and only to who knows the key, which is the first
 * part of every path. A page from elsewhere can guess the port, but not that.
 */
export class ScreenServer {
  readonly address: string
  readonly #server: Server
  readonly #sockets: WebSocketServer
  readonly #origin: string
  readonly #key: string
  readonly #served = new Map<string, Serve>()
  readonly #connected = new Map<string, Connect>()

  private constructor(server: Server, key: string) {
    this.#server = server
    this.#key = key
    this.#origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
    this.address = `${this.#origin}/${key}/`
    this.#sockets = new WebSocketServer({ noServer: true, maxPayload: 64 * 1024 * 1024 })
    server.on('request', (request, response) =>
      unawaited(this.#answer(request, response), 'A request of the screen'),
    )
    server.on('upgrade', (request, socket, head) => {
      const { url = '', headers } = request
      const isOwn = url.startsWith(`/${key}/`) && headers.origin === this.#origin
      const connect = isOwn ? this.#connected.get(url.slice(key.length + 2)) : undefined
      if (connect) this.#sockets.handleUpgrade(request, socket, head, connect)
      else socket.destroy()
    })
  }

  static async start({
    tree,
    title,
    port,
    key = newScreenKey(),
  }: ScreenServerOptions): Promise<ScreenServer> {
    const script = bundle(pageSource)
    const server = createServer({ maxHeaderSize })
    await new Promise<void>((resolve, reject) => {
      server.once('error', reject)
      server.listen(port, '127.0.0.1', resolve)
    })
    const screen = new ScreenServer(server, key)
    screen.connect('socket', client => connectPage(tree, client))
    screen.connect('again/socket', client => connectPage(tree, client, true))
    screen.serve('', (_, _request, response) => sendPage(response, title, 'screen.js'))
    screen.serve('screen.js', async (_, _request, response) => sendScript(response, await script))
    screen.serve('assets', serveAssets)
    return screen
  }

  /** Lets the page fetch things at the relative address `name/…`. */
  serve(name: string, answer: Serve): void {
    this.#served.set(name, answer)
  }

  /** Lets the page open a socket at the relative address `path`. */
  connect(path: string, begin: Connect): void {
    this.#connected.set(path, begin)
  }

  async close(): Promise<void> {
    for (const client of this.#sockets.clients) client.terminate()
    this.#server.closeAllConnections()
    await new Promise(resolve => this.#server.close(resolve))
  }

  async #answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const [, key, name = '', ...path] = (request.url ?? '').split('?')[0]!.split('/')
    const answer = key === this.#key ? this.#served.get(name) : undefined
    // Nothing tells who asks without the key whether anything is here.
    if (!answer || (request.headers.origin ?? this.#origin) !== this.#origin) {
      response.writeHead(404).end()
      return
    }
    response.setHeader('Referrer-Policy', 'no-referrer')
    response.setHeader('X-Content-Type-Options', 'nosniff')
    response.setHeader('Cross-Origin-Resource-Policy', 'same-origin')
    try {
      await answer(path.join('/'), request, response)
    } catch (error) {
      reportFailure(error, `Serving ${name} to the screen`)
      if (!response.headersSent) response.writeHead(500)
      response.end()
    }
  }
}

/** One that `comesAgain` does so by itself, maybe long after a person has opened another window: that one stays the screen. */
function connectPage(tree: ScreenTree, client: WebSocket, comesAgain = false): void {
  const page: Page = {
    send: (message: ToPage) => client.send(JSON.stringify(message)),
  }
  let isShown = false
  client.on('message', data => {
    if (isShown && !tree.isShownBy(page)) return
    if (!isShown && comesAgain && tree.isConnected.value) return page.send({ type: 'replaced' })
    if (!isShown) tree.leavePage()
    try {
      tree.receive(JSON.parse(String(data)) as ToPhone)
    } catch (error) {
      reportFailure(error, 'A message of the screen')
    }
    if (isShown) return
    // It has told of its window, and gets the views as they are for that.
    isShown = true
    tree.connect(page)
  })
  client.on('close', () => tree.disconnect(page))
  client.on('error', error => reportFailure(error, 'The connection to the screen'))
}
