import type { Browser, Page } from 'playwright-core'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { defaultSettings } from '#dev_server/settings.ts'
import { type DevServer, startDevServer } from '#dev_server/start.ts'
import { launchBrowser } from './browser.ts'
import { DrivenPhone } from './driven_phone.ts'
import { arrive, playAlbum, untilPlaying } from './first_steps.ts'

// Two phones of one user: what the one plays, the other offers to go on with.
const password = 'two lanterns'

let server: DevServer
let browser: Browser
let phones: { readonly phone: DrivenPhone; readonly page: Page }[] = []

beforeEach(async () => {
  const accounts = defaultSettings.accounts.map(account => ({ ...account, password }))
  server = await startDevServer({ accounts })
  browser = await launchBrowser()
  const switchOn = async () => ({
    phone: new DrivenPhone(server),
    page: await browser.newPage({ viewport: { width: 390, height: 844 } }),
  })
  phones = [await switchOn(), await switchOn()]
})
afterEach(async () => {
  await browser?.close()
  for (const { phone } of phones) await phone.discard()
  await server?.close()
})

test('music goes on from phone to phone, and an offer that was put away stays away', async () => {
  const [one, other] = phones as [(typeof phones)[0], (typeof phones)[0]]
  await Promise.all(phones.map(({ page, phone }) => arrive(page, phone, password)))
  const offerOf = (page: Page) => page.getByTestId('home_continue_listening_tile')
  const tracks = await playAlbum(one.phone, server)
  await untilPlaying(one.phone, tracks[0]!)
  await one.phone.run(({ transport }) => {
    transport.next()
    transport.seek(40_000)
  })
  await untilPlaying(one.phone, tracks[1]!)
  await expect
    .poll(() => one.phone.run(({ transport }) => transport.currentTrackPosition))
    .toBeGreaterThan(40_000)
  await one.phone.run(({ transport }) => transport.setPause('Pause'))

  const left = `${tracks.length - 1} tracks left`
  await expect.poll(() => offerOf(other.page).textContent()).toContain('Continue Listening')
  await expect
    .poll(() => other.page.getByTestId('home_continue_listening_artwork').getAttribute('aria-valuetext'))
    .toBe(`Lumo, ${left}`)
  await offerOf(other.page).click()
  await untilPlaying(other.phone, tracks[1]!)
  const place = await other.phone.run(({ transport }) => transport.currentTrackPosition)
  expect(place).toBeGreaterThanOrEqual(40_000)
  expect(place).toBeLessThan(60_000)
  await expect.poll(() => offerOf(other.page).count()).toBe(0)

  // Now it is the other's, as it goes on from track to track.
  await other.phone.run(({ transport }) => transport.next())
  await untilPlaying(other.phone, tracks[2]!)
  await expect
    .poll(() => one.page.getByTestId('home_continue_listening_artwork').getAttribute('aria-valuetext'))
    .toBe(`Lumo, ${tracks.length - 2} tracks left`)
  await one.page.getByTestId('home_continue_listening_dismiss').click()
  await expect.poll(() => offerOf(one.page).count()).toBe(0)
  const reports = () =>
    server.arrivals.musicServer.filter(({ path }) => path === '/continue_listening/report').length
  const before = reports()
  await other.phone.run(({ transport }) => transport.next())
  await expect.poll(reports).toBeGreaterThan(before)
  await one.page.waitForTimeout(1000)
  expect(await offerOf(one.page).count()).toBe(0)
})
