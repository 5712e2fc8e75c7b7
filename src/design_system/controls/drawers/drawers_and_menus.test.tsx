/*
 * Checks how high drawers stand, how they close, and how the menus shown in them or from a button
 * behave. The heights come from a plain function and are compared as numbers. The drawer tests
 * open a drawer from the context of a mounted page, act on the screen, and await the promise that
 * settles when the drawer closes. The menu button tests mount the button in a navigator of its own
 * and compare the entries, the calls to its handlers and what it reports.
 */
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import { PrimaryDrawerMenu } from '../menus/drawer_menus.tsx'
import type { BaseMenuItemInfo } from '../menus/menu_items.tsx'
import { PrimaryPopUpMenuButton, type PrimaryPopUpMenuButtonProps } from '../menus/popup_menus.tsx'
import {
  type DrawerHeights,
  type DrawerScreen,
  drawerExtent,
  PrimaryDrawer,
  PrimaryDrawerRebuildRequestNotification,
} from './primary_drawer.tsx'

test('a drawer opens as high as it is told, and never beyond the top of the screen', () => {
  const screen: DrawerScreen = { height: 800, top: 24, bottom: 0, keyboardInset: 0 }
  // Each case has the heights asked for, what differs from the screen above, the estimated content
  // height, and the expected first, least and most. The top leaves 1 - 24 / 800 = 0.97. In the
  // second case 300 + 16 for the fade + 34 below make 350 / 800 = 0.4375; in the third 50 / 800 is
  // raised to 0.3. An estimate of 80 gives 0.1 and pulls the least height down with it. A keyboard
  // of 400 doubles the fractions, and the most becomes 1 - 0.03 * 2 = 0.94.
  const cases: [
    DrawerHeights,
    Partial<DrawerScreen>,
    number | undefined,
    [number | 'content', number, number],
  ][] = [
    [{}, {}, undefined, [0.5, 0.3, 0.97]],
    [{ initialPixelHeight: 300 }, { bottom: 34 }, undefined, [0.4375, 0.3, 0.97]],
    [{ initialPixelHeight: 50, useFadeRegion: false }, {}, undefined, [0.3, 0.3, 0.97]],
    [{ initialFractionHeight: 0.2 }, {}, undefined, [0.2, 0.2, 0.97]],
    [{ initialFractionHeight: 1.2 }, {}, undefined, [0.97, 0.3, 0.97]],
    [{ initialFractionHeight: 0.9, maxHeightFraction: 0.6 }, {}, undefined, [0.6, 0.3, 0.6]],
    [{ autoSizeToContent: true }, {}, undefined, ['content', 0, 0.97]],
    [{}, {}, 80, [0.1, 0.1, 0.97]],
    [{}, {}, 2000, [0.97, 0.3, 0.97]],
    // Above the keyboard it keeps its height in pixels as long as there is room.
    [{ initialFractionHeight: 0.25 }, { keyboardInset: 400 }, undefined, [0.5, 0.5, 0.94]],
    [{}, { keyboardInset: 400 }, undefined, [0.94, 0.6, 0.94]],
  ]
  for (const [heights, changed, estimate, [first, least, most]] of cases) {
    const extent = drawerExtent(heights, { ...screen, ...changed }, estimate)
    expect(extent.first).toEqual(first === 'content' ? first : expect.closeTo(first))
    expect([extent.least, extent.most]).toEqual([expect.closeTo(least), expect.closeTo(most)])
  }
})

function mountPage() {
  let context!: ViewContext
  const Page = () => {
    context = useViewContext()
    return <View ref={context.ref} />
  }
  // The page sets `context` while it is mounted, so the spread has to come first; read before it,
  // `context` would still be undefined.
  return { ...mountControl(<NavigatorView home={<Page />} />), context }
}

test('only an entry whose handler agrees closes a drawer menu, which is built anew on request', async () => {
  const { screen, context } = mountPage()
  const names = ['Quiet', 'Loud']
  const chosen = new PrimaryDrawerMenu({
    // Reads `names` on each build, which is how a name added later gets into the open menu.
    itemsBuilder: () => [
      { identifier: 'header', tappingEnabled: false, item: <Text>Tags</Text> },
      ...names.map(name => ({ identifier: name, auxInfo: name.length, item: <Text>{name}</Text> })),
    ],
    getMenuItemsPinnedAtBottom: () => [{ identifier: '', item: <Text>Add</Text> }],
    selectionHandler: (identifier, auxInfo, context) => {
      // The length of the name decides: Loud has 4 letters and leaves the menu open, Quick has 5
      // and closes it.
      if (identifier) return auxInfo === 5
      // The name has to be in the list before the notification rises, since that has the drawer
      // build its content from the list again.
      names.push('Quick')
      context.notify(new PrimaryDrawerRebuildRequestNotification())
      return false
    },
  }).show(context)
  // A tap on an entry that takes none may fail, which is fine here; what matters is that the menu
  // is still open afterwards.
  for (const entry of ['Tags', 'Loud']) await screen.tap(entry).catch(() => {})
  expect(screen.has('Quick')).toBe(false)
  await screen.tap('Add')
  await screen.tap('Quick')
  expect(await chosen).toBe('Quick')
})

