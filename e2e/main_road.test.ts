/*
 * Goes through one long session in which each step needs the one before: a searched album is
 * played, its second track goes into a new playlist, and that is downloaded and played offline.
 * Back online, the same track starts a radio. What is heard is compared with the server's own
 * library along the way.
 */
import { expect, test } from 'vitest'
import type { Track } from '#dev_server/library/library.ts'
import { PhoneVisit } from './phone_visit.ts'

// An evening of somebody who has just got the application, and what he hears on the way.
const visit = new PhoneVisit()
const { tap } = visit
/**
 * Several elements can have the same test ID at once; this takes the one that comes last in the
 * document.
 */
const last = (id: string) => visit.page.getByTestId(id).last()
const tab = (name: string) => visit.page.getByRole('tab', { name }).last().click()

/**
 * It flips the switch rather than setting it, so the first call goes offline and the second one
 * comes back.
 */
const switchOffline = async () => {
  await tab('Home')
  await last('home_settings').click()
  await last('settings_switch_is_force_offline').click()
  await last('settings_back').click()
}

const openPlaylist = async () => {
  await tab('My library')
  await last('library_tile_playlists').click()
  await visit.page.getByTestId('playlist_row').filter({ hasText: 'Along the fjord' }).last().click()
}

test('music is found, played, collected, taken along, and followed by a radio', async () => {
  await visit.arrive()
  await tab('Search')
  await last('search_field').fill('fjord')
  await tap('search_instant_row')
  await last('album_play').click()
  const { albums, tracks } = visit.server.musicServer.library
  const album = [...albums.values()].find(({ title }) => title === 'Far Side of the Fjord')!
  // Two tracks, so that they can be told apart: the first is heard from the album, the second only
  // from the playlist.
  const [first, second] = album.discs[0]!.trackIds.map(id => tracks.get(id)!) as [Track, Track]
  await visit.untilHeard(first)

  await visit.page.getByTestId('nowplaying_bar_title').getByText(first.title).click()
  await last('nowplaying_lyrics').click()
  await last('lyrics_line').waitFor()
  await tap('nowplaying_queue')
  await visit.page
    .getByTestId('queue_row')
    .filter({ hasText: second.title })
    .getByTestId('queue_row_more')
    .click()
  await tap('menu_item_add_to_playlist')
  await tap('drawer_action')
  await tap('string_input')
  await visit.page.keyboard.type('Along the fjord')
  await tap('string_input_confirm')
  await visit.page.getByText('Added to').waitFor()
  // By a key: a tap on the spot where the player closes, too, would be the first half of a double tap.
  await visit.page.keyboard.press('Escape')
  await tap('nowplaying_close')

  await openPlaylist()
  // Without `exact`, the name would also match "Downloaded to this device", which the next line
  // waits for. Going offline before that could cut the download short.
  await visit.page.getByRole('button', { name: 'Download', exact: true }).last().click()
  await visit.page.getByRole('button', { name: 'Downloaded to this device' }).last().waitFor()
  await switchOffline()
  await openPlaylist()
  await last('playlist_play').click()
  await visit.untilHeard(second)

  await switchOffline()
  await visit.page.getByTestId('nowplaying_bar_title').getByText(second.title).click()
  await last('nowplaying_more').click()
  await tap('menu_item_start_radio')
  const radio = () => visit.phone.run(({ transport }) => transport.tarnRadio.sessionId)
  // The session has to exist before the skip. Only one track was added to the playlist, so what
  // follows has to come from the radio.
  await expect.poll(radio).toBeDefined()
  await last('nowplaying_next').click()
  const playing = () => visit.phone.run(({ transport: { playQueue } }) => playQueue.currentlyPlaying?.trackId)
  await expect.poll(playing).not.toBe(second.id)
  await visit.untilHeard(tracks.get((await playing())!)!)
})
