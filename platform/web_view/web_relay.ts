import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { buffer } from 'node:stream/consumers'
import { CookieJar } from 'tough-cookie'
import { clock } from '#common/clock.ts'
import { reportFailure, unawaited } from '#common/failures.ts'
import { createHttpClient, type HttpClientAnswer } from '../http/http_client.ts'

/** Whether an answer may send the page on to this address. */
export type NavigationHandler = (address: URL) => boolean

/** Of the connection, or about whom a page trusts, and that is another one here. */
const droppedHeaders = new Set([
  'clear-site-data',
  'connection',
  'content-encoding',
  'content-length',
  'keep-alive',
  'set-cookie',
  'strict-transport-security',
  'transfer-encoding',
  'x-frame-options',
])
const keptRequestHeaders = ['accept', 'accept-language', 'content-type', 'user-agent', 'x-requested-with']

/** In bytes. A browser sends along the cookies that the scripts of all these sites have set, and of other programs. */
const maxHeaderSize = 1024 * 1024

/** Milliseconds that a site may take for an answer; all of it, where it is a page. */
const patience = 20_000

/** In seconds, until a page that could not be reached is asked for again; longer each time. */
const [shortestPause, longestPause] = [3, 15]

const unreachable = `<!doctype html>
<meta name="color-scheme" content="light dark">
<title>This page could not be reached</title>
<p style="margin: 30vh 24px; text-align: center; font: 17px/1.5 system-ui">This page could not be reached.</p>
`

const namesAddresses = (type: string) => /^(text\/html|text\/javascript|application\/javascript)/.test(type)
const pathOf = ({ href, origin }: URL) => href.slice(origin.length)

/** Its addresses in a text, also with the port that goes without saying; not those of a host whose name only begins alike. */
function mentionsOf(origin: string): RegExp {
  const usualPort = origin.startsWith('https') ? 443 : 80
  return new RegExp(`${RegExp.escape(origin)}(:${usualPort})?(?![\\w:-]|\\.\\w)`, 'gi')
}

/**
 * Fetches pages of the web for the phone's own screen, and keeps their cookies. Every site has a port here, and so an
 * origin of its own: it reaches neither the application's page nor other sites. Names would part them better, since a
 * browser's cookies are the same on all ports, but a Mac finds none of this machine except "localhost".
 */
export class WebRelay {
  readonly #mayGo: NavigationHandler
  readonly #client = createHttpClient()
  readonly #cookies = new CookieJar()
  readonly #servers: Server[] = []
  /** Site origins by the hosts that they have here. */
  readonly #origins = new Map<string, string>()
  /** The name of the cookie that lets the screen's browser in, on all ports. No site is shown it. */
  readonly #key = randomBytes(16).toString('hex')
  /** In a row. */
  #misses = 0

  constructor(mayGo: NavigationHandler) {
    this.#mayGo = mayGo
  }

  /** Where the screen finds what is at this address. Whoever knows that is let in. */
  async open(url: URL): Promise<string> {
    return `${await this.#originOf(url)}/${this.#key}${pathOf(url)}`
  }

  async close(): Promise<void> {
    this.#client.close(true)
    for (const server of this.#servers) {
      server.closeAllConnections()
      await new Promise(resolve => server.close(resolve))
    }
  }

