/*
 * Walks through the phone's main pages in one long visit and runs the axe accessibility checks on
 * each. Every step opens the next page from the one before, so the order of the clicks matters,
 * and so does each step back. The findings are gathered by page name and judged only at the end,
 * so that one run reports all pages.
 */
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { axeFindings } from './axe_findings.ts'
import { PhoneVisit } from './phone_visit.ts'

// What a screen reader is told of the main pages.
const visit = new PhoneVisit()
/**
 * Pages that are covered stay in the document but are inert; what lies inside them is passed over,
 * so that a click goes to the page on top.
 */
const id = (name: string) => visit.page.locator(`[data-testid=${name}]:not([inert] *)`).first()
const row = (name: string, text: string) =>
  visit.page.locator(`[data-testid=${name}]:not([inert] *)`).filter({ hasText: text }).first()

test('the main pages, a menu, a drawer and a dialog have nothing that keeps a screen reader out', async () => {
  await visit.arrive()
  const found: Record<string, string[]> = {}
  const look = async (page: string, onIt: Locator) => {
    await onIt.waitFor()
    // Until it has come to rest, and no initials stand for a picture any more.
    await visit.page.waitForTimeout(500)
    // An image without a source doesn't count as ready, even if the browser calls it complete.
    // Without any images this passes at once.
    await visit.page.waitForFunction(() => [...document.images].every(({ complete, src }) => complete && src))
    found[page] = await axeFindings(visit.page)
  }
  // One Escape closes just the uppermost thing, be it a menu, a dialog or a page.
  const back = () => visit.page.keyboard.press('Escape')

  await look('home', id('album_tile'))
  await id('home_settings').click()
  await look('settings', id('settings_row_app_theme'))
  await id('settings_row_value').click()
  await look('a choice', visit.page.getByRole('menuitem').first())
  await back()

  await id('search').click()
  await id('search_field').fill('fjord')
  await look('search', id('search_instant_row'))
  await id('my_music').click()
  await id('library_tile_albums').click()
  await look('albums', id('album_row'))
  await id('albumbrowser_focus').click()
  await look('focus', id('focus_done'))
  await back()
  await row('album_row', 'Far Side of the Fjord').click()
  await look('album', id('track_row'))
  await id('album_play').click()
  await id('track_row_more').click()
  await look('menu of a track', id('menu_item_add_to_playlist'))
  await id('menu_item_add_to_playlist').click()
  await id('drawer_action').click()
  await look('dialog', id('string_input'))
  await back()

  await id('nowplaying_bar').click()
  await look('player', id('nowplaying_title'))
  await id('nowplaying_lyrics').click()
  await look('lyrics', id('lyrics_line'))
  await id('nowplaying_queue').click()
  await look('queue', id('queue_row'))
  await back()
  await id('nowplaying_title').waitFor()
  await back()
  await id('dsp_dashboard').click()
  await id('dsp_function_row_equalizer').click()
  await look('equaliser', id('dsp_eq_band'))

  // Keeps only pages with findings, so that a failure prints their names together with what was
  // found.
  expect(Object.entries(found).filter(([, findings]) => findings.length > 0)).toEqual([])
}, 240_000)
