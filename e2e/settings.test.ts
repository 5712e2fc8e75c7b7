import type { Browser, Locator, Page } from 'playwright-core'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { defaultSettings } from '#dev_server/settings.ts'
import { type DevServer, startDevServer } from '#dev_server/start.ts'
import { launchBrowser } from './browser.ts'
import { DrivenPhone } from './driven_phone.ts'
import { arrive } from './first_steps.ts'

const password = 'seven herons by the quay'
const onItsSide = { width: 1180, height: 820 }
const upright = { width: 820, height: 1180 }

let server: DevServer
let phone: DrivenPhone
let browser: Browser
let page: Page

beforeEach(async () => {
  const accounts = defaultSettings.accounts.map(account => ({ ...account, password }))
  server = await startDevServer({ accounts })
  phone = new DrivenPhone(server)
  browser = await launchBrowser()
  page = await browser.newPage({ viewport: onItsSide })
})
afterEach(async () => {
  await browser?.close()
  await phone?.discard()
  await server?.close()
})

const row = (id: string): Locator => page.getByTestId(`settings_row_${id}`)
const switchOf = (id: string): Locator => page.getByTestId(`settings_switch_${id}`)

async function choose(id: string, choice: string): Promise<void> {
  await row(id).getByTestId('settings_row_value').click()
  await page.getByRole('menu').getByText(choice, { exact: true }).click()
  await row(id).getByText(choice, { exact: true }).waitFor()
}

test('what is set holds at once and after a restart, and a page beside the settings survives a turn of the tablet', async () => {
  await arrive(page, phone, password)
  await page.getByTestId('home_settings').click()
  await choose('app_theme', 'Light')
  await expect(row('mobile_quality').count()).resolves.toBe(0)
  await switchOf('streaming_quality_mode_auto').click()
  await choose('mobile_quality', 'Bandwidth Optimized')
  await switchOf('is_force_offline').click()
  await expect.poll(() => phone.run(({ connectivity }) => connectivity.forcedOffline)).toBe(true)

  const sources = page.getByText('Editorial sources', { exact: true })
  await row('editorial_sources').getByTestId('settings_row_value').click()
  await page.getByText('English Wikipedia').waitFor()
  await page.getByTestId('settings_left_column').waitFor()
  await page.setViewportSize(upright)
  await page.getByTestId('settings_left_column').waitFor({ state: 'detached' })
  await sources.last().waitFor()

  await phone.stop()
  await page.goto(await phone.start())
  await page.getByTestId('home_settings').click()
  await row('app_theme').getByText('Light').waitFor()
  await row('mobile_quality').getByText('Bandwidth Optimized').waitFor()
  expect(await switchOf('is_force_offline').getAttribute('aria-checked')).toBe('true')
})
