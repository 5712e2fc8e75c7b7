import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import type { Browser, Page } from 'playwright-core'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { defaultSettings } from '#dev_server/settings.ts'
import { type DevServer, startDevServer } from '#dev_server/start.ts'
import { launchBrowser } from './browser.ts'
import { DrivenPhone } from './driven_phone.ts'
import { arrive } from './first_steps.ts'

const password = 'seven herons by the quay'
const patience = { timeout: 60_000 }

let server: DevServer
let phone: DrivenPhone
let browser: Browser
let page: Page

beforeEach(async () => {
  server = await startDevServer({
    accounts: defaultSettings.accounts.map(account => ({ ...account, password })),
  })
  server.cloud.bits.values.set('tarnmobile.download_manager.out_of_storage_threshold', 1)
  phone = new DrivenPhone(server)
  browser = await launchBrowser()
  page = await browser.newPage({ viewport: { width: 390, height: 844 } })
})
afterEach(async () => {
  await browser?.close()
  await phone?.discard()
  await server?.close()
})

const files = () => readdirSync(join(phone.home, 'documents', 'media')).filter(name => !name.startsWith('.'))

test('an album that was downloaded plays without the server, with its cover, and goes without a trace', async () => {
  await arrive(page, phone, password)
  const id = (name: string) => page.getByTestId(name).last()
  const row = page.getByTestId('album_row').filter({ hasText: 'Far Side of the Fjord' }).last()
  const indicator = row.getByTestId('album_row_button')
  await id('home_downloads').click()
  await id('find_music_card').click()
  await indicator.click()
  await expect.poll(() => indicator.getAttribute('aria-label'), patience).toBe('Downloaded to this device')
  expect(files().length).toBeGreaterThan(0)

  server.musicServer.isAway = true
  await phone.stop('SIGKILL')
  await page.goto(await phone.start())
  await id('home_downloads').click()
  await row.click()
  const cover = page.getByTestId('album_art').locator('img').last()
  await expect
    .poll(() => cover.evaluate(image => (image as HTMLImageElement).naturalWidth), patience)
    .toBeGreaterThan(200)
  await id('album_play').click()
  const state = () =>
    phone.run(({ transport }) => [transport.playQueue.state, transport.currentTrackPosition > 1])
  await expect.poll(state, patience).toEqual(['playing', true])

  await id('album_download').click()
  await id('menu_item_remove_from_downloads').click()
  await expect.poll(files, patience).toEqual([])
  await expect.poll(() => id('album_download').getAttribute('aria-label'), patience).toBe('Download')
}, 240_000)
