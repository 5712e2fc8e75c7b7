/*
 * Checks the page that lists all tracks of a streaming section, mounted on a sample core with a
 * loader that each test supplies. The first test follows one list from loading through search to
 * playback, the second covers an empty answer and a failed one. Both go through `open`, which lets
 * waiting work finish before it hands back the screen.
 */
import { expect, test, vi } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { Locale } from '#src/l10n/locale.ts'
import { Localizations } from '#src/l10n/localizations.tsx'
import { trackMetadata } from '#src/library/objects/testing/test_core.ts'
import type { TrackId } from '#src/records/object_id.ts'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { mountOnNavigator } from '#toolkit/testing/mount.tsx'
import { ViewAllStreamingTracksPage } from './view_all_streaming_pages.tsx'

const app = givenTestApp()

async function open(core: SampleCore, loader: () => Promise<TrackId[]>) {
  const data = { title: 'Top tracks', serviceName: 'Tidal', loader }
  const { screen } = mountOnNavigator(
    <MainThemeProvider data={new LightThemeData()}>
      <Localizations locale={new Locale('en')}>
        <SampleCoreScope core={core}>
          <ViewAllStreamingTracksPage data={data} />
        </SampleCoreScope>
      </Localizations>
    </MainThemeProvider>,
  )
  await settle()
  // Reads the screen anew at each call, so it serves after the load and again after a search.
  const rows = () => screen.allById('track_row_title').map(({ text }) => text)
  return { screen, rows }
}

test('a list shows what can be read of it, in its order, and plays on through what a search has left', async () => {
  const core = new SampleCore()
  const played: string[][] = []
  // Notes the ids of what would be played.
  core.player.playTracks = (_source, _action, _type, tracks) =>
    void played.push(tracks.map(({ track }) => track.id))
  for (const title of ['Red River', 'Blue Hill', 'Green River'])
    await core.objects.storeObject('track', trackMetadata(title, { title }))
  const { readObject } = core.objects
  // Makes one id unreadable. The kept method is called with `core.objects` as its `this`, which it
  // lost when taken off the object.
  core.objects.readObject = (type, id, options) => {
    if (id === 'broken') throw new Error('No such track')
    return readObject.call(core.objects, type, id, options) as never
  }
  // Stays open at first, so the test can see that a page still loading doesn't claim to be empty.
  const answer = Promise.withResolvers<TrackId[]>()
  const { screen, rows } = await open(core, () => answer.promise)
  expect(screen.has('No items to display')).toBe(false)
  answer.resolve(['Green River', 'broken', 'Blue Hill', 'Red River'].map(trackId => ({ trackId })))
  await settle()
  // `broken` has dropped out without disturbing the order of the rest, and the service's name
  // appears in capitals.
  expect([rows(), screen.has('TIDAL')]).toEqual([['Green River', 'Blue Hill', 'Red River'], true])
  await screen.tap('view_all_button')
  await screen.type('view_all_field', 'river')
  await screen.tap(screen.allById('track_row')[0]!)
  // The search leaves two of the three tracks. A tap on the first plays both, without Blue Hill,
  // which stood between them.
  expect(played).toEqual([['Green River', 'Red River']])
  await screen.type('view_all_field', 'nothing like it')
  // A search without a match is no empty list, so the message stays away.
  expect([rows(), screen.has('No items to display')]).toEqual([[], false])
})

test('an empty list says so; one that could not be loaded says why, and is asked for once', async () => {
  const core = new SampleCore()
  const empty = await open(core, async () => [])
  expect(empty.screen.has('No items to display')).toBe(true)
  const load = vi.fn(async () => Promise.reject(new Error('The server is busy')))
  const { screen } = await open(core, load)
  // A minute later there is still one call: a failed load isn't tried again by itself.
  await app.time.advance(60_000)
  expect([screen.has('No items to display'), screen.has('search_error_message')]).toEqual([false, true])
  expect(load).toHaveBeenCalledOnce()
})
