/*
 * Checks that two artist sections draw no text when they have nothing to list. Each case feeds one
 * part to the builders of homeSections, picks the fragment with the section's key and mounts its
 * view alone.
 */
import { expect, test } from 'vitest'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { ArtistMetadata } from '#src/records/metadata.ts'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import type { PageFragment } from '#src/ui/page_states/page_fragments.ts'
import { partOf } from '#src/ui/pages/testing/test_page.ts'
import { homeSections } from './home_sections.tsx'

const app = givenTestApp()

// The second case has an artist but no tracks, so the missing tracks alone must keep the heading
// away.
test.each([
  ['your_recent_artists', { artists: [] }],
  ['performing_the_music_of', { artist: { artistId: 'x' }, tracks: [] }],
])('without anything in it, the section "%s" has no heading', async (name, json) => {
  const core = new SampleCore()
  // Stores the artist's name, so that a missing heading cannot be put down to an unknown artist.
  await core.objects.storeObject('artist', ArtistMetadata.parse({ artistId: 'x', name: 'Tilda Marrow' }))
  const part = partOf(`page.home.${name}`, json)
  // A logger is enough, because the views that need the cubits are not drawn.
  const sections = homeSections({ logger: { info: () => {} } } as never)
  // The filter also delivers the part. Listen later answers to it too, hence the search by key
  // afterwards.
  const made = sections.filter(section => section.onFragments(new Map([[part.type!, part]])))
  const [section] = made
    .flatMap(each => each.getFragments())
    .filter(({ key }) => key === name) as PageFragment[]
  const { screen } = mountControl(
    <MainThemeProvider data={new LightThemeData()}>
      <SampleCoreScope core={core}>{section!.view!(undefined)}</SampleCoreScope>
    </MainThemeProvider>,
  )
  // Gives a text that is drawn late the time to appear.
  await app.time.advance(1000)
  expect(screen.all(({ type }) => type === 'text')).toEqual([])
  screen.unmount()
})
