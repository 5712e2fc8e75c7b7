/*
 * Checks the track row from the outside, by mounting it over a sample core and looking at the
 * screen and the play queue. A shared helper stores one track that can be played and one that
 * can't, mounts the rows asked for and waits until they have settled. The tests then tap, store or
 * change tracks through that same core and see whether the rows follow.
 */
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { flattenStyle } from '#toolkit/tree/tree_element.ts'
import type { Style } from '#toolkit/views/style.ts'
import { SampleCore, SampleCoreScope } from '../testing/sample_core.tsx'
import { TrackRow, type TrackRowProps } from './track_row.tsx'

const app = givenTestApp()

/**
 * Each entry is laid over the defaults, so an empty one is a row of the playable track, found by
 * its index as row0, row1 and so on.
 */
async function givenRows(rows: Partial<TrackRowProps>[], core = new SampleCore()) {
  await core.objects.storeObject('track', trackMetadata('river', { title: 'River' }))
  const gone = trackMetadata('gone', { title: 'Gone', isAvailableForPlayback: false })
  await core.objects.storeObject('track', gone)
  const { screen } = mountControl(
    <MainThemeProvider data={new LightThemeData()}>
      <SampleCoreScope core={core}>
        {rows.map((row, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: they stay
          <TrackRow key={index} trackId="river" automationId={`row${index}`} {...row} />
        ))}
      </SampleCoreScope>
    </MainThemeProvider>,
  )
  await settle()
  // A function, so that each call reads the queue as it is then and not as it was after mounting.
  const playing = () => core.player.playQueue.currentlyPlaying?.track.id
  return { core, screen, playing }
}

test('a tap plays what can be played, or all from there', async () => {
  const taps: string[] = []
  const onTap = () => taps.push('tapped')
  const { core, screen, playing } = await givenRows([{}, { trackId: 'gone', onTap }])
  expect(screen.has('Unavailable')).toBe(true)
  await screen.tap('row1')
  // The callback of the row has run although its track can't be played, and the queue has stayed
  // empty.
  expect([taps, playing()]).toEqual([['tapped'], undefined])
  await screen.tap('row0')
  expect(playing()).toBe('river')

  // Emptied again, since the track expected next is the one that already plays. Otherwise the last
  // check would pass without the second list doing anything.
  core.player.playQueue.currentlyPlaying = undefined
  const river = (await core.objects.readObject('track', 'river'))!
  const list = await givenRows(
    [{ trackId: 'gone', playAction: 'playFromHere', tracksFromHere: [river] }],
    core,
  )
  await list.screen.tap('row0')
  expect(list.playing()).toBe('river')
})

test('a row keeps its place until its track has been read', async () => {
  const { core, screen } = await givenRows([{ trackId: 'later' }])
  // The placeholder has no automation id, so the row can't be found by it yet. Its place is known
  // by its height of 64 instead.
  expect(screen.allById('row0')).toEqual([])
  const places = screen.all(({ props }) => (flattenStyle(props.style) as Style | undefined)?.height === 64)
  expect(places.map(({ text }) => text)).toEqual([''])
  await core.objects.storeObject('track', trackMetadata('later', { title: 'Later' }))
  // Nothing is mounted again here: the waiting row has to notice by itself that its track has been
  // stored.
  await app.time.advance(100)
  expect(screen.has('Later')).toBe(true)
})

test('a track that becomes a favourite is marked in its rows', async () => {
  const { core, screen } = await givenRows([{}, { trackId: 'gone' }, {}])
  const hearts = () => screen.all(({ type, text }) => type === 'text' && text === '\uf132').length
  const river = (await core.objects.readObject('track', 'river'))!
  river.markAsFavorite()
  await settle()
  // Two of the three rows show the same track, and both are marked. The row of the other track
  // stays as it was.
  expect(hearts()).toBe(2)
  river.unMarkAsFavorite()
  await settle()
  expect(hearts()).toBe(0)
})
