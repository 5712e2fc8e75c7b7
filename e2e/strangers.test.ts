/*
 * Checks that the screen keeps to itself in a browser that other sites use too. A small server
 * plays the other site, and a page from it tries to read, embed and connect to the screen; then
 * the screen's own page must still load the same picture and be connected. The last test opens
 * nothing itself and reloads the page at the address where it finds it.
 */
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { GalleryVisit } from './gallery_visit.ts'

const visit = new GalleryVisit()

/** A page of another site, which the owner of the screen happens to visit. */
let stranger: Server
beforeAll(async () => {
  stranger = createServer((_, response) =>
    response.setHeader('Content-Type', 'text/html').end('<p>Hello</p>'),
  )
  // Port 0 lets the system choose a free one, which the test reads back from address().
  await new Promise<void>(resolve => stranger.listen(0, '127.0.0.1', resolve))
})
afterAll(() => void stranger.close())

test.each([
  ['that only guesses the port', false],
  ['even with the key', true],
])('a page of another site gets nothing, %s', async (_, hasKey) => {
  await visit.open('basics')
  const address = new URL(visit.page.url())
  const base = hasKey ? address.href : `${address.origin}/`
  const page = await visit.context.newPage()
  await page.goto(`http://127.0.0.1:${(stranger.address() as AddressInfo).port}/`)
  const got = await page.evaluate(async base => {
    const outcome = (work: (done: (what: string) => void) => void) => new Promise<string>(work)
    // A fetch without leave from the other server is rejected, but an error status would still
    // count as 'read'.
    const read = (path: string) =>
      fetch(base + path).then(
        () => 'read',
        () => 'nothing',
      )
    // Browsers embed scripts and pictures of other sites without such leave, so the refused fetch
    // proves nothing about these.
    const show = (tag: 'img' | 'script', path: string) =>
      outcome(done => {
        const dom = document.createElement(tag)
        dom.onload = () => done('shown')
        dom.onerror = () => done('nothing')
        dom.src = base + path
        document.body.append(dom)
      })
    const connect = () =>
      outcome(done => {
        // Only the first 'http' is replaced, so https becomes wss too.
        const socket = new WebSocket(`${base.replace('http', 'ws')}socket`)
        socket.onopen = () => done('connected')
        socket.onerror = () => done('nothing')
      })
    return [
      await read(''),
      await show('script', 'screen.js'),
      await show('img', 'assets/images/onboarding_screen/vector/lumo_logo_icon.svg'),
      await connect(),
    ]
  }, base)
  expect(got).toEqual(['nothing', 'nothing', 'nothing', 'nothing'])
  await page.close()
  const own = await visit.page.evaluate(
    async () => (await fetch('assets/images/onboarding_screen/vector/lumo_logo_icon.svg')).status,
  )
  expect(own).toBe(200)
  expect(visit.tree.isConnected.value).toBe(true)
})

test('whatever cookies other sites on this machine have set, the screen is there', async () => {
  const url = new URL(visit.page.url()).origin
  // Cookies don't distinguish ports, so the screen gets those of its neighbours; 100 of 4000
  // characters are far more than the 16 KB of headers that Node accepts by default.
  const value = 'x'.repeat(4000)
  await visit.context.addCookies(
    Array.from({ length: 100 }, (_, number) => ({ name: `${number}`, value, url })),
  )
  await visit.page.reload()
  await visit.id('gallery_basics').waitFor()
})
