/*
 * Drives the whole page of a live show with a sample core and page fragments sent by hand, and
 * checks what is seen and what is played. Before each test an album and four tracks are stored and
 * the page is mounted; no set is listed until a test sends one. Steps are followed by a pass of
 * virtual time, so that the page has taken them in before anything is expected.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { albumMetadata, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import type { MountedView } from '#toolkit/testing/mount.tsx'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import { LiveShowPage } from './show_page.tsx'

const app = givenTestApp()
let server: TestPageCore
let page: TestPage
let screen: MountedView
let played: string[][]
let core: SampleCore

beforeEach(async () => {
  core = new SampleCore()
  server = new TestPageCore()
  page = new TestPage()
  played = []
  // Records playback instead of starting it, one list of ids for each call, so that both the calls
  // and the order of tracks can be checked.
  core.player.playTracks = (_source, _action, _type, tracks) =>
    void played.push(tracks.map(({ track }) => track.id))
  await core.objects.storeObject('album', albumMetadata('show', { title: 'Red Barn', showData: {} }))
  for (const id of ['a', 'b', 'c', 'd'])
    await core.objects.storeObject('track', trackMetadata(id, { title: id }))
  // This and the replaced getShowPage must be in place before mounting, because the page state
  // begins to load in its constructor.
  Object.assign(core.connectivity, server.connectivity)
  Object.assign(core.api, { getShowPage: page.open })
  screen = mountControl(
    <MainThemeProvider data={new LightThemeData()}>
      <SampleCoreScope core={core}>
        <NavigatorView home={<LiveShowPage albumId="show" />} />
      </SampleCoreScope>
    </MainThemeProvider>,
  ).screen
  await settle()
})
afterEach(() => screen.unmount())

/**
 * Moves the virtual clock first and then lets what that set off settle.
 */
const pass = async (milliseconds = 100) => {
  await app.time.advance(milliseconds)
  await settle()
}
const info = (options?: { isFromCache: boolean }) => partOf('page.show.info', { albumId: 'show' }, options)
/**
 * Sets arrive in the order in which a test writes them, since Object.entries keeps the insertion
 * order of such names. Each set lasts 239 seconds whatever its tracks.
 */
const sendSets = async (sets: Record<string, string[]>) => {
  const listed = Object.entries(sets).map(([setName, ids]) => ({
    setName,
    trackCount: ids.length,
    lengthSeconds: 239,
    tracks: ids.map(trackId => ({ trackId })),
  }))
  page.send(info(), partOf('page.show.tracks', { sets: listed }))
  await pass()
}
const titles = () => screen.allById('live_show_track_row_title').map(({ text }) => text)

test('a chosen set is what is seen and played; from a track the show goes on to its end', async () => {
  await sendSets({ 'Set One': ['a', 'away', 'b'], Encore: ['c'], 'After Hours': ['d'] })
  // The track 'away' is listed but not stored, so it has no row yet. Encore has one track and 239
  // seconds, which is 3 full minutes and 59 seconds and reads as 3 min.
  expect([titles(), screen.has('1 song, 3 min')]).toEqual([['a', 'b', 'c', 'd'], true])
  // One that the phone gets only now.
  await core.objects.storeObject('track', trackMetadata('away', { title: 'away' }))
  await pass()
  expect(titles()).toEqual(['a', 'away', 'b', 'c', 'd'])
  await screen.tap('live_show_set_filter')
  await pass()
  await screen.tap('live_show_set_filter_encore')
  await pass()
  expect(titles()).toEqual(['c'])
  await screen.tap('live_show_play_now_button')
  await screen.tap('live_show_track_row')
  await pass()
  // The button plays just the chosen Encore. A tap on its row goes on past the set into After
  // Hours, hence c and then d.
  expect(played).toEqual([['c'], ['c', 'd']])

  // It stays chosen when it is gone after the page has loaded anew, unless there is nothing left to choose.
  await sendSets({ 'Set One': ['a', 'b'], 'After Hours': ['d'] })
  // Encore is still the chosen name but matches neither set, so no title is left, while the filter
  // remains as the way back. With a single set, as sent next, the choice is dropped and the filter
  // goes.
  expect([titles(), screen.has('live_show_set_filter')]).toEqual([[], true])
  await sendSets({ 'Set One': ['a', 'b'] })
  expect([titles(), screen.has('live_show_set_filter')]).toEqual([['a', 'b'], false])
})

test('what was stored once says nothing against what the server says of a show', async () => {
  // Takes the absence of the tab's title as the sign that the page treats the show as missing.
  const isMissing = async () => {
    await pass()
    return !screen.has('TRACKS')
  }
  // A cached answer that nothing was found counts only as long as the show's info has not come.
  // After that the same cached answer changes nothing, and only a fresh one takes the show away.
  page.send(partOf('page.not_found', undefined, { isFromCache: true }))
  expect(await isMissing()).toBe(true)
  page.send(info())
  expect(await isMissing()).toBe(false)
  page.send(partOf('page.not_found', undefined, { isFromCache: true }))
  expect(await isMissing()).toBe(false)
  page.send(partOf('page.not_found'))
  page.end()
  expect(await isMissing()).toBe(true)
  expect(screen.has("Couldn't find this show")).toBe(true)
})
