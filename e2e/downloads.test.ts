/*
 * Downloads an album in the app and looks at the phone's media folder, the page and the player to
 * see that it is really there, and later gone. The threshold for being out of storage decides
 * which way a download goes: the low value set before each test lets it through, and the second
 * test replaces it with a huge one before it arrives, to be asked about making room.
 */
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { PhoneVisit } from './phone_visit.ts'

const visit = new PhoneVisit()
beforeEach(() => {
  visit.server.cloud.bits.values.set('tarnmobile.download_manager.out_of_storage_threshold', 1)
})

/**
 * Leaves out names that begin with a dot, so they count neither as downloads nor as traces.
 */
const files = () =>
  readdirSync(join(visit.phone.home, 'documents', 'media')).filter(name => !name.startsWith('.'))

test('an album that was downloaded plays without the server, with its cover, and goes without a trace', async () => {
  await visit.arrive()
  const id = (name: string) => visit.page.getByTestId(name).last()
  const row = visit.page.getByTestId('album_row').filter({ hasText: 'Foundry Hours' }).last()
  const indicator = row.getByTestId('album_row_button')
  await id('home_downloads').click()
  await id('find_music_card').click()
  await indicator.click()
  await expect.poll(() => indicator.getAttribute('aria-label')).toBe('Downloaded to this device')
  expect(files().length).toBeGreaterThan(0)

  // With the server away and the app killed and started anew, neither the network nor memory can
  // supply the album: what is shown and played has to come from the disk.
  visit.server.musicServer.isAway = true
  await visit.restart('SIGKILL')
  await id('home_downloads').click()
  await row.click()
  const cover = visit.page.getByTestId('album_art').locator('img').last()
  await expect
    .poll(() => cover.evaluate(image => (image as HTMLImageElement).naturalWidth))
    .toBeGreaterThan(200)
  await id('album_play').click()
  // Playing is not enough as a state, since it doesn't show that sound was found. The position has
  // to pass 1 as well.
  const state = () =>
    visit.phone.run(({ transport }) => [transport.playQueue.state, transport.currentTrackPosition > 1])
  await expect.poll(state).toEqual(['playing', true])

  await id('album_download').click()
  // The menu becomes lower once it is known that there is no other quality to offer.
  await visit.page.waitForTimeout(1500)
  await id('menu_item_remove_from_downloads').click()
  await expect.poll(files).toEqual([])
  await expect.poll(() => id('album_download').getAttribute('aria-label')).toBe('Download')
})

test('who would rather make room than queue a download comes to the downloads', async () => {
  // Has to come before the visit arrives, and takes the place of the 1 set before each test.
  visit.server.cloud.bits.values.set('tarnmobile.download_manager.out_of_storage_threshold', 1e9)
  await visit.arrive()
  await visit.tap('my_music')
  await visit.tap('library_tile_albums')
  await visit.page.getByTestId('album_row').filter({ hasText: 'Foundry Hours' }).last().click()
  await visit.tap('album_download')
  await visit.tap('prompt_manage_downloads')
  await visit.page.getByTestId('find_music_card').last().waitFor()
})
