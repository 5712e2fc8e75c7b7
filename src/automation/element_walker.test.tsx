/*
 * Mounts small screens, walks their trees against a fake page and compares what a program would
 * read, by automation id or name. The fake page supplies the places, so a test decides what is
 * seen, covered, hidden or scrolled without real layout; facts such as text and state come from
 * the mounted views themselves. The first test covers facts and actions, the others visibility,
 * including what is on its way out while something else replaces it.
 */
import type { ReactNode } from 'react'
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { FakePage } from '#toolkit/testing/fake_page.ts'
import { mount, mountOnNavigator } from '#toolkit/testing/mount.tsx'
import type { ScreenTree } from '#toolkit/tree/screen_tree.ts'
import { Image, Pressable, Text, View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { Route } from '#toolkit/views/route.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { Slider } from '#toolkit/views/slider.ts'
import { Swapper } from '#toolkit/views/swapper.tsx'
import { TextController, TextInput } from '#toolkit/views/text_input.tsx'
import { Switch } from '#toolkit/views/toggle.tsx'
import { type UiNode, walkElements } from './element_walker.ts'

const noop = () => {}

/** What a program reads on this screen: for each automation id, or name, what is known of it. */
async function read(tree: ScreenTree, places: FakePage['places'] = {}): Promise<Record<string, object>> {
  // An element missing from `places` gets whatever place the fake page gives by default, which the
  // tests rely on as seen.
  const page = new FakePage(tree)
  page.places = places
  tree.connect(page)
  let lastId = 0
  const { root, instances } = await walkElements(tree.root, () => ++lastId)
  const found: Record<string, object> = {}
  const add = (node: UiNode) => {
    const { state, visible, children, actions } = node
    const { bounds, ...properties } = node.properties
    // The number of a node must lead back to the element it was made from.
    expect(instances.get(node.instanceId)?.name).toBe(node.typeName)
    const name = node.automationId ?? node.elementName
    const facts = { ...state, ...properties, ...(actions.length > 0 && { does: actions.join(' ') }) }
    // The JSON round trip drops undefined properties, so expectations list only what is known.
    // Visibility is mentioned only when it is false.
    if (name) found[name] = JSON.parse(JSON.stringify(visible ? facts : { ...facts, isSeen: false }))
    children.forEach(add)
  }
  add(root)
  return found
}

test('each kind of view says what it holds, how it stands, and what can be done with it', async () => {
  const content = new TextController('Bourrée')
  const { tree } = mount(
    <View>
      <Pressable testID="row" accessibilityLabel="Side" onPress={noop}>
        <Text testID="title">
          Far <Text>Side</Text>
        </Text>
      </Pressable>
      <View testID="around">
        <Pressable disabled onPress={noop}>
          <Icon name="back" />
        </Pressable>
      </View>
      <Pressable onLongPress={noop}>
        <Image testID="cover" source="images/a" />
      </Pressable>
      <View testID="search">
        <TextInput controller={content} />
      </View>
      <TextInput testID="secret" controller={content} secureTextEntry editable={false} />
      <View testID="volume" accessibilityValue={{ text: 'loud' }}>
        <Slider value={3} minimumValue={-5} maximumValue={5} onValueChange={noop} />
      </View>
      <Switch testID="shuffle" value onValueChange={noop} />
      <Pressable accessibilityRole="tab" accessibilityState={{ selected: false }} onPress={noop}>
        <View key="home" />
      </Pressable>
      <ScrollView testID="list">
        <Pressable disabled />
      </ScrollView>
      <View testID="9_lives" key="lives" />
      <View key="9" />
    </View>,
  )
  const scroll = { way: 'down', offset: 12, extent: 80, isMoving: false } as const
  const press = 'click long_press'
  // An id answers for the unnamed parts in it: `around` is disabled because its button is, and
  // `search` takes the input of its field. The search stops at a part with its own id, so `row`
  // has no text although `title` does. `cover` passes its press on to the button around it. `list`
  // reports no enabled state, since a scroller ignores the buttons in it. `9_lives` starts with a
  // digit and is no name, so the key `lives` serves instead.
  expect(await read(tree, { list: { scroll } })).toEqual({
    row: { enabled: true, does: press },
    title: { text: 'Far Side' },
    around: { enabled: false },
    cover: { source: 'images/a', does: press },
    search: { enabled: true, focused: false, text: 'Bourrée', does: `${press} input` },
    secret: { enabled: false, focused: false, does: 'input' },
    volume: { enabled: true, text: 'loud', value: 3, min: -5, max: 5, does: press },
    shuffle: { enabled: true, checked: true, does: press },
    home: { selected: false },
    list: { scrollOffset: 12, maxScrollExtent: 80, does: 'scroll' },
    lives: {},
  })
})

test('what a person does not see is left out, or said to be unseen where it has a name', async () => {
  const { screen, navigator } = mountOnNavigator(<Text testID="covered_page">Home</Text>)
  const page = (
    <View testID="page">
      <View testID="half">
        <Text>Half</Text>
      </View>
      <View testID="scrolled_away">
        <Text testID="with_it">Gone</Text>
      </View>
      <View testID="beneath_a_bar" />
      <View testID="emptied">
        <Text testID="transparent">Nothing</Text>
      </View>
      <View testID="put_away" style={{ display: 'none' }}>
        <Text>Kept</Text>
      </View>
    </View>
  )
  void navigator.push(new Route({ build: () => page }))
  await settle()
  const box = { x: 0, y: 0, width: 10, height: 10 }
  // Half of the first box is seen, 5 of 10 pixels in height, which makes it clipped. Nothing is
  // seen of the next two, and as they are not offstage they are dropped despite their ids.
  const places = {
    half: { box, seen: { ...box, height: 5 } },
    scrolled_away: { seen: undefined },
    with_it: { seen: undefined },
    beneath_a_bar: { isCovered: true },
    transparent: { isHidden: true },
  }
  // `emptied` has a place where it is seen, but its only content is hidden, so it counts as
  // unseen. The text in `put_away` has no node of its own, yet its parent still reports it.
  expect(await read(screen.tree, places)).toEqual({
    covered_page: { text: 'Home', isSeen: false },
    page: {},
    half: { text: 'Half', clipped: true },
    beneath_a_bar: { isSeen: false },
    emptied: { isSeen: false },
    put_away: { text: 'Kept', isSeen: false },
  })
})

test('what makes room for something else is not seen any more', async () => {
  const showing = (testID: string) => (
    <Swapper>
      <View key={testID} testID={testID} />
    </Swapper>
  )
  const screen = mount(showing('before'))
  await read(screen.tree)
  // The new key makes this another child for the swapper, so the old one stays in the tree while
  // it leaves.
  screen.show(showing('after'))
  await settle()
  expect(await read(screen.tree)).toEqual({ before: { isSeen: false }, after: {} })
})

test('a button whose icon changes is seen all the while, also when the new icon is still transparent', async () => {
  const showing = (icon: ReactNode) => (
    <View testID="play">
      <Swapper>{icon}</Swapper>
    </View>
  )
  const screen = mount(showing(<Pressable key="1" onPress={noop} />))
  await read(screen.tree)
  screen.show(showing(<Pressable key="2" testID="new_icon" onPress={noop} />))
  await settle()
  // Neither icon yields a node here: the old one is leaving and its key `1` is no name, the new
  // one is hidden. `play` would count as emptied, were it not for the leaving child in it.
  expect(await read(screen.tree, { new_icon: { isHidden: true } })).toEqual({
    play: expect.not.objectContaining({ isSeen: false }),
  })
})
