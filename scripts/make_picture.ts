// npm run picture: makes the README's picture of the running application, a phone beside the car that it plays in.
import { writeFile } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { createCanvas, loadImage } from '@napi-rs/canvas'
import type { Page } from 'playwright-core'
import { defaultSettings } from '#dev_server/settings.ts'
import { startDevServer } from '#dev_server/start.ts'
import { launchBrowser } from '../e2e/browser.ts'
import { DrivenPhone } from '../e2e/driven_phone.ts'
import { signIn } from '../e2e/sign_in.ts'

const file = fileURLToPath(new URL('../docs/tarn_lumo.webp', import.meta.url))
const album = 'Far Side of the Fjord'

/** Until nothing moves, and no initials stand for a picture any more. */
async function rest(page: Page): Promise<void> {
  // An image without a source counts as complete too, hence the look at `src`. A page without
  // images passes at once.
  await page.waitForFunction(() => [...document.images].every(({ complete, src }) => complete && src))
  await page.waitForTimeout(3000)
}

/**
 * The pictures travel inside the markup of the sheet, so no files need to be written for them.
 */
const addressOf = (png: Buffer) => `data:image/png;base64,${png.toString('base64')}`

const server = await startDevServer({ accounts: defaultSettings.accounts })
const phone = new DrivenPhone(server)
/**
 * Without this flag the browser may refuse to play sound that no touch or click has started.
 */
const browser = await launchBrowser('--autoplay-policy=no-user-gesture-required')
try {
  const context = await browser.newContext({ deviceScaleFactor: 2, colorScheme: 'dark' })
  const screen = await context.newPage()
  await screen.setViewportSize({ width: 390, height: 800 })
  const address = await phone.start()
  await screen.goto(address)
  await signIn(screen)

  const car = await context.newPage()
  await car.setViewportSize({ width: 1100, height: 770 })
  await car.goto(`${address}car`)
  await car.getByRole('switch', { name: 'Plugged in' }).click()
  await car.getByRole('textbox', { name: 'Say something' }).fill(`play ${album}`)
  await car.keyboard.press('Enter')
  // The button says "Pause" only once something plays, so the steps after this find a track in
  // place.
  await car.getByRole('button', { name: 'Pause' }).waitFor()
  await car.getByRole('button', { name: 'Like' }).click()
  await screen.getByTestId('nowplaying_bar_title').first().click()
  await phone.run(({ transport }) => transport.seek(83_000))
  // Both pages come to rest after the seek and before either picture is taken, so the two show the
  // same state.
  await rest(screen)
  await rest(car)
  const phonePicture = addressOf(await screen.screenshot())
  const carPicture = addressOf(await car.locator('.unit').screenshot())

  const sheet = await context.newPage()
  await sheet.setViewportSize({ width: 1530, height: 860 })
  // The phone is 390 wide and has 10 of border on each side, so it ends at 430. The car begins at
  // 1530 - 20 - 1048 = 462, which leaves 32 between them.
  await sheet.setContent(`
    <style>
      body { margin: 0; }
      img { position: absolute; }
      .car { right: 20px; top: 114px; width: 1048px; border-radius: 26px; box-shadow: 0 12px 30px #0006; }
      .phone { left: 20px; top: 16px; width: 390px; border: 10px solid #000; border-radius: 48px; box-shadow: 0 12px 30px #0006; }
    </style>
    <img class="car" src="${carPicture}"><img class="phone" src="${phonePicture}">`)
  // Without a background the page stays transparent, and the shadows fall on whatever lies behind
  // the picture.
  const picture = await loadImage(await sheet.screenshot({ omitBackground: true }))
  // The context draws two pixels for each CSS pixel, so the screenshot is 3060 x 1720 and is
  // halved to 1530 x 860.
  const canvas = createCanvas(picture.width / 2, picture.height / 2)
  canvas.getContext('2d').drawImage(picture, 0, 0, canvas.width, canvas.height)
  await writeFile(file, await canvas.encode('webp', 85))
  console.log(`The picture is in ${file}`)
} finally {
  // Closed in the reverse of the order in which they were made, also when a step above fails.
  await browser.close()
  await phone.discard()
  await server.close()
}
