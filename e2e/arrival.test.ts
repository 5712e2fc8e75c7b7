/*
 * Drives the application through its first-run screens in a real browser, against a development
 * server started afresh for each test. `start` sets up server, phone and page in the shared
 * variables, and `afterEach` takes them down, so the tests can't run side by side within this
 * file. Troubles come from two sides: switches make paths of the server fail, and fields of the
 * music servers change what the phone is told about them. Most steps wait for a text to appear,
 * which both checks the screen and paces the test; pictures are saved on the way.
 */
import { randomUUID } from 'node:crypto'
import { mkdirSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Browser, Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import type { MusicServer } from '#dev_server/music_server/music_server.ts'
import { type DevServer, startDevServer } from '#dev_server/start.ts'
import { launchBrowser } from './browser.ts'
import { DrivenPhone } from './driven_phone.ts'
import { fillInSignIn } from './sign_in.ts'

// What a new user meets before the main application. Whoever wants to see that finds pictures of it here.
const pictures = process.env['LUMO_PICTURES'] ?? join(tmpdir(), 'lumo-arrival')

let browser: Browser
let server: DevServer
let phone: DrivenPhone
let page: Page

beforeAll(async () => {
  mkdirSync(pictures, { recursive: true })
  browser = await launchBrowser()
})
// The question marks here and below matter when a start fails early: cleaning up must not throw
// over a variable that was never set and hide the real error.
afterAll(() => browser?.close())
afterEach(async () => {
  await page?.close()
  await phone?.discard()
  await server?.close()
})

/** A new phone, and an account with servers of these names. */
async function start(...names: string[]): Promise<MusicServer[]> {
  // No folder is given, so keys and accounts start anew in each test, and the ports are free ones.
  server = await startDevServer({ musicServers: names.map(name => ({ coreId: randomUUID(), name })) })
  phone = new DrivenPhone(server)
  page = await browser.newPage({ viewport: { width: 390, height: 844 }, colorScheme: 'dark' })
  await page.goto(await phone.start())
  // These are the running server's own objects, not copies: what a test changes in them takes
  // effect at once.
  return server.cloud.musicServers
}

const id = (name: string) => page.getByTestId(name)
/**
 * `hasText` matches part of a row's text, so no server name in a test may be contained in another
 * row.
 */
const row = (name: string) => id('onboarding_server').filter({ hasText: name })
/**
 * Waits until the first match is visible and fails the test when the time runs out, so it serves
 * as an assertion.
 */
const see = (text: string | RegExp) => page.getByText(text).first().waitFor()

async function takePicture(name: string): Promise<void> {
  // The phone comes last so that the page is back at its usual 390 by 844 when the test goes on.
  const devices = { tablet: { width: 1024, height: 768 }, phone: { width: 390, height: 844 } }
  for (const [device, size] of Object.entries(devices)) {
    await page.setViewportSize(size)
    // Until everything has come to rest.
    await page.waitForTimeout(500)
    await page.screenshot({ path: join(pictures, `${name}, ${device}.png`) })
  }
}

async function comeToServers(): Promise<void> {
  await id('onboarding_terms_accept').click()
  await id('onboarding_login').click()
  await fillInSignIn(page)
}

test('from the terms to the main application, with every step back, and the next time straight there', async () => {
  await start('Living Room')
  await see('All your music, everywhere you go.')
  await takePicture('1 terms')
  await id('onboarding_terms_accept').click()
  // Silences just one request, so the first sign-in page never arrives while the second attempt,
  // after the browser was closed, gets its page.
  server.switch({ path: '/account-login', times: 1, fault: { kind: 'silence' } })
  await id('onboarding_login').click()
  await page.getByRole('dialog').getByRole('progressbar').waitFor()
  await takePicture('1 sign-in that is not there yet')
  await id('browser_close').click()
  await see('Please try again')
  await takePicture('2 sign-in that was left')
  await id('onboarding_login').click()
  await fillInSignIn(page, 'wrong')
  await page.frameLocator('iframe').getByText('belong together').waitFor()
  await takePicture('3 wrong password')
  await fillInSignIn(page)
  await see('Online and ready')
  await takePicture('4 servers')
  await id('onboarding_back').click()
  await id('onboarding_login').click()
  await fillInSignIn(page)

  // The delay keeps the synchronisation screen up while it is photographed: `takePicture` alone
  // rests twice for 500 milliseconds, and an ordinary sync could be over sooner.
  server.switch({ path: '/sync', times: 1, fault: { kind: 'delay', milliseconds: 3000 } })
  await id('onboarding_core_connect').click()
  await see('Syncing with Tarn Server for the first time')
  await takePicture('5 first synchronisation')
  await see("Who's listening today?")
  await takePicture('6 profiles')
  await id('onboarding_back').click()
  // The delay was used up by the first sync, so this connection isn't slowed.
  await id('onboarding_core_connect').click()
  await id('profile_tile').filter({ hasText: 'Ada' }).click()
  await page.getByTestId('bottom_nav_bar').waitFor()
  await takePicture('7 main application')
  await phone.run(core => core.connectivity.setForcedOffline(true))
  await see('Offline mode enabled')
  await takePicture('8 offline by choice')
  await phone.run(core => core.connectivity.setForcedOffline(false))
  await page.getByText('Offline mode enabled').waitFor({ state: 'hidden' })

  await phone.stop()
  // Emptied between the two runs, because the first one did pass through onboarding and its output
  // would spoil the check at the end.
  phone.output = ''
  await page.goto(await phone.start())
  await page.getByTestId('bottom_nav_bar').waitFor()
  expect(phone.output).not.toContain('Building page for onboarding state')
})

test('servers that are not ready say why, and what to do', async () => {
  const [old, older, newer, away, home, odd] = await start(
    ...['Living Room', 'Cellar', 'Studio', 'Summer House', 'Kitchen', 'Attic'],
  )
  // Version 4 is too old for the application. With an update at hand the row offers a button for
  // it; the next server has the same version but no update, and so no button.
  Object.assign(old!.entry.clientData, { currentSyncApiVersion: 4, updateStatus: 'Available' })
  older!.entry.clientData.currentSyncApiVersion = 4
  // The reverse case: the server demands at least 6, more than the application speaks, so it is
  // Lumo that has to be updated.
  newer!.entry.clientData.minSyncApiVersion = 6
  away!.isAway = true
  // Three hours are 10800000 milliseconds, which the row must show as "3 hours ago".
  away!.entry.lastSeen = new Date(Date.now() - 3 * 60 * 60 * 1000).toISOString()
  home!.entry.lastPortTestStatus = 'failed'
  // A status that the application doesn't know: the row must still appear, with its name alone.
  odd!.entry.clientData.updateStatus = 'Contemplating'
  await comeToServers()
  await see('Attic')
  await takePicture('servers that are not ready')
  /** Line by line, without the icons. */
  const linesOf = (text: string) => text.split('\n').filter(line => !/^\p{Co}?$/u.test(line))
  const texts = async () => (await id('onboarding_server').allInnerTexts()).map(linesOf)
  // Polled because the rows may still be changing after the names have appeared. The comparison
  // covers the order of the rows as well.
  await expect
    .poll(texts)
    .toEqual([
      ['Living Room', 'Update now', 'Time for an update', 'Update Tarn Server to reconnect'],
      ['Cellar', 'Time for an update', 'Update Tarn Server to reconnect'],
      ['Studio', 'Update Lumo', 'Time for an update', 'Update Lumo to reconnect'],
      ['Summer House', 'Connect', 'Tarn Server last seen 3 hours ago', expect.stringMatching(/^To connect/)],
      [
        'Kitchen',
        'Connect',
        '!',
        'Only available on your network',
        expect.stringMatching(/^Your Tarn Server/),
      ],
      ['Attic'],
    ])
})

test('troubles on the way end where they began, with a word about them', async () => {
  const [old, away] = await start('Living Room', 'Cellar')
  old!.listed = false
  away!.listed = false
  // Without `times` the fault lasts until the returned function is called.
  const cloudIsBack = server.switch({ path: '/2/lumo/discover', fault: { kind: 'status', status: 503 } })
  await comeToServers()
  await see('This is taking longer than normal.')
  await takePicture('cloud that is down')
  cloudIsBack()
  // Nothing is tapped in between: the application has to ask the cloud again by itself. The same
  // holds for the server that gets listed next.
  await see('No Tarn Servers found')
  await takePicture('no servers')

  away!.listed = true
  // Still listed, but without a local address to reach it at.
  away!.entry.localEndpoints = []
  await row('Cellar').getByTestId('onboarding_core_connect').click()
  await see("Can't connect to your Tarn Server")
  await takePicture('server that is out of reach')

  Object.assign(old!.entry.clientData, { currentSyncApiVersion: 4, updateStatus: 'Available' })
  old!.updateLength = 3000
  // Listed only after its version and update are set, so the phone never meets it in another
  // state.
  old!.listed = true
  // Set before the tap, since the sync follows the update without a further one. The update
  // succeeds, and only then does the connection break.
  const syncsAgain = server.switch({ path: '/sync', fault: { kind: 'cut', halfway: true } })
  await row('Living Room').getByTestId('onboarding_core_connect').click()
  await see('Updating...')
  await takePicture('server that updates itself')
  await see('Initial sync failed')
  await takePicture('synchronisation that broke off')
  syncsAgain()
  // The failure must lead back to the list, with the server ready for another try.
  await row('Living Room').getByText('Online and ready').waitFor()
  await row('Living Room').getByTestId('onboarding_core_connect').click()
  await see("Who's listening today?")
})
