import { expect, test, vi } from 'vitest'
import { PhoneVisit, password } from './phone_visit.ts'
import { fillInSignIn } from './sign_in.ts'

const visit = new PhoneVisit()
const last = (id: string) => visit.page.getByTestId(id).last()

test('music can be paused and a warning be read while a toast is shown, also when a banner stands at the foot', async () => {
  await visit.arrive()
  await visit.playAlbum()
  const gapAbove = async (button: string) => {
    await visit.phone.run(async ({ objects, transport }) => {
      const { albumId } = transport.playQueue.currentlyPlaying!.track.state.album
      const album = await objects.readObject('album', albumId)
      await album?.addToListenLater(undefined, undefined)
    })
    const places = [last('modeless_dialog'), last(button)].map(element => element.boundingBox())
    const [above, below] = await Promise.all(places)
    return below!.y - above!.y - above!.height
  }
  await visit.tap('nowplaying_bar')
  await last('nowplaying_play').waitFor()
  await expect.poll(() => gapAbove('nowplaying_play')).toBeGreaterThanOrEqual(0)
  // What a prompt warns of can be read, too.
  await last('nowplaying_more').click()
  await last('menu_item_go_to_album_name').click()
  // The menu needs the tracks.
  await last('track_row_more').waitFor()
  await last('album_more').click()
  await last('menu_item_permanently_delete_from_library').click()
  // It has come to rest.
  await last('prompt_confirm').hover()
  await expect.poll(() => gapAbove('sheet')).toBeGreaterThanOrEqual(0)
  await last('prompt_cancel').click()
  await visit.phone.run(({ connectivity }) => connectivity.setForcedOffline(true))
  await last('bottom_banner').waitFor()
  await expect.poll(() => gapAbove('nowplaying_bar_play_pause')).toBeGreaterThanOrEqual(0)
})

test('whoever was signed out elsewhere can log in again', async () => {
  const { accounts, keypairs } = visit.server.cloud
  const logIn = vi.spyOn(accounts, 'logIn')
  await visit.arrive()
  for (const { value } of logIn.mock.results) accounts.logOut(value.token)
  keypairs.revokeAll()
  await visit.tap('search')
  await last('search_field').fill('fjord')
  await visit.page.getByTestId('log_in_again').last().click()
  await fillInSignIn(visit.page, password)
  await visit.page.getByTestId('log_in_again').last().waitFor({ state: 'hidden' })
  await visit.playAlbum()
})

test('who skips one track of the radio after the other gives no reason by that', async () => {
  await visit.arrive()
  await visit.playAlbum()
  await visit.tap('nowplaying_bar')
  await last('nowplaying_more').click()
  await visit.tap('menu_item_start_radio')
  await expect.poll(() => visit.phone.run(({ transport }) => transport.tarnRadio.sessionId)).toBeDefined()
  await visit.tap('nowplaying_queue')
  await last('radio_skip').hover()
  await visit.page.waitForTimeout(1000)
  const { x, y, width, height } = (await last('radio_skip').boundingBox())!
  for (const _ of [1, 2, 3]) {
    await visit.page.mouse.click(x + width / 2, y + height / 2)
    await visit.page.waitForTimeout(1000)
  }
  const heard = visit.server.arrivals.musicServer.flatMap(
    ({ path }) => /^\/radio\/session\/[^/]+\/(\w+)/.exec(path)?.[1] ?? [],
  )
  expect(heard).toContain('pickanother')
  expect(heard).not.toContain('feedback')
})

test('what plays can be shared: its link leads to a page that names it', async () => {
  await visit.arrive()
  const [{ title }] = await visit.playAlbum()
  await visit.tap('nowplaying_bar')
  await last('nowplaying_more').click()
  await visit.tap('menu_item_share_link')
  const page = await fetch(await visit.page.getByRole('textbox', { name: title }).inputValue())
  expect(await page.text()).toContain(`<h1>${title}</h1>`)
})
