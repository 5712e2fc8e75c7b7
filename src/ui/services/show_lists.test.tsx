/*
 * Tests the page of live shows on a sample core, from the loaded ids to the rows, the count and
 * the messages. open stores two shows, makes one id fail and mounts the page with a loader that
 * gives the ids a test asks for.
 */
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { albumMetadata } from '#src/library/objects/testing/test_core.ts'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import { ViewAllShowsPage } from './show_lists.tsx'

givenTestApp()

async function open(showIds: readonly string[]) {
  const core = new SampleCore()
  // Both shows are at a venue of the same name, so only the city can tell them apart in a search.
  // Their titles are their ids.
  for (const [id, city] of [
    ['one', 'Missoula'],
    ['two', 'Seattle'],
  ]) {
    const venue = { name: 'Red Barn', city, country: 'United States' }
    await core.objects.storeObject('album', albumMetadata(id!, { title: id, showData: { venue } }))
  }
  // Kept so that the replacement can pass on all other ids; it is called with core.objects as
  // this, having been taken off its object.
  const { readObject } = core.objects
  core.objects.readObject = (type, id, options) => {
    if (id === 'broken') throw new Error('No such show')
    return readObject.call(core.objects, type, id, options) as never
  }
  // Gives ids only, as the page reads the shows themselves.
  const loader = async () => showIds.map(albumId => ({ albumId }))
  const data = { type: 'venueShows', venue: { id: 7, name: 'Red Barn' }, loader } as const
  const { screen } = mountControl(
    <MainThemeProvider data={new LightThemeData()}>
      <SampleCoreScope core={core}>
        <NavigatorView home={<ViewAllShowsPage data={data} />} />
      </SampleCoreScope>
    </MainThemeProvider>,
  )
  // Loading takes several asynchronous steps, and the rows are there only after them.
  await settle()
  // titles is a function, so that it reads the screen anew after a search.
  return { screen, titles: () => screen.allById('live_show_row_title').map(({ text }) => text) }
}

test('the shows at a place are counted, and found by the city too', async () => {
  const { screen, titles } = await open(['two', 'one'])
  expect([titles(), screen.has('2 SHOWS')]).toEqual([['two', 'one'], true])
  await screen.tap('view_all_button')
  await screen.type('view_all_field', 'missoula')
  // The search leaves one row, but the count above still speaks of both shows.
  expect([titles(), screen.has('2 SHOWS')]).toEqual([['one'], true])
})

test.each([
  { showIds: [], message: 'No releases found for this location' },
  { showIds: ['one', 'broken'], message: 'search_error_message' },
])('without shows there is the place, and "$message"', async ({ showIds, message }) => {
  const { screen } = await open(showIds)
  // One unreadable show fails the whole list, although "one" could be read. The place stays above
  // the message in both cases.
  expect([screen.has('Red Barn'), screen.has('NO SHOWS'), screen.has(message)]).toEqual([true, true, true])
})

test('the shows of an artist in one year are headed by both', () => {
  const data = {
    type: 'artistShowsByYear',
    artistName: 'Tilda Marrow',
    year: 1995,
    loader: async () => [],
  } as const
  // Nothing is awaited: the title comes from the data and not from the loader.
  const { screen } = mountControl(
    <MainThemeProvider data={new LightThemeData()}>
      <SampleCoreScope core={new SampleCore()}>
        <NavigatorView home={<ViewAllShowsPage data={data} />} />
      </SampleCoreScope>
    </MainThemeProvider>,
  )
  expect(screen.has('Tilda Marrow (1995)')).toBe(true)
})
