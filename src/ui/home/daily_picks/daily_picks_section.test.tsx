/*
 * Guards the carousel's front index: when the boxes become fewer while the last card is at the
 * front, the header of the new last box must take the taps.
 */
import { expect, test } from 'vitest'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { albumMetadata } from '#src/library/objects/testing/test_core.ts'
import { DailyPicksData } from '#src/server_answers/sections/home_sections.ts'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import type { TreeElement } from '#toolkit/tree/tree_element.ts'
import { DailyPicksSection } from './daily_picks_section.tsx'

test('with fewer picks on another day, the heading of the last one can be tapped where the pager comes to stand', async () => {
  const core = new SampleCore()
  const albums = ['Ash', 'Birch', 'Cedar'].map(albumId => ({ albumId }))
  for (const { albumId } of albums)
    await core.objects.storeObject('album', albumMetadata(albumId, { title: albumId }))
  const picks = (count: number) => {
    // The boxes share the same three albums, enough for a collage, and differ only in the seed
    // that their header names.
    const boxes = albums.slice(0, count).map(seedAlbum => ({ reason: 'added', albums, seedAlbum }))
    return (
      <SampleCoreScope core={core}>
        <DailyPicksSection data={DailyPicksData.parse({ boxes })} onNewDay={() => {}} />
      </SampleCoreScope>
    )
  }
  const { screen, show } = mountControl(picks(3))
  // A pointerEvents of 'none' on an ancestor also shuts out what is inside it, so the whole chain
  // of parents is searched.
  const isOutOfReach = (element: TreeElement | undefined): boolean =>
    element !== undefined && (element.props.pointerEvents === 'none' || isOutOfReach(element.parent))
  const withinReach = () =>
    screen
      .allById('dailypicks_header_subtitle')
      .filter(text => !isOutOfReach(text))
      .map(({ text }) => /\w+/.exec(text)?.[0])
  await screen.scroll('dailypicks_card_pager', { page: 2 })
  expect(withinReach()).toEqual(['Cedar'])
  // Page 2 no longer exists now, so the front has to move to index 1, Birch.
  show(picks(2))
  expect(withinReach()).toEqual(['Birch'])
})
