/*
 * Checks in what order and at what moment HomePageState shows its sections. A TestPage plays the
 * server: send delivers one named part, end closes the answer, and the fragment keys are compared
 * in between. Both tests share the server, the core and the list of events. The first also
 * registers the preferences and sets the bits, and the second builds on that without a setup of
 * its own.
 */
import { EMPTY, of } from 'rxjs'
import { expect, test } from 'vitest'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { di } from '#common/service_locator.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { Bits } from '#src/bits/bits.ts'
import { bus } from '#src/events/event_bus.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { type HomePageCore, HomePageState } from './home_page_state.ts'

const server = new TestPage()
/**
 * Two kinds of nothing: of([]) emits one empty list, while EMPTY completes without a value.
 */
const recentManager = Object.assign(new ChangeNotifier(), {
  getRecentlyPlayed: () => of([]),
  getRecentlyAdded: () => EMPTY,
})
/**
 * The ChangeNotifier has to be the target, because Object.assign copies own properties and not
 * what a prototype holds.
 */
const core: HomePageCore = Object.assign(new ChangeNotifier(), new TestPageCore(), {
  sync: async () => {},
  profile: undefined,
  recentManager,
  listenLaterManager: Object.assign(new ChangeNotifier(), { listenLaterObjects: async () => [] }),
  api: { getHomePage: server.open as never },
})

const loaded: string[] = []
bus.addEventHandler('pages.home.updated', ({ type }) => void loaded.push(type))

const send = (name: string, json?: unknown) => server.send(partOf(`page.home.${name}`, json))
const artists = { artists: [{ artistId: 'a' }], tracks: [] }

test('sections show from the top down, as far as all above them have come', async () => {
  di.registerSingleton(PreferencesManager, new PreferencesManager(new Preferences()))
  // With tidal off, the part sent for it further down must add no section. Live radio is off by
  // default and has to be switched on.
  Bits.get('tarnmobile.partner_browsers.tidal.enabled.prod').set(false)
  Bits.get('tarnmobile.live_radio.enabled').set(true)
  const page = new HomePageState(core)
  const keys = () => page.fragments.map(({ key }) => key)
  expect(keys()).toEqual(['header', 'recent_activity'])
  send('new_releases_for_you', { albums: [] })
  // The first part brings listen_later along, but the new releases still wait for daily_picks,
  // which stands above them.
  expect(keys()).toEqual(['header', 'recent_activity', 'listen_later'])
  expect(page.receptionSynopsis).toBe('none')
  send('daily_picks', { boxes: [] })
  expect(keys().slice(3)).toEqual(['daily_picks', 'new_releases_for_you'])
  expect(page.receptionSynopsis).toBe('primarySet')

  const hidden = ['your_daily_mixes', 'recent_listening', 'what_youve_been_listening_to']
  for (const name of [...hidden, 'tarn_editorial_playlists', 'recently_played_stations']) send(name)
  send('collaborators', artists)
  expect(keys()).toHaveLength(5)
  for (const name of ['local_stations', 'your_recent_artists', 'genres_for_you', 'performing_the_music_of'])
    send(name)
  // The collaborators came earlier and were held back. The last of the four parts sent above frees
  // them, and live radio appears although both of its station parts are empty.
  expect(keys().slice(5)).toEqual(['live_radio', 'collaborators'])
  send('collaborators', { ...artists, artists: [] })
  // The second collaborators part had no artists, and the payload is still that of the first.
  expect(page.fragments.at(-1)?.payload).toEqual(artists)

  const playlists = { playlists: [] }
  send('tidal_playlists', playlists)
  send('kkbox_playlists', playlists)
  send('qobuz_playlists', playlists)
  // Sorted because the partners come in random order.
  expect(keys().slice(7).sort()).toEqual(['kkbox_playlists', 'qobuz_playlists'])

  expect(loaded).toEqual([])
  server.end()
  await settle()
  expect(loaded).toEqual(['pages.home.updated'])
  page.reload()
  // Seven sections and two partners make nine, and a reload keeps them while new parts are
  // awaited.
  expect(keys()).toHaveLength(9)
  expect(page.receptionSynopsis).toBe('none')
})

test('a section that the server leaves out hides the others only as long as it may still come', async () => {
  const page = new HomePageState(core)
  // Leaves out header, recent_activity and listen_later, which need no part of their own.
  const keys = () => page.fragments.slice(3).map(({ key }) => key)
  send('your_recent_artists', artists)
  expect(keys()).toEqual([])
  server.end()
  expect([keys(), page.receptionSynopsis]).toEqual([['your_recent_artists'], 'none'])
  page.reload()
  send('your_recent_artists', artists)
  // After the reload the section shows before the answer has ended, unlike in the first load.
  expect(keys()).toEqual(['your_recent_artists'])
  page.dispose()
})
