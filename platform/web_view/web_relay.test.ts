import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { setFailureSink } from '#common/failures.ts'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { createHttpClient } from '../http/http_client.ts'
import { WebRelay } from './web_relay.ts'

let site: Server
let relay: WebRelay
const refused: string[] = []
const silence = Promise.withResolvers<void>()

beforeAll(async () => {
  site = createServer((request, response) => {
    const { host = '', cookie = '', origin = '', referer = '' } = request.headers
    const other = `http://localhost:${host.split(':')[1]}`
    if (request.url === '/start')
      return response
        .writeHead(302, { Location: `${other}/form?a=1`, 'Set-Cookie': 'visit=7; HttpOnly' })
        .end()
    if (request.url === '/form?a=1') {
      const headers = {
        'Content-Type': 'text/html; charset=iso-8859-1',
        'X-Frame-Options': 'DENY',
        'Content-Security-Policy': `frame-ancestors 'none'; form-action ${other}`,
      }
      return response.writeHead(200, headers).end(`<form action="${other}/in">\u00e9</form>`, 'latin1')
    }
    if (request.url === '/silence') return silence.resolve()
    if (request.url === '/out') return response.writeHead(303, { Location: 'app://end?code=5' }).end()
    response.end(JSON.stringify({ cookie, origin, referer }))
  })
  await new Promise<void>(resolve => site.listen(0, resolve))
  relay = await WebRelay.start(({ protocol, href }) => protocol !== 'app:' || refused.push(href) === 0)
})
afterAll(async () => {
  await relay.close()
  site.closeAllConnections()
  site.close()
})

/** As the screen's browser, which finds every name that ends in "localhost" here. */
async function visit(address: string, headers: Record<string, string> = {}) {
  const { host, port, pathname, search } = new URL(address)
  const request = await createHttpClient().open('GET', `http://127.0.0.1:${port}${pathname}${search}`)
  request.followRedirects = false
  for (const [name, value] of Object.entries({ ...headers, host })) request.setHeader(name, value)
  return request.send()
}

test('sites keep their cookies, and each has an origin of its own', async () => {
  const at = (path: string) =>
    relay.addressOf(new URL(path, `http://127.0.0.1:${(site.address() as AddressInfo).port}`))
  const start = await visit(at('/start'))
  const next = start.header('location')!
  expect(start.header('set-cookie')).toBeUndefined()
  expect(new URL(next).host).not.toBe(new URL(at('/')).host)

  const form = await visit(next)
  const { origin } = new URL(next)
  expect([form.header('x-frame-options'), form.header('content-security-policy')]).toEqual([
    undefined,
    `form-action ${origin}`,
  ])
  expect(Buffer.from(await form.bytes()).toString('latin1')).toBe(`<form action="${origin}/in">\u00e9</form>`)

  const own = new URL(at('/')).origin
  const seen = JSON.parse(await (await visit(at('/seen'), { origin: own, referer: `${own}/start` })).text())
  const real = `http://127.0.0.1:${(site.address() as AddressInfo).port}`
  expect(seen).toEqual({ cookie: 'visit=7', origin: real, referer: `${real}/start` })
})

test('what the application refuses is not loaded, nor is anything for who guesses', async () => {
  const address = relay.addressOf(new URL(`http://127.0.0.1:${(site.address() as AddressInfo).port}/out`))
  const out = await visit(address)
  expect([out.status, out.header('location'), refused]).toEqual([204, undefined, ['app://end?code=5']])
  expect((await visit(address.replace(/\/\/\w+/, '//guess'))).status).toBe(404)
})

test('a site that does not answer gives a page that says so', async () => {
  const failures: string[] = []
  setFailureSink((_, what) => failures.push(what))
  const time = new VirtualClock().install()
  const page = visit(
    relay.addressOf(new URL(`http://127.0.0.1:${(site.address() as AddressInfo).port}/silence`)),
  )
  await silence.promise
  await time.advance(20_000)
  time.restore()
  expect(await (await page).text()).toContain('could not be reached')
  setFailureSink(undefined)
  expect(failures).toEqual([expect.stringMatching(/^Relaying/)])
})
