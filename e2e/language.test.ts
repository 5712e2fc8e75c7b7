import { expect, test } from 'vitest'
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

/** Of which one line has the beginning, and the next one the rest. */
const partedWords = () =>
  visit.page.locator('#screen').evaluate(screen => {
    // Where it is narrow, most lines end somewhere within their text.
    screen.style.width = '150px'
    const range = document.createRange()
    const texts = document.createTreeWalker(screen, NodeFilter.SHOW_TEXT)
    const parted: string[] = []
    while (texts.nextNode()) {
      const text = texts.currentNode as Text
      for (const { 0: word, index } of text.data.matchAll(/\p{L}+/gu)) {
        range.setStart(text, index)
        range.setEnd(text, index + word.length)
        if (new Set([...range.getClientRects()].map(({ top }) => top)).size > 1) parted.push(word)
      }
    }
    return parted
  })

test('Korean words stay whole', async () => {
  await visit.page.goto(await visit.phone.start())
  await choose('onboarding_language', '한국어')
  await read('내 모든 음악을, 어디서나.')
  expect(await partedWords()).toEqual([])
  // But a title that has no blanks, such as a Japanese one, goes on in the next line.
  const wraps = await visit.page.evaluate(() => {
    const title = document.createElement('div')
    title.className = 'e-text'
    title.dataset['lines'] = 'many'
    document.querySelector('.e-text')!.after(title)
    return getComputedStyle(title).overflowWrap
  })
  expect(wraps).toBe('break-word')
})
