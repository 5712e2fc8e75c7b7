/*
 * These steps bring a phone from its first start to music, partly through its page and partly
 * inside its process. Signing in has to come first, as it also starts the phone that the other
 * functions send their work to. The tracks that are given back are the server's own objects, so
 * tests can compare them with what is heard.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { Track } from '#dev_server/library/library.ts'
import type { DevServer } from '#dev_server/start.ts'
import type { DrivenPhone } from './driven_phone.ts'

/** A new user signs in, and comes to the main application. */
export async function arrive(page: Page, phone: DrivenPhone, password: string): Promise<void> {
  const tap = (id: string) => page.getByTestId(id).first().click()
  await page.goto(await phone.start())
  await tap('onboarding_terms_accept')
  await tap('onboarding_login')
  // The form is in a frame, which locators of the page itself don't look into.
  const form = page.frameLocator('iframe')
  await form.getByLabel('E-mail address').fill('ada@tarn.test')
  await form.getByLabel('Password').fill(password)
  await form.getByRole('button', { name: 'Sign in' }).click()
  await tap('onboarding_core_connect')
  await tap('profile_tile')
  await page.getByRole('tablist').last().waitFor()
}

/** Gives its tracks. */
export async function playAlbum(phone: DrivenPhone, server: DevServer): Promise<Track[]> {
  const { albums, tracks } = server.musicServer.library
  const [album] = [...albums.values()].filter(({ service, format }) => !service && !format)
  // Only the source of this function reaches the phone, so the album's id goes along as an
  // argument, and plain ids come back instead of track objects.
  const trackIds = await phone.run(async ({ objects, transport }, albumId) => {
    const found = await objects.readObject('album', albumId, { fetchOnDemand: true })
    const listed = (await found?.getTracks()) ?? []
    const toPlay = listed.map(track => ({ track }))
    transport.playTracks(albumId, 'playNow', 'album', toPlay)
    return listed.map(({ id }) => id)
  }, album!.id)
  return trackIds.map(id => tracks.get(id)!)
}

/**
 * State and track are read in one call, since "playing" alone would also be true of an earlier
 * track.
 */
export const untilPlaying = (phone: DrivenPhone, track: Track): Promise<void> =>
  expect
    .poll(() =>
      phone.run(({ transport: { playQueue } }) => [playQueue.state, playQueue.currentlyPlaying?.trackId]),
    )
    .toEqual(['playing', track.id])
