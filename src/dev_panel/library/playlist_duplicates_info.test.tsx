/*
 * Mounts the panel over a test library and drives it with taps and long presses, then reads the
 * outcome from the playlist manager. The steps build on one another, so their order matters: each
 * expected text is the track ids of a playlist joined together.
 */
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { Core } from '#src/core/core.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { LibraryTestCore } from '#src/library/testing/library_test_core.ts'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import { PlaylistDuplicatesInfo } from './playlist_duplicates_info.tsx'

givenTestApp()

test('tracks are put into the test playlists and taken out one by one, and copied as the user chooses', async () => {
  await using core = new LibraryTestCore()
  const { playlistManager } = core
  // The second `a` must not use up a place. With `f` from DevPlaylist2 in front, the tracks
  // offered are f, a, b, c, d, so Track 2 is `a`, Track 5 is `d`, and `e` is left out.
  const items = ['a', 'b', 'a', 'c', 'd', 'e', 'f'].map(trackId => ({ trackId, playlistItemId: undefined }))
  playlistManager.createPlaylist('A first one', { items })
  playlistManager.createPlaylist('DevPlaylist2', { items: [{ trackId: 'f', playlistItemId: undefined }] })
  const { screen } = mountControl(
    <MainThemeProvider data={new LightThemeData()}>
      <NavigatorView home={<PlaylistDuplicatesInfo core={core as unknown as Core} />} />
    </MainThemeProvider>,
  )
  /** The first playlist stands first. */
  const first = (text: string) => screen.all(element => element.type === 'text' && element.text === text)[0]!
  await screen.tap('DevPlaylist1  (tap to create)')
  expect(screen.has('Track 1 · ×1')).toBe(true)
  // Leaves out "A first one", which comes first.
  const contents = () =>
    playlistManager
      .browsePlaylists()
      .slice(1)
      .map(({ items }) => items.map(({ trackId }) => trackId).join(''))
  // Those of the test playlists come first, and no more than five.
  for (const track of ['Track 1', 'Track 2', 'Track 5']) await screen.tap(first(track))
  await screen.tap(first('Track 2 · ×1'))
  expect(contents()).toEqual(['fada', 'f'])
  // Takes out the earlier `a` of f, a, d, a and leaves the other.
  await screen.longPress(first('Track 2 · ×2'))
  expect(contents()).toEqual(['fda', 'f'])

  await screen.tap(first('CopyTo →'))
  await screen.tap('duplicates_new')
  // The tap doesn't wait for the copying, which goes on after the choice.
  await settle()
  // `f` was there already, so only `d` and `a` are added.
  expect(contents()).toEqual(['fda', 'fda'])
  await screen.tap('DevPlaylist1  ✓ (tap to delete)')
  expect(contents()).toEqual(['fda'])
  expect(screen.has('CopyTo (create other first)')).toBe(true)
})
