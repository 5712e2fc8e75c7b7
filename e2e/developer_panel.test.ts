/*
 * Uses the developer panel over a running app, from its floating button to the copied log. The
 * panel is switched on by a value in the cloud's bits, which both tests set before they arrive.
 * One follows a line from the log file to the clipboard and goes through a forced lockout and
 * back; the other opens the sections and looks for secrets in what is shown and copied, then
 * checks accessibility and scrolling by key.
 */
import { appendFileSync, globSync } from 'node:fs'
import { expect, test } from 'vitest'
import { localDateText } from '#common/date_text.ts'
import { axeFindings } from './axe_findings.ts'
import { PhoneVisit } from './phone_visit.ts'

const visit = new PhoneVisit()

test('over any page a developer takes some of the log along, and sees what a lockout looks like', async () => {
  visit.server.cloud.bits.values.set('tarnmobile.dev_modal.enabled', true)
  await visit.arrive()
  const { page } = visit
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  const panel = page.getByTestId('dev_panel')
  // Goes from the title two elements up to its section, so that the toggle found there is the one
  // of this section.
  const section = (title: string) => panel.getByText(title, { exact: true }).locator('xpath=../..')
  const open = (title: string) => section(title).getByTestId('dev_panel_section_toggle').click()

  // Two taps in place of one open one panel.
  await page.getByTestId('dev_fab').dblclick()
  await open('Logs')
  await panel.getByText(/^slice /).waitFor()
  const [file] = globSync(`${visit.phone.home}/**/lumo_log.*`)
  // Written straight into the phone's log file, in the form of its other lines, with a token whose
  // value has to be hidden in the copy.
  appendFileSync(file!, `${localDateText(new Date())} INFO: [Test] The herons have landed, token=seven\n`)
  await visit.tap('dev_panel_copy_logs')
  await panel.getByText(/^Copied/).waitFor()
  const copied = await page.evaluate(() => navigator.clipboard.readText())
  expect(copied).toMatch(
    /^LUMO LOG SLICE BEGIN\n.*\n\S+ INFO: \[Test\] The herons have landed, token=<hidden>/s,
  )
  expect(copied).not.toContain('token=seven')

  await open('Connection')
  await panel.getByText('Force Lock out PC').click()
  // The lockout takes the panel away with the rest. The floating button has to remain, as the
  // panel is opened again by it.
  await panel.waitFor({ state: 'detached' })
  await page.getByTestId('dev_fab').getByText('Developer panel').click()
  await panel.waitFor()
  await visit.tap('sheet_close')
  await page.getByText('Clear force lockout').click()
  // The tabs are back once the lockout has been lifted.
  await page.getByRole('tablist').last().waitFor()
})

test('no section shows what the phone keeps secret, and all can be read and used without eyes or a mouse', async () => {
  visit.server.cloud.bits.values.set('tarnmobile.dev_modal.enabled', true)
  await visit.arrive()
  await visit.playAlbum()
  const { page } = visit
  await visit.tap('dev_fab')
  const shown = page.getByTestId('dev_panel')
  await shown.waitFor()
  for (const toggle of await page.getByTestId('dev_panel_section_toggle').all()) await toggle.click()
  await page.getByText('Log all', { exact: true }).click()
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await visit.tap('dev_panel_copy_logs')
  await shown.getByText(/^Copied/).waitFor()
  const log = await page.evaluate(() => navigator.clipboard.readText())
  // Shows that the log was really filled. Without this, an empty copy would hold no secrets and
  // pass.
  expect(log).toContain('PreferencesNamespace')
  const text = (await shown.innerText()) + log
  // Keeps the secrets that were found instead of a yes or no, so a failure tells which ones they
  // are.
  expect([...visit.server.cloud.secrets.all].filter(secret => text.includes(secret))).toEqual([])

  expect(await axeFindings(page)).toEqual([])
  const startTimes = shown.getByRole('group', { name: 'Startup profile' })
  await startTimes.focus()
  await page.keyboard.press('ArrowRight')
  await expect.poll(() => startTimes.evaluate(({ scrollLeft }) => scrollLeft)).toBeGreaterThan(0)
})
