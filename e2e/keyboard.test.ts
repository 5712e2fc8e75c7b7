import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { defaultSettings } from '#dev_server/settings.ts'
import { PhoneVisit, password, patience } from './phone_visit.ts'

// Somebody without a touch screen, who wants to see where he is.
const visit = new PhoneVisit()
const id = (name: string) => visit.page.getByTestId(name).last()
/** Controls that had the focus while something else was seen in their place. */
const unseen = new Set<string>()

/** None if its middle is seen. */
const hiddenFocus = () =>
  visit.page.evaluate(() => {
    const focused = document.activeElement as HTMLElement
    // What is seen of a slider are the views beside its input.
    const control = focused.matches('[type=range]') ? focused.parentElement! : focused
    const { x, y, width, height } = control.getBoundingClientRect()
    const top = document.elementFromPoint(x + width / 2, y + height / 2)
    if (top && (control.contains(top) || top.contains(control))) return undefined
    return focused.ariaLabel ?? focused.textContent
  })

/** With the Tab key, past all that lies before it. */
async function goTo(control: Locator): Promise<void> {
  await control.waitFor()
  for (let step = 0; step < 100; step++) {
    await visit.page.keyboard.press('Tab')
    // The page scrolls to it, and may go on building what is there.
    for (let look = 0; look < 10 && (await hiddenFocus()); look++) await visit.page.waitForTimeout(100)
    const hidden = await hiddenFocus()
    if (hidden) unseen.add(hidden)
    if (await control.evaluate(dom => dom === document.activeElement)) return
  }
  throw new Error(`The Tab key doesn't lead to ${control}`)
}

async function open(control: Locator): Promise<void> {
  await goTo(control)
  await visit.page.keyboard.press('Enter')
}

const hasFocus = (control: Locator) =>
  expect.poll(() => control.evaluate(dom => dom === document.activeElement), patience).toBe(true)

async function signInByKeys(): Promise<void> {
  const { page } = visit
  await page.goto(await visit.phone.start())
  await open(id('onboarding_terms_accept'))
  await open(id('onboarding_login'))
  const email = page.frameLocator('iframe').getByLabel('E-mail address')
  await email.waitFor()
  while (!(await email.evaluate(dom => dom === document.activeElement))) await page.keyboard.press('Tab')
  await page.keyboard.type(defaultSettings.accounts[0]!.email)
  await page.keyboard.press('Tab')
  await page.keyboard.type(password)
  await page.keyboard.press('Enter')
  await open(id('onboarding_core_connect'))
  await open(id('profile_tile'))
}

test('the Tab key leads from the sign-in to an album and its queue, and what has the focus is always seen', async () => {
  const { page } = visit
  const { keyboard } = page
  await signInByKeys()
  await open(page.getByRole('tab', { name: 'Search' }))
  await goTo(id('search_field'))
  await keyboard.type('fjord')
  await open(id('search_instant_row'))
  await open(id('album_play'))
  // All of the album's page comes before the bar at its foot.
  await open(id('nowplaying_bar'))
  await open(id('nowplaying_queue'))

  const titles = () => page.getByTestId('queue_row').allInnerTexts()
  await goTo(page.getByTestId('queue_row').nth(1))
  const [first, second, third, ...others] = await titles()
  await keyboard.press('Alt+ArrowDown')
  await expect.poll(titles, patience).toEqual([first, third, second, ...others])
  await keyboard.press('Delete')
  await expect.poll(titles, patience).toEqual([first, third, ...others])
  await keyboard.press('Escape')
  await hasFocus(id('nowplaying_queue'))
  await keyboard.press('Escape')
  await hasFocus(id('nowplaying_bar'))
  expect([...unseen]).toEqual([])
})