  async #originOf({ origin }: URL): Promise<string> {
    let host = [...this.#origins].find(([, other]) => other === origin)?.[0]
    if (!host) {
      const server = createServer({ maxHeaderSize }, (request, response) =>
        unawaited(this.#relay(request, response), 'Relaying a page of the web'),
      )
      this.#servers.push(server)
      await once(server.listen(0, '127.0.0.1'), 'listening')
      host = `127.0.0.1:${(server.address() as AddressInfo).port}`
      this.#origins.set(host, origin)
    }
    return `http://${host}`
  }

  async #relay(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { url: path = '', headers } = request
    const { host = '', cookie = '' } = headers
    const origin = this.#origins.get(host)
    if (origin && path.startsWith(`/${this.#key}/`)) {
      // No page has the key in its address: from here on, the cookie lets the browser in.
      response.setHeader('Set-Cookie', `${this.#key}=1; Path=/; HttpOnly; SameSite=Strict`)
      response.setHeader('Location', `http://${host}${path.slice(this.#key.length + 1)}`)
      return void response.writeHead(302).end()
    }
    // A page's worker would stay in the browser, and answer for whatever has this port one day.
    if (!origin || !cookie.includes(this.#key) || headers['service-worker'])
      return void response.writeHead(404).end()
    const url = new URL(origin + path)
    const limit = new AbortController()
    const timer = clock.after(patience, () => limit.abort())
    try {
      const answer = await this.#ask(url, request, limit.signal)
      await this.#answer(url, answer, response)
      this.#misses = 0
    } catch (error) {
      reportFailure(error, `Relaying ${url.origin}`)
      if (!response.headersSent) {
        // It comes by itself once it can. What a form has sent isn't sent again.
        if (request.method === 'GET')
          response.setHeader('Refresh', Math.min(++this.#misses * shortestPause, longestPause))
        response.writeHead(502, { 'Content-Type': 'text/html; charset=utf-8' })
      }
      response.end(unreachable)
    } finally {
      timer.cancel()
    }
  }

  async #ask(url: URL, asked: IncomingMessage, signal: AbortSignal): Promise<HttpClientAnswer> {
    const { method = 'GET', headers } = asked
    const request = await this.#client.open(method, url, signal)
    request.followRedirects = false
    for (const name of keptRequestHeaders) {
      const value = headers[name]
      if (typeof value === 'string') request.setHeader(name, value)
    }
    request.setHeader('accept-encoding', 'identity')
    for (const name of ['origin', 'referer']) {
      const value = headers[name]
      if (typeof value === 'string') request.setHeader(name, this.#withRealOrigins(value))
    }
    const cookies = await this.#cookies.getCookieString(url.href)
    if (cookies) request.setHeader('cookie', cookies)
    return request.send(method === 'GET' || method === 'HEAD' ? undefined : await buffer(asked))
  }

  async #answer(url: URL, answer: HttpClientAnswer, response: ServerResponse): Promise<void> {
    const target = URL.parse(answer.header('location') ?? '', url)
    if (target && !this.#mayGo(target)) {
      answer.body.destroy()
      // The page stays as it is.
      return void response.writeHead(204).end()
    }
    for (const [name, value] of answer.headers) {
      if (name.toLowerCase() === 'set-cookie') await this.#keepCookie(value, url)
      else if (!droppedHeaders.has(name.toLowerCase()))
        response.appendHeader(name, this.#adapted(name, value))
    }
    // Safari would take that of the application's page, and send forms from nowhere, which sites refuse.
    if (!response.hasHeader('Referrer-Policy'))
      response.setHeader('Referrer-Policy', 'strict-origin-when-cross-origin')
    // Another site may have this port one day.
    response.setHeader('Cache-Control', 'no-store')
    // Gives the site a process of its own, though it shares its host with the application's page.
    response.setHeader('Origin-Agent-Cluster', '?1')
    if (target) {
      const isOfTheWeb = /^https?:$/.test(target.protocol)
      response.setHeader(
        'Location',
        isOfTheWeb ? (await this.#originOf(target)) + pathOf(target) : target.href,
      )
    }
    response.statusCode = answer.status
    if (!namesAddresses(answer.header('content-type') ?? '')) return void answer.body.pipe(response)
    // One character for each byte leaves everything else as it is, whatever the encoding.
    const text = Buffer.from(await answer.bytes()).toString('latin1')
    response.end(this.#withOwnOrigins(text), 'latin1')
  }

  /** A cookie that no browser would take is dropped here too. */
  async #keepCookie(cookie: string, { href }: URL): Promise<void> {
    await this.#cookies.setCookie(cookie, href).catch(() => {})
  }

  /** A page's rules about what it may load hold here as well, but for those that only fit the real site. */
  #adapted(name: string, value: string): string {
    if (!name.toLowerCase().startsWith('content-security-policy')) return value
    const rules = value
      .split(';')
      .filter(rule => !/^\s*(frame-ancestors|upgrade-insecure-requests)\b/i.test(rule))
    return this.#withOwnOrigins(rules.join(';'))
  }

  #withOwnOrigins(text: string): string {
    for (const [name, origin] of this.#origins) text = text.replace(mentionsOf(origin), `http://${name}`)
    return text
  }

  #withRealOrigins(text: string): string {
    for (const [name, origin] of this.#origins) text = text.replaceAll(`http://${name}`, origin)
    return text
  }
}
