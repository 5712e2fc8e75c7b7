/*
 * Browser tests of what an open page does when the server behind it ends and another starts on the
 * same port. One browser serves all the tests, and each test gets a new page that is closed after
 * it. A test shows a first view, closes its server, starts a second one with another view at the
 * old port and checks what the page then shows or sends. The last test differs: there two pages of
 * unlike size compete for one running server.
 */
import type { Browser, Page } from 'playwright-core'
import type { ReactNode } from 'react'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { createRoot } from '#toolkit/tree/renderer.ts'
import { ScreenServer } from '#toolkit/tree/screen_server.ts'
import { ScreenTree } from '#toolkit/tree/screen_tree.ts'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { Pressable, Text } from '#toolkit/views/basic.ts'
import { Slider } from '#toolkit/views/slider.ts'
import { launchBrowser } from './browser.ts'

let browser: Browser
let page: Page
beforeAll(async () => {
  browser = await launchBrowser()
})
afterAll(() => browser?.close())
beforeEach(async () => {
  page = await browser.newPage()
  return () => page.close()
})

/** It keeps its address, so that an open page finds it again. */
async function startPhone(port: number, view: ReactNode): Promise<ScreenServer> {
  // Port 0 lets the system choose a free one, which portOf reads back from the address. A second
  // start passes that number, and only after the first server is closed, as two can't listen on
  // the same port.
  const tree = new ScreenTree()
  createRoot(tree).render(view)
  return ScreenServer.start({ tree, title: 'Phone', port, key: 'key' })
}
const portOf = ({ address }: ScreenServer) => Number(new URL(address).port)

test('a tap on what an ended phone has left on the screen presses nothing in the one that starts', async () => {
  // The phone has much to do while it starts: what is on the screen comes late.
  await page.routeWebSocket(/socket$/, socket => {
    const phone = socket.connectToServer()
    // Only what the phone sends is held back, for 300 ms a message. No handler is set for the
    // other direction, so the page's touches pass at once and can overtake the new view.
    phone.onMessage(message => void setTimeout(() => socket.send(message), 300))
  })
  const pressed: string[] = []
  const button = (name: string) => (
    <Pressable testID={name} style={{ height: 100 }} onPress={() => pressed.push(name)}>
      <Text>{name}</Text>
    </Pressable>
  )
  const before = await startPhone(0, button('play'))
  await page.goto(before.address)
  await page.getByTestId('play').click()
  await expect.poll(() => pressed).toEqual(['play'])
  await before.close()
  const after = await startPhone(portOf(before), button('remove'))
  await page.getByTestId('play').evaluate(play => {
    const touch = (type: string, buttons: number) =>
      play.dispatchEvent(
        new PointerEvent(type, { pointerId: 7, clientX: 200, clientY: 50, buttons, bubbles: true }),
      )
    // The touches go to the old element itself, whatever stands at its place by then. One tap each
    // 20 ms makes about 15 within the delay of a single message. Nothing stops the interval before
    // the page goes.
    setInterval(() => {
      touch('pointerdown', 1)
      touch('pointerup', 0)
    }, 20)
  })
  await page.getByTestId('remove').click()
  await expect.poll(() => pressed.at(-1)).toBe('remove')
  await after.close()
  // The whole list is compared, because the poll before it looks at the last entry alone. An old
  // tap that reached the new button would leave a second 'remove' here.
  expect(pressed).toEqual(['play', 'remove'])
})

test('a page that was open before an update shows what the updated phone shows', async () => {
  // The page of a time when there was no slider.
  await page.route(/screen\.js/, async route => {
    const response = await route.fetch()
    const script = await response.text()
    // Without this check a script that is written differently would pass through unchanged, and
    // the test would prove nothing.
    expect(script).toContain('("slider",')
    await route.fulfill({ response, body: script.replace('("slider",', '("unknown",') })
  })
  const before = await startPhone(0, <Text testID="old">old</Text>)
  await page.goto(before.address)
  await page.getByTestId('old').waitFor()
  // From here on the page gets the real script, if it asks for it again.
  await page.unroute(/screen\.js/)
  await before.close()
  const after = await startPhone(portOf(before), <Slider testID="new" value={0.5} />)
  await page.getByTestId('new').waitFor()
  await after.close()
})

test.each(['socket', 'script'])(
  'an old window whose %s comes late leaves the screen to the one that a person has opened',
  async late => {
    let isLate = false
    const mayCome = Promise.withResolvers<void>()
    await page.routeWebSocket(/socket$/, socket => {
      if (isLate && late === 'socket') void socket.close()
      else socket.connectToServer()
    })
    await page.route(/screen\.js/, async route => {
      if (isLate) await mayCome.promise
      await route.continue()
    })
    const before = await startPhone(0, <Text testID="old">old</Text>)
    await page.goto(before.address)
    await page.getByTestId('old').waitFor()
    // Set only once the old view is shown, or the first load of the page would be held up too. The
    // routes belong to this page, so the one opened later loads unhindered.
    isLate = true
    // The wait begins before the close, so that the request can't be missed. In the 'socket' case
    // this is false, and awaiting it takes no time.
    const isAskedFor = late === 'script' && page.waitForRequest(/screen\.js/)
    await before.close()
    const after = await startPhone(portOf(before), <Text testID="new">new</Text>)
    await isAskedFor
    const opened = await browser.newPage()
    await opened.goto(after.address)
    await opened.getByTestId('new').waitFor()
    isLate = false
    mayCome.resolve()
    const notice = (window: Page) => window.getByRole('alert').textContent()
    // The old page may be loading just then; a failed look counts as an empty text, and the poll
    // looks again.
    await expect.poll(() => notice(page).catch(() => '')).toMatch('another window')
    expect(await notice(opened)).toBe('')
    await opened.close()
    await after.close()
  },
)

test('a page that must load itself anew stays until it can, though the phone ends once more', async () => {
  const before = await startPhone(0, <Text testID="old">old</Text>)
  await page.goto(before.address)
  await page.getByTestId('old').waitFor()
  await before.close()
  // The phone ends while it still makes the script.
  await page.route(/screen\.js/, route => route.abort(), { times: 1 })
  const after = await startPhone(portOf(before), <Text testID="new">new</Text>)
  await page.getByTestId('new').waitFor()
  await after.close()
})

const Width = () => <Text testID="width">{useWindow()?.width}</Text>

test('a page stays as it was when a larger one takes its place', async () => {
  const phone = await startPhone(0, <Width />)
  await page.setViewportSize({ width: 390, height: 844 })
  await page.goto(phone.address)
  await page.getByText('390').waitFor()
  const larger = await browser.newPage({ viewport: { width: 1180, height: 820 } })
  await larger.goto(phone.address)
  await larger.getByText('1180').waitFor()
  await page.getByRole('alert').filter({ hasText: 'another window' }).waitFor()
  // Read only after the notice has come. Earlier the text would be 390 in any case, as the larger
  // window might not have reached this page yet.
  expect(await page.getByTestId('width').textContent()).toBe('390')
  await larger.close()
  await phone.close()
})
