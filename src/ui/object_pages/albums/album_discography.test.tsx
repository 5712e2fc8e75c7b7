/*
 * Checks that the play button of one panel asks for the albums of both. Two sections with one
 * album each are mounted, the first button is tapped, and the album ids requested from the server
 * interface are compared in order.
 */
import { expect, test, vi } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import { AlbumExploreAlbums } from './album_discography.tsx'

givenTestApp()

test('whoever plays from one of the invitations hears the albums of all of them', async () => {
  const core = new SampleCore()
  // Answers with no tracks, as only the ids it is called with matter here.
  const getAlbumTracks = vi.fn(async (_albumId: string) => ({ data: [] }))
  Object.assign(core.api, { getAlbumTracks })
  const sectionOf = (albumId: string, startYear: number) => {
    // Ten years with both ends counted: 1950 gives 1950 to 1959.
    const years = { startYear, endYear: startYear + 9 }
    return { albums: [{ albumId }], type: 'explore_genre_by_period', genre: 'Jazz', ...years }
  }
  const { screen } = mountControl(
    <MainThemeProvider data={new LightThemeData()}>
      <SampleCoreScope core={core}>
        <NavigatorView
          home={<AlbumExploreAlbums sections={[sectionOf('early', 1950), sectionOf('late', 1960)]} />}
        />
      </SampleCoreScope>
    </MainThemeProvider>,
  )
  // The label is in capitals because the panel capitalises its action text. Both panels have such
  // a button, and the first is taken.
  const [play] = screen.all(({ props }) => props['accessibilityLabel'] === 'PLAY TRACKS')
  await screen.tap(play!)
  await settle()
  expect(getAlbumTracks.mock.calls.map(([albumId]) => albumId)).toEqual(['early', 'late'])
})
