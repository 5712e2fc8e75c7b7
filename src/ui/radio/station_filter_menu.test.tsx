/*
 * Opens the filter menu on a mounted page under virtual time and taps its switches. The tests
 * compare two things: which switches look selected, and what the callbacks were told. Both have to
 * agree after each change, since the menu keeps its own copy of the selection.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { mountPage } from '#src/ui/toasts/testing/mount_page.tsx'
import type { MountedView } from '#toolkit/testing/mount.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { StationFilterMenu } from './station_filter_menu.tsx'

let time: VirtualClock
let screen: MountedView
let context!: ViewContext

/**
 * Hands its view context out while rendering, so that a test can open the menu from outside the
 * tree.
 */
const Page = () => {
  context = useViewContext()
  return <View ref={context.ref} />
}
beforeEach(() => {
  // The clock goes in before the page is mounted, so that timers started by mounting run on
  // virtual time as well.
  time = new VirtualClock().install()
  screen = mountPage(<Page />)
})
afterEach(() => {
  time.restore()
  screen.unmount()
})

const tap = async (where: string) => {
  await time.advance(400)
  await screen.tap(where)
  await time.advance(400)
}

test("stations are filtered by one radius at most; a reset of their languages doesn't change it", async () => {
  const told: unknown[] = []
  StationFilterMenu.show(context, {
    radius: 100,
    onRadiusChanged: radius => told.push(radius),
    languages: ['Deutsch', 'Español'],
    selectedLanguages: new Set(['Deutsch']),
    onLanguagesChanged: languages => told.push([...languages]),
  })
  const radii = () =>
    screen
      .allById(/_km_radius_filter$/)
      .filter(({ props }) => (props.accessibilityState as { selected: boolean }).selected)
      .map(({ props }) => props.testID)
  await tap('50_km_radius_filter')
  await tap('Español_language_filter')
  await tap('reset')
  expect(radii()).toEqual(['50_km_radius_filter'])
  await tap('50_km_radius_filter')
  // In turn: 50 replaces 100, Español joins Deutsch, the reset empties the languages but leaves 50
  // on, and a second tap on 50 switches it off, which is told as `undefined`.
  expect([radii(), told]).toEqual([[], [50, ['Deutsch', 'Español'], [], undefined]])
})

test('a tap on what a menu of switches is called leaves it open', async () => {
  StationFilterMenu.show(context, {
    radius: undefined,
    onRadiusChanged: () => {},
    languages: [],
    selectedLanguages: new Set(),
    onLanguagesChanged: () => {},
  })
  await tap('Local stations radius')
  await time.advance(400)
  expect(screen.has('50_km_radius_filter')).toBe(true)
})