test('of a menu with thousands of entries, only those are built that can be seen', async () => {
  const { screen, context } = mountPage()
  let built = 0
  const Entry = ({ name }: { name: string }) => {
    // Counts every build, so entries built twice would also use up the 100 allowed below.
    built++
    return <Text>{name}</Text>
  }
  const names = Array.from({ length: 5000 }, (_, index) => `Tag ${index}`)
  const chosen = new PrimaryDrawerMenu({
    itemsBuilder: () => names.map(name => ({ identifier: name, item: <Entry name={name} /> })),
    selectionHandler: () => true,
  }).show(context)
  await settle()
  await screen.tap('Tag 7')
  expect(await chosen).toBe('Tag 7')
  expect(built).toBeLessThan(100)
})

test('a drawer that must not go by accident ignores taps beside it while it comes up', async () => {
  const { screen, context } = mountPage()
  const { root } = context.navigator!
  for (const isDismissibleWhileAnimating of [false, true]) {
    const closed = new PrimaryDrawer(() => <Text>Sure?</Text>, { isDismissibleWhileAnimating }).show(context)
    const route = root.current!
    await settle()
    // Puts the drawer back into the state of coming up, which its back guard looks at. `maybePop`
    // then stands for the tap beside it.
    route.setStatus('forward')
    await root.maybePop()
    expect(route.isActive).toBe(!isDismissibleWhileAnimating)
    // Once it is up, the guard lets the drawer go, so the first round ends here. In the second
    // round it has closed already. Both times the promise settles without a value.
    route.setStatus('completed')
    await screen.back()
    expect(await closed).toBeUndefined()
  }
})

test('a menu button reports what is done, and names its entries', async () => {
  const items: BaseMenuItemInfo[] = [
    { identifier: 'GenreSort.albumCount', title: 'Album count' },
    { identifier: 'albumCount', title: 'Again' },
    'separator',
    { identifier: 'GenreSort.name', title: 'Name' },
    { identifier: 'x', title: 'Never', selectable: false },
  ]
  const directions: string[] = []
  const { screen, reports } = mountControl(
    <NavigatorView
      home={
        <PrimaryPopUpMenuButton
          automationId="sort"
          title="SORT BY"
          menuItems={items}
          selectedItemIdentifier="GenreSort.name"
          choiceHandler={identifier => identifier}
          sorting={{
            sortOrientation: 'up',
            sortChangeHandler: (direction, identifier) => {
              directions.push(`${identifier} ${direction}`)
              // The first call returns nothing, so the direction asked for is taken: from 'up' to
              // 'down'. The second is asked for 'up' but answers 'down', and that answer wins.
              return directions.length > 1 ? 'down' : undefined
            },
          }}
        />
      }
    />,
  )
  expect(screen.byId('sort').text).toContain('Name')
  const direction = () => screen.byId('sort_direction').props.accessibilityValue
  await screen.tap('sort')
  // 'Again' is missing because its identifier would lead to the same id as that of 'Album count';
  // the check of the lit entries below shows that it is in the menu all the same.
  expect(screen.allById(/^sort_(?!direction)/).map(({ text }) => text)).toEqual([
    'Album count',
    'Name',
    'Never',
  ])
  // Only what can be chosen lights up.
  const lit = screen.all(({ props }) => props.accessibilityRole === 'menuitem' && !!props.hoveredStyle)
  expect(lit.map(({ text }) => text)).toEqual(['Album count', 'Again', 'Name'])
  await screen.tap('sort_direction')
  expect(direction()).toEqual({ text: 'down' })
  await screen.tap('sort_direction')
  expect(direction()).toEqual({ text: 'down' })
  expect(directions).toEqual(['GenreSort.name down', 'GenreSort.name up'])
  // Can't be chosen, so it reports nothing and leaves the menu open for the next tap.
  await screen.tap('Never')
  await screen.tap('sort_album_count')
  expect(reports).toEqual([
    'PrimaryPopupMenuButton: opened',
    'PrimaryPopupMenuButton: selected GenreSort.albumCount: Album count',
  ])
  // The direction now sits in the entry chosen last, although the property still names
  // 'GenreSort.name'.
  await screen.tap('sort')
  expect(
    screen
      .byId('sort_album_count')
      .descendants()
      .some(({ props }) => props.testID === 'sort_direction'),
  ).toBe(true)
})

test('a menu of plain texts shows them as it is told, and which of them can be chosen', async () => {
  const heard: string[] = []
  // The given props come last and win, even when one is explicitly undefined, as at the end of the
  // test.
  const button = (props: Partial<PrimaryPopUpMenuButtonProps>) => (
    <NavigatorView
      home={
        <PrimaryPopUpMenuButton
          automationId="language"
          strings={['Deutsch', 'Svenska', 'Suomi']}
          stringItemBuilder={(_, text, isSelected) => <Text>{isSelected ? `${text}!` : text}</Text>}
          stringItemEnabled={(_, text) => text !== 'Suomi'}
          customSelectedItemIdentifierLogic={() => 'Svenska'}
          choiceHandler={identifier => void heard.push(identifier)}
          {...props}
        />
      }
    />
  )
  const { screen, show } = mountControl(button({}))
  const entries = () =>
    screen.all(({ props }) => props.accessibilityRole === 'menuitem').map(({ text }) => text)
  await screen.tap('language')
  expect(entries()).toEqual(['Deutsch', 'Svenska!', 'Suomi'])
  // A disabled entry is listed but not heard, and the menu stays open, so Deutsch can be tapped
  // without opening it again.
  await screen.tap('language_suomi')
  expect(heard).toEqual([])
  await screen.tap('language_deutsch')
  expect(heard).toEqual(['Deutsch'])
  // Without a builder for them the strings give no entries at all.
  show(button({ stringItemBuilder: undefined }))
  await screen.tap('language')
  expect(entries()).toEqual([])
})
