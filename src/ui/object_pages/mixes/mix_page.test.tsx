/*
 * Mounts whole pages over a sample core and checks what a listener sees when tracks or pages are
 * missing, and that a long mix builds few rows. open() stores tracks 'a' and 'b' and makes a
 * single TestPage the answer to the calls for mix, playlist and station. A test then sends parts,
 * lets things settle and looks at the screen.
 */
import type { ReactNode } from 'react'
import { expect, test, vi } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { Station } from '#src/records/live_radio.ts'
import { EditorialPlaylistPage } from '#src/ui/object_pages/playlists/playlist_page.tsx'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { StationPage } from '#src/ui/radio/station_page.tsx'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import { MixDetailPage } from './mix_page.tsx'

givenTestApp()

/**
 * When it returns, the view is mounted and has asked for its page, but no part has been sent yet.
 */
async function open(view: ReactNode) {
  const core = new SampleCore()
  const page = new TestPage()
  Object.assign(core.connectivity, new TestPageCore().connectivity)
  Object.assign(core.api, {
    getMixPage: page.open,
    getTarnEditorialPlaylistPage: page.open,
    getStationPage: page.open,
    // A track that isn't stored answers with an error in the result, not with a rejected promise.
    // This is how 'gone' comes to be missing.
    getMetadataObject: async () => ({ error: new Error('No such track') }),
  })
  Object.assign(core, { preventSync: () => {}, sync: async () => {} })
  // Stored before the view is mounted, so these two are known without the call above.
  for (const id of ['a', 'b'])
    await core.objects.storeObject('track', trackMetadata(id, { title: id, lengthSeconds: 240 }))
  const { screen } = mountControl(
    <MainThemeProvider data={new LightThemeData()}>
      <SampleCoreScope core={core}>
        <NavigatorView home={view} />
      </SampleCoreScope>
    </MainThemeProvider>,
  )
  await settle()
  return { core, page, screen }
}

const mixPage = <MixDetailPage mixId="m" info={{ title: 'Jazz' }} />

test('a track that the server no longer has is missing from its mix, and the others are there', async () => {
  const { core, page, screen } = await open(mixPage)
  const tracks = ['a', 'gone', 'b'].map(trackId => ({ trackId }))
  page.send(partOf('page.mix.info', { mix: { mixId: 'm', descriptionType: 'GenreMix' } }))
  page.send(partOf('page.mix.items', { items: [{ tracks }] }))
  await settle()
  expect(screen.allById('track_row_title').map(({ text }) => text)).toEqual(['a', 'b'])
  // The count takes in the missing track, the length doesn't: three ids, but 2 × 240 = 480
  // seconds, which is 8 minutes.
  expect(screen.has('3 tracks | 8 min')).toBe(true)
  // Replaces the earlier items. One id is left and its track is not to be had, so the length line
  // goes away.
  page.send(partOf('page.mix.items', { items: [{ tracks: [{ trackId: 'gone' }] }] }))
  await settle()
  expect(screen.allById('mix_length')).toEqual([])
  // The player is told of a mix without tracks, too.
  const played = vi.fn()
  // Put in place after the page is drawn and before the tap; it is looked up on the player when
  // playing starts.
  core.player.playTracks = played
  await screen.tap('mix_play')
  // The fourth argument holds the tracks. The result means one call with an empty list, not no
  // call: the button is enabled by the one id.
  expect(played.mock.calls.map(([, , , tracks]) => tracks)).toEqual([[]])
})

test('of a long mix only the tracks that can be seen are built', async () => {
  const { page, screen } = await open(mixPage)
  // Two stored tracks take turns, so 500 rows need no more than two records.
  const tracks = Array.from({ length: 500 }, (_, index) => ({ trackId: index % 2 === 0 ? 'a' : 'b' }))
  page.send(partOf('page.mix.info', { mix: { mixId: 'm', descriptionType: 'GenreMix' } }))
  page.send(partOf('page.mix.items', { items: [{ tracks }] }))
  await settle()
  // The limit leaves room for rows built beyond the edge of the screen. The length line still
  // counts all 500 ids.
  expect(screen.allById('track_row_title').length).toBeLessThan(50)
  expect(screen.byId('mix_length').text).toContain('500 tracks')
})

// The three pages have their states made in different places but must treat a missing object
// alike.
test.each<[string, ReactNode]>([
  ['mix', mixPage],
  ['playlist', <EditorialPlaylistPage key="p" data={new PlaylistData({ playlistId: 'p', name: 'Gone' })} />],
  ['station', <StationPage key="s" station={Station.parse({ stationId: 's', name: 'Gone' })} />],
])('the page of a %s that the server does not know says so', async (_, view) => {
  const { page, screen } = await open(view)
  const hasMessage = () => screen.has('Could not load this page.')
  page.send(partOf('page.not_found', {}))
  // The message waits for the end of the answer; the part alone doesn't bring it up.
  expect(hasMessage()).toBe(false)
  page.end()
  await settle()
  expect(hasMessage()).toBe(true)
})
