/*
 * Plays an album on one phone, pauses it within the second track and takes the music over on the
 * other phone by way of its home page. Then the roles change: the first phone gets the offer, puts
 * it away and must not see it again. Each step builds on the one before, since an offer tells what
 * the other phone played last.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { PhoneVisit } from './phone_visit.ts'

// Two phones of one user: what the one plays, the other offers to go on with.
const one = new PhoneVisit()
const other = new PhoneVisit({ beside: one })

test('music goes on from phone to phone, and an offer that was put away stays away', async () => {
  await Promise.all([one.arrive(), other.arrive()])
  const offerOf = (page: Page) => page.getByTestId('home_continue_listening_tile')
  const tracks = await one.playAlbum()
  await one.phone.run(({ transport }) => {
    transport.next()
    transport.seek(40_000)
  })
  await one.untilPlaying(tracks[1]!)
  await expect
    .poll(() => one.phone.run(({ transport }) => transport.currentTrackPosition))
    .toBeGreaterThan(40_000)
  await one.phone.run(({ transport }) => transport.setPause('Pause'))

  // The track that is under way counts as left: of ten tracks nine are left at index 1, and eight
  // once index 2 plays.
  const left = `${tracks.length - 1} tracks left`
  await expect.poll(() => offerOf(other.page).textContent()).toContain('Continue Listening')
  await expect
    .poll(() => other.page.getByTestId('home_continue_listening_artwork').getAttribute('aria-description'))
    .toBe(`Lumo, ${left}`)
  await offerOf(other.page).click()
  await other.untilPlaying(tracks[1]!)
  const place = await other.phone.run(({ transport }) => transport.currentTrackPosition)
  expect(place).toBeGreaterThanOrEqual(40_000)
  expect(place).toBeLessThan(60_000)
  await expect.poll(() => offerOf(other.page).count()).toBe(0)

  // Now it is the other's, as it goes on from track to track.
  await other.phone.run(({ transport }) => transport.next())
  await other.untilPlaying(tracks[2]!)
  await expect
    .poll(() => one.page.getByTestId('home_continue_listening_artwork').getAttribute('aria-description'))
    .toBe(`Lumo, ${tracks.length - 2} tracks left`)
  await one.page.getByTestId('home_continue_listening_dismiss').click()
  await expect.poll(() => offerOf(one.page).count()).toBe(0)
  const reports = () =>
    one.server.arrivals.musicServer.filter(({ path }) => path === '/continue_listening/report').length
  // Counted before the next track starts, so that a higher number shows a newer report to have
  // come.
  const before = reports()
  await other.phone.run(({ transport }) => transport.next())
  await expect.poll(reports).toBeGreaterThan(before)
  // An absence cannot be polled for, as it would hold at once; a wrong offer gets a second to
  // appear.
  await one.page.waitForTimeout(1000)
  expect(await offerOf(one.page).count()).toBe(0)
})
