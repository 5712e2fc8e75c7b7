import type { Page } from 'playwright-core'
import { defaultSettings } from '#dev_server/settings.ts'

interface SignInOptions {
  password?: string
  /** Somebody whose library it matters to see; anybody otherwise. */
  profile?: string
}

/** In the form of the maker's cloud. */
export async function fillInSignIn(page: Page, password?: string): Promise<void> {
  const [account] = defaultSettings.accounts
  const form = page.frameLocator('iframe')
  await form.getByLabel('E-mail address').fill(account!.email)
  await form.getByLabel('Password').fill(password ?? account!.password)
  // Not by a touch, since the whole form may still come up, nor by a key, which Firefox gives to the page around it.
  await form.getByRole('button').dispatchEvent('click')
}

/** A new user signs in, and comes to the main application. */
export async function signIn(page: Page, { password, profile = '' }: SignInOptions = {}): Promise<void> {
  const tap = (id: string) => page.getByTestId(id).first().click()
  await tap('onboarding_terms_accept')
  await tap('onboarding_login')
  await fillInSignIn(page, password)
  await tap('onboarding_core_connect')
  await page.getByTestId('profile_tile').filter({ hasText: profile }).first().click()
  await page.getByRole('tablist').last().waitFor()
}
