import { test } from 'vitest'
import { pauseBetweenTaps } from './browser.ts'
import { PhoneVisit, password } from './phone_visit.ts'
import { signIn } from './sign_in.ts'

const visit = new PhoneVisit()

const choose = async (menu: string, language: string) => {
  // The settings open from the spot where this menu is.
  await pauseBetweenTaps(visit.page)
  await visit.tap(menu)
  await visit.page.getByRole('menuitem', { name: language, exact: true }).click()
}
const read = (text: string) => visit.page.getByText(text, { exact: true }).first().waitFor()

test('a language that is chosen before signing in or in the settings is read at once, on the pages below too, and after a restart', async () => {
  await visit.page.goto(await visit.phone.start())
  await choose('onboarding_language', 'Deutsch')
  await read('Deine ganze Musik, überall dabei.')
  await signIn(visit.page, { password })
  await read('Später hören')
  await visit.page.locator('[aria-description$="Noch 6 Titel"]').first().waitFor()
  await visit.restart()
  await read('Später hören')

  await visit.tap('home_settings')
  await read('Einstellungen')
  await choose('settings_language_menu', 'English')
  await read('Settings')
  await visit.page.goBack()
  await read('Listen Later')
})
