/*
 * Runs automation actions against a mounted tree whose page is a fake, and compares either the
 * touches that reach the page or the refusal. `open` builds a new tree, page and state capture for
 * each use, so neither touches nor element numbers carry over. Time is virtual: gestures with
 * delays only go on while `act` advances the clock.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { FakePage } from '#toolkit/testing/fake_page.ts'
import { mount, phoneWindow } from '#toolkit/testing/mount.tsx'
import { Pressable, Text, View } from '#toolkit/views/basic.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { TextInput } from '#toolkit/views/text_input.tsx'
import { DrellLumoNotRenderingException, type State, StateCapture } from '../state_capture.ts'
import { dispatchAction } from './action_dispatcher.ts'
import { readActionRequest } from './action_request.ts'

const noop = () => {}
/**
 * Each element stands for one case. The two `twin` buttons share an id on purpose, and `away` is
 * in the tree but not displayed.
 */
const view = (
  <View>
    <Pressable testID="button" onPress={noop} />
    <Pressable testID="buried" onPress={noop} />
    <View testID="lid" />
    <Pressable testID="badged" onPress={noop} />
    <View testID="badge" />
    <Pressable testID="off" disabled onPress={noop} />
    <Pressable testID="twin" onPress={noop} />
    <Pressable testID="twin" onPress={noop} />
    <Text testID="text">Text</Text>
    <TextInput testID="read_only" editable={false} />
    <ScrollView testID="list" />
    <View style={{ display: 'none' }}>
      <Text testID="away">Away</Text>
    </View>
  </View>
)
/**
 * The fake page takes its layout from here. `lid` covers the whole of `buried`, whereas `badge`
 * covers only x 50 to 70 and y 160 to 180 of `badged`: its middle at (60, 170), but not its left
 * edge.
 */
const places: FakePage['places'] = {
  button: { box: { x: 10, y: 20, width: 100, height: 40 } },
  buried: { box: { x: 10, y: 100, width: 100, height: 40 } },
  lid: { box: { x: 0, y: 100, width: 390, height: 40 } },
  badged: { box: { x: 10, y: 150, width: 100, height: 40 } },
  badge: { box: { x: 50, y: 160, width: 20, height: 20 } },
  list: {
    box: { x: 0, y: 200, width: 390, height: 600 },
    scroll: { way: 'down', offset: 0, extent: 900, isMoving: false },
  },
}

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
afterEach(() => time.restore())

function open() {
  const { tree } = mount(view)
  const page = new FakePage(tree)
  page.places = places
  tree.connect(page)
  const capture = new StateCapture()
  /** What comes of it: a refusal, or how the screen is touched. */
  const act = async (type: string, id?: number | string, params?: object) => {
    // Drops what earlier actions sent, so that only the touches of this one are counted.
    page.sent.length = 0
    // Not awaited yet, since its delays need the clock to be advanced below. The `catch` is
    // attached at once, so an early refusal is already handled by then. A refusal becomes its
    // status, error and message; another error becomes its name.
    const outcome = dispatchAction(
      capture.instances,
      readActionRequest(JSON.stringify({ type, id, params })),
      tree.root,
    ).catch(({ name, answer }) =>
      answer ? [answer.status, answer.body.error, answer.body.message].filter(Boolean).join(' ') : name,
    )
    // Enough for the longest scroll: 20 pulls of 340 ms make 6.8 seconds of gestures.
    await time.advance(10_000)
    const touches = page.sent.flatMap(message =>
      message.type === 'ask' && message.name === 'touch' ? [message.args] : [],
    )
    // The second argument, the pointer's number, is left out because it goes up with every
    // gesture. What remains is the kind, the point and the time.
    return (await outcome) ?? touches.map(([kind, , ...rest]) => [kind, ...rest].join(' '))
  }
  const read = () => capture.captureState(tree.root)
  return { act, read, page, tree }
}

