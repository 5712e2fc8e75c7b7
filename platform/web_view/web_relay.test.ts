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
        'Clear-Site-Data': '"cookies"',
        'Content-Security-Policy': `frame-ancestors 'none'; form-action ${other}`,
      }
      return response.writeHead(200, headers).end(`<form action="${other}/in">\u00e9</form>`, 'latin1')
    }
    if (request.url === '/links') {
      const links = ['HTTPS://Login.example:443/in', 'https://login.example.net/in', 'https://login.example']
      return response.writeHead(200, { 'Content-Type': 'text/html' }).end(links.join(' '))
    }
    if (request.url === '/silence') return silence.resolve()
    if (request.url === '/away') return request.destroy()
    if (request.url === '/out') return response.writeHead(303, { Location: 'app://end?code=5' }).end()
    response.end(JSON.stringify({ cookie, origin, referer }))
  })
  await new Promise<void>(resolve => site.listen(0, resolve))
  relay = new WebRelay(({ protocol, href }) => protocol !== 'app:' || refused.push(href) === 0)
})
afterAll(async () => {
  await relay.close()
  site.closeAllConnections()
  site.close()
})

const siteOrigin = () => `http://127.0.0.1:${(site.address() as AddressInfo).port}`

async function ask(address: string, headers: Record<string, string> = {}, method = 'GET') {
  const request = await createHttpClient().open(method, address)
  request.followRedirects = false
  for (const [name, value] of Object.entries(headers)) request.setHeader(name, value)
  return request.send()
}

/** What the screen's browser has once it was let in, and where it is sent then. */
async function enter(path: string) {
  const door = await ask(await relay.open(new URL(path, siteOrigin())))
  const [cookie, ...rights] = door.header('set-cookie')!.split('; ')
  expect(rights).toEqual(['Path=/', 'HttpOnly', 'SameSite=Strict'])
  const others = `theme=dark; visits=${'7'.repeat(50_000)}`
  return { address: door.header('location')!, headers: { cookie: `${others}; ${cookie}` } }
}

test('sites keep their cookies, and each has an origin of its own, which every browser finds', async () => {
  const { address, headers } = await enter('/start')
  const start = await ask(address, headers)
  const next = start.header('location')!
  expect(start.header('set-cookie')).toBeUndefined()
  const [own, other] = [address, next].map(it => new URL(it).origin) as [string, string]
  expect(own).not.toBe(other)
  // Not all systems know the names that end in "localhost".
  expect([own, other]).toEqual(Array(2).fill(expect.stringMatching(/^http:\/\/127\.0\.0\.1:\d+$/)))

  const form = await ask(next, headers)
  const rules = ['x-frame-options', 'clear-site-data', 'content-security-policy', 'referrer-policy']
  expect(rules.map(name => form.header(name))).toEqual([
    undefined,
    undefined,
    `form-action ${other}`,
    'strict-origin-when-cross-origin',
  ])
  expect(Buffer.from(await form.bytes()).toString('latin1')).toBe(`<form action="${other}/in">\u00e9</form>`)

  const seen = await ask(`${own}/seen`, { ...headers, origin: own, referer: `${own}/start` })
  expect(JSON.parse(await seen.text())).toEqual({
    cookie: 'visit=7',
    origin: siteOrigin(),
    referer: `${siteOrigin()}/start`,
  })
})

test('however a page writes the address of a site that was opened, it is found here, and no other is taken for it', async () => {
  const { origin } = new URL(await relay.open(new URL('https://login.example')))
  const { address, headers } = await enter('/links')
  const page = await ask(address, headers)
  expect(await page.text()).toBe(`${origin}/in https://login.example.net/in ${origin}`)
})

test('what the application refuses is not loaded, nor is anything for who only knows the port', async () => {
  const { address, headers } = await enter('/out')
  const out = await ask(address, headers)
  expect([out.status, out.header('location'), refused]).toEqual([204, undefined, ['app://end?code=5']])
  const unanswered = [
    ask(address),
    ask(address, { cookie: 'theme=dark' }),
    ask(address.replace('/out', '/guess/out')),
    // Another site, whose name leads here by now.
    ask(address, { ...headers, host: 'elsewhere.example' }),
    // What would stay in the browser.
    ask(address, { ...headers, 'service-worker': 'script' }),
  ]
  for (const { status } of await Promise.all(unanswered)) expect(status).toBe(404)
  expect(refused).toHaveLength(1)
})

test('a site that does not answer gives a page that says so, and comes again by itself unless a form was sent', async () => {
  const failures: string[] = []
  setFailureSink((_, what) => failures.push(what))
  const { address, headers } = await enter('/silence')
  const time = new VirtualClock().install()
  const page = ask(address, headers)
  await silence.promise
  await time.advance(20_000)
  time.restore()
  const answer = await page
  expect(await answer.text()).toContain('could not be reached')
  const away = await ask(address.replace('/silence', '/away'), headers)
  const sent = await ask(address.replace('/silence', '/away'), headers, 'POST')
  expect([answer, away, sent].map(it => it.header('refresh'))).toEqual(['3', '6', undefined])
  setFailureSink(undefined)
  expect(failures).toEqual(Array(3).fill(expect.stringMatching(/^Relaying/)))
})
