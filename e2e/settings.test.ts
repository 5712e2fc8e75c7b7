/*
 * Walks through the settings in a browser the way a person would and checks that the choices show
 * up: in their rows, in the phone's own state, and again after a restart. One test does it all in
 * order on the shared visit, so later steps build on earlier ones. The view is turned between wide
 * and tall meanwhile, since the settings have their left and right columns only when it is wide.
 */
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { PhoneVisit } from './phone_visit.ts'

const upright = { width: 820, height: 1180 }
const onItsSide = { width: 1180, height: 820 }
const visit = new PhoneVisit({ viewport: onItsSide })

const row = (id: string): Locator => visit.page.getByTestId(`settings_row_${id}`)
const switchOf = (id: string): Locator => visit.page.getByTestId(`settings_switch_${id}`)

async function choose(id: string, choice: string): Promise<void> {
  await row(id).getByTestId('settings_row_value').click()
  await visit.page.getByRole('menuitem', { name: choice, exact: true }).click()
  // The wait is for the row itself to show the choice, so the next step can't start while the
  // value is still on its way.
  await row(id).getByText(choice, { exact: true }).waitFor()
}

test('what is set holds at once and after a restart, and a page beside the settings survives a turn of the tablet', async () => {
  await visit.arrive()
  await visit.page.getByTestId('home_settings').click()
  await choose('app_theme', 'Light')
  // The row for the mobile quality must be missing here: it is there only after the switch below
  // has been clicked.
  await expect(row('mobile_quality').count()).resolves.toBe(0)
  await switchOf('streaming_quality_mode_auto').click()
  await choose('mobile_quality', 'Bandwidth Optimized')
  await switchOf('is_force_offline').click()
  await expect.poll(() => visit.phone.run(({ connectivity }) => connectivity.forcedOffline)).toBe(true)

  const sources = visit.page.getByText('Editorial sources', { exact: true })
  // The page before may still be on its way out.
  const wikipedia = visit.page.getByText('English Wikipedia', { exact: true }).last()
  await row('editorial_sources').getByTestId('settings_row_value').click()
  await wikipedia.waitFor()
  await visit.page.getByTestId('settings_left_column').waitFor()
  await visit.page.setViewportSize(upright)
  await visit.page.getByTestId('settings_left_column').waitFor({ state: 'detached' })
  await sources.last().waitFor()

  await visit.page.goBack()
  await visit.page.setViewportSize(onItsSide)
  const column = visit.page.getByTestId('settings_right_column')
  // As the browser does to show a field that somebody types into.
  await column.evaluate(list => {
    // A list shifted sideways by 8 pixels must come back to 0 by itself, and the poll gives it
    // time for that.
    list.scrollLeft = 8
  })
  await expect.poll(() => column.evaluate(list => list.scrollLeft)).toBe(0)
  await row('editorial_sources').getByTestId('settings_row_value').click()
  await wikipedia.waitFor()
  await visit.page.getByRole('tab').nth(3).click()
  await visit.page.getByTestId('dsp_header_subtitle').waitFor()
  await visit.page.setViewportSize(upright)
  await column.waitFor({ state: 'detached' })
  // It waits until nothing covers the settings any more.
  await visit.page.goBack()
  await wikipedia.waitFor()

  await visit.restart()
  await visit.page.getByTestId('home_settings').click()
  await row('app_theme').getByText('Light').waitFor()
  await row('mobile_quality').getByText('Bandwidth Optimized').waitFor()
  expect(await switchOf('is_force_offline').getAttribute('aria-checked')).toBe('true')
})
