/*
 * Tests small pieces that pages are built from: the wide tile grid, the signaled switcher, the
 * hook that follows a promise, and the drawer that makes room for the keyboard. Each test mounts
 * its piece in a fake window, changes one thing from outside and reads back the text or the
 * recorded calls. Changes that take effect asynchronously are followed by settle before anything
 * is expected.
 */
import { expect, test } from 'vitest'
import { ValueNotifier } from '#common/change_notifier.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import {
  InheritedSignaledSwitcherContainer,
  SignalActiveContentSwitchNotification,
  SignaledSwitcher,
} from '#src/ui/controls/signaled_switcher.tsx'
import { appUiConfigurationKey, uiConfigurationFor } from '#src/ui/layout/app_ui_configuration.ts'
import { usePromised } from '#src/ui/layout/following.ts'
import { DrawerItemInsetVisibilityAdjustment } from '#src/ui/pages/headers/small_page_pieces.tsx'
import { SliverTabletTileGrid } from '#src/ui/sections/tablet_tile_grid.tsx'
import { FakePage } from '#toolkit/testing/fake_page.ts'
import { mount, phoneWindow } from '#toolkit/testing/mount.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { SheetHandle } from '#toolkit/views/sheet.tsx'

// Seven tiles are one more than a row holds, so the second row has a single tile, which must not
// stretch.
test('a wide grid has rows of six; the last one keeps the width of its tiles', () => {
  const size = { width: 1096, height: 900 }
  const screen = mount(
    <Inherited of={appUiConfigurationKey} value={uiConfigurationFor(size)}>
      <SliverTabletTileGrid
        itemCount={7}
        itemBuilder={(index, width) => <Text testID="tile">{`${index}: ${width}`}</Text>}
      />
    </Inherited>,
    { ...phoneWindow, ...size },
  )
  const rows = screen.all(({ type }) => type === 'lazy_row').map(({ text }) => text)
  // Six tiles have five gaps of 24 between them: 1096 - 120 = 976, and a sixth of that is about
  // 162.67.
  const tileWidth = (1096 - 5 * 24) / 6
  expect(rows).toEqual([
    [0, 1, 2, 3, 4, 5].map(index => `${index}: ${tileWidth}`).join(''),
    `6: ${tileWidth}`,
  ])
})

test('a signal brings the second contents, each as soon as it may come, and for good', async () => {
  const mayCome = new ValueNotifier(false)
  // Taken from a view inside the container while it renders, so that the signal can be sent from
  // below it.
  let context!: ViewContext
  const Signalling = () => {
    context = useViewContext()
    return null
  }
  const screen = mount(
    <InheritedSignaledSwitcherContainer>
      <Signalling />
      <SignaledSwitcher first={<Text>empty</Text>} second={<Text>content</Text>} />
      <SignaledSwitcher
        first={<Text>blurred</Text>}
        second={<Text>sharp</Text>}
        additionalCondition={mayCome}
      />
    </InheritedSignaledSwitcherContainer>,
  )
  // Sent twice, since a second signal must not switch back to the first contents.
  for (const _ of [1, 2]) context.notify(new SignalActiveContentSwitchNotification())
  await settle()
  expect(screen.text).toBe('contentblurred')
  mayCome.value = true
  await settle()
  expect(screen.text).toBe('contentsharp')
})

test('an answer that comes late doesn’t take the place of a newer one', async () => {
  // Resolvers by name let the test choose the order in which the answers come.
  const answers = new Map(['old', 'new'].map(name => [name, Promise.withResolvers<string>()]))
  const Answer = ({ name }: { name: string }) => (
    <Text>{usePromised(() => answers.get(name)!.promise, name) ?? 'none'}</Text>
  )
  const screen = mount(<Answer name="old" />)
  screen.show(<Answer name="new" />)
  expect(screen.text).toBe('none')
  // The newer answer comes first; the older one, resolved after it, must change nothing.
  for (const name of ['new', 'old']) {
    answers.get(name)!.resolve(name)
    await settle()
    expect(screen.text).toBe('new')
  }
})

test('a drawer rises by as much as the keyboard would cover of what is in it, if that is on the screen', async () => {
  const jumps: number[] = []
  // Records the fractions asked for in place of moving a sheet.
  const drawer = Object.assign(new SheetHandle(), { jumpTo: (fraction: number) => jumps.push(fraction) })
  // A height of 400 at fraction 0.5 makes the whole room 800.
  drawer.follow(undefined, { height: 400, fraction: 0.5, isMoved: false })
  const screen = mount(
    <View testID="place">
      <DrawerItemInsetVisibilityAdjustment drawer={drawer} />
    </View>,
    { ...phoneWindow, height: 800 },
  )
  const page = new FakePage(screen.tree)
  screen.tree.connect(page)
  // Puts an item 40 high with its lower edge at bottom, then brings up a keyboard of 300, whose
  // top is at 800 - 300 = 500. With bottom at 600, 100 pixels are covered, which is 100 / 800 =
  // 0.125 of the room, so the drawer goes from 0.5 to 0.625.
  const raisedFor = async (bottom: number) => {
    // Emptied in place, because jumpTo pushes to this very array.
    jumps.length = 0
    // The keyboard goes away first, so that each call sees it come up anew.
    screen.tree.window.value = { ...phoneWindow, height: 800 }
    await settle()
    page.places = { place: { box: { x: 0, y: bottom - 40, width: 300, height: 40 } } }
    screen.tree.window.value = { ...phoneWindow, height: 800, keyboardInset: 300 }
    await settle()
    return jumps
  }
  // 400 pixels are half of the room.
  expect(await raisedFor(600)).toEqual([0.625])
  // The item ends just where the keyboard begins, so nothing of it is covered.
  expect(await raisedFor(500)).toEqual([])
  // One pixel past the window's height of 800: the item isn't wholly on the screen, and the drawer
  // stays.
  expect(await raisedFor(801)).toEqual([])
})