test('a finger goes where it is told, as fast as it is told', async () => {
  const { act } = open()
  expect(await act('click', 'button')).toEqual(['down 60 40 0', 'up 60 40 0'])
  // The far edge is kept half a pixel inside: the button ends at y 20 + 40 = 60, and the finger
  // goes to 59.5.
  expect(await act('click', 'button', { x: '0', y: '1' })).toEqual(['down 10 59.5 0', 'up 10 59.5 0'])
  // At x 0 the finger misses the badge, so this click works; without params it is refused in the
  // table below.
  expect(await act('click', 'badged', { x: '0' })).toEqual(['down 10 170 0', 'up 10 170 0'])
  expect(await act('long_press', 'button')).toEqual(['down 60 40 0', 'up 60 40 600'])
  expect(await act('screentap', undefined, { x: '50%', y: '100%' })).toEqual([
    'down 195 843.5 0',
    'up 195 843.5 0',
  ])
  // 60 ms in steps of 20 ms make three moves, each a third of the way.
  const swipe = { x1: '0', y1: '0', x2: '30', y2: '60', duration_ms: '60' }
  expect(await act('screenswipe', undefined, swipe)).toEqual([
    'down 0 0 0',
    'move 10 20 20',
    'move 20 40 40',
    'move 30 60 60',
    'up 30 60 60',
  ])
  // One down, twelve moves (240 ms in steps of 20) and one up make 14. The finger starts in the
  // middle of the list, at y 500, and travels three quarters of its height: 500 - 450 = 50. It
  // goes up at 240 + 100 = 340 ms.
  const pull = (await act('scroll', 'list', { direction: 'down' })) as string[]
  expect([pull.length, pull[0], pull.at(-1)]).toEqual([14, 'down 195 500 0', 'up 195 50 340'])
  const lift = (await act('drag', 'button', { by_x: '0', by_y: '300' })) as string[]
  expect(lift.at(-1)).toBe('up 60 340 350')
})

test('the numbers of one answer hold until the next', async () => {
  const { act, read } = open()
  const idOf = ({ windows: [root] }: State) =>
    root.children.find(({ automationId }) => automationId === 'button')!.instanceId
  const first = idOf(await read())
  expect(await act('click', first)).toHaveLength(2)
  const second = idOf(await read())
  // The second read has given the button a new number, and the old one is refused even though the
  // button is still there.
  expect(await act('click', first)).toBe('409 StaleTarget')
  expect(await act('click', second)).toHaveLength(2)
})

test('a hidden page is not asked, and one that hangs is given up', async () => {
  const { act, read, page, tree } = open()
  tree.window.value = { ...phoneWindow, visible: false }
  await expect(read()).rejects.toThrow(DrellLumoNotRenderingException)
  tree.window.value = phoneWindow
  page.answers = {}
  // The expectation is attached before time advances; otherwise the rejection would come while
  // nobody handles it.
  const answer = expect(read()).rejects.toThrow(DrellLumoNotRenderingException)
  await time.advance(10_000)
  await answer
  expect(await act('click', 'button')).toBe('DrellLumoNotRenderingException')
})

// Each row has the refusal, which is also the test's title, and then the arguments of `act`. Some
// rows fix the order of the checks: `off` with a wrong param is 'Disabled', so that check comes
// before the params, and `text` with a wrong param is a bad request, so params come before whether
// the element can be clicked.
test.each<[string, Parameters<ReturnType<typeof open>['act']>]>([
  ['400 BadRequest pointer actions require a target id', ['fly']],
  ['422 ActionNotSupported', ['fly', 'button']],
  ['404 TargetNotFound', ['click', 'nothing']],
  ['409 NotVisible', ['click', 'away']],
  ['409 NotVisible', ['click', 'buried']],
  ['409 NotVisible', ['click', 'badged']],
  ['409 StaleTarget', ['click', 12]],
  ['400 BadRequest automationId matches more than one element', ['click', 'twin']],
  ['422 Disabled', ['click', 'off', { z: '1' }]],
  ['400 BadRequest click only accepts x and y fraction params', ['click', 'text', { z: '1' }]],
  ['400 BadRequest x must be a fraction between 0 and 1', ['click', 'button', { x: '1.5' }]],
  ['422 ActionNotSupported target type text does not support click', ['click', 'text']],
  ['400 BadRequest screentap does not take a target id', ['screentap', 'button', { x: '1', y: '1' }]],
  ['400 BadRequest screentap requires x, y and accepts only x, y', ['screentap', undefined, { x: '1' }]],
  [
    '400 BadRequest y must be points or a percentage inside the screen',
    ['screentap', undefined, { x: '1', y: '101%' }],
  ],
  ['422 Disabled', ['input', 'read_only', { text: 'a' }]],
  ['409 NotVisible no focused editable', ['keypress', undefined, { key: 'enter' }]],
  [
    '400 BadRequest scroll direction does not match its axis and position',
    ['scroll', 'list', { direction: 'up', position: 'bottom' }],
  ],
  ['409 ScrollPositionNotReached', ['scroll', 'list', { direction: 'down', position: 'bottom' }]],
  [
    '400 BadRequest jump pixels must be a positive number',
    ['jump', 'list', { direction: 'down', pixels: '-5' }],
  ],
  ['400 BadRequest drag must move the pointer', ['drag', 'button', { by_x: '0', by_y: '0' }]],
  ['400 BadRequest drag must end inside the screen', ['drag', 'button', { by_x: '400', by_y: '0' }]],
  ['409 NotVisible', ['drag', 'button', { to: 'buried' }]],
  ['422 ActionNotSupported target type pressable is not inside a scrollable', ['reveal', 'button']],
])('%s', async (refusal, request) => {
  expect(await open().act(...request)).toBe(refusal)
})
