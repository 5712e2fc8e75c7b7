/*
 * Checks what opens above a page: a draggable sheet, a menu, floating entries, a balloon and short
 * messages. Each test mounts `Opener` on a navigator and opens things through the context that it
 * leaves in a shared variable. Updates arrive later, so `settle` comes between opening something
 * and looking at the tree. The tests in which durations count also put a virtual clock in place
 * before they mount anything.
 */
import { afterEach, expect, test } from 'vitest'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import type { ToPage } from '../protocol.ts'
import { mountOnNavigator } from '../testing/mount.tsx'
import { useViewContext, type ViewContext } from '../tree/view_context.ts'
import { Balloon } from './balloon.tsx'
import { Text, View } from './basic.ts'
import { FloatingEntry, FloatingHost, floatingLayerKey } from './floating.tsx'
import { Menu, type MenuEntry, showMenu } from './menu.tsx'
import { MessageHost, messagesKey } from './message_host.tsx'
import { DraggableSheet, SheetHandle, showSheet } from './sheet.tsx'

let time: VirtualClock | undefined
// Runs after a failed test too, so that its virtual clock doesn't stay for the next one. Tests
// that need no clock may leave `time` unset.
afterEach(() => time?.restore())

/**
 * Set while `Opener` renders, so it may be read only after `mountOnNavigator`; each mount replaces
 * it.
 */
let context!: ViewContext
const Opener = () => {
  context = useViewContext()
  return <View ref={context.ref} />
}

test('a draggable sheet tells its handle where it stands, keeps that for a new page, and closes its route', async () => {
  const { screen, navigator } = mountOnNavigator(<Opener />)
  const handle = new SheetHandle()
  const result = showSheet(context, () => (
    <DraggableSheet first={0.5} least={0.2} most={1} handle={handle}>
      <Text>content</Text>
    </DraggableSheet>
  ))
  await settle()
  // Being on the screen isn't enough: the handle is attached only once the page has reported an
  // extent.
  expect([handle.isAttached, handle.height]).toEqual([false, undefined])
  const sheet = screen.all(({ type }) => type === 'draggable_sheet')[0]!
  const extent = { fraction: 0.7, height: 560, isMoved: true }
  await screen.fire(sheet, 'onExtent', extent)
  expect([handle.isAttached, handle.height, handle.fraction]).toEqual([true, 560, 0.7])

  const sent: ToPage[] = []
  screen.tree.connect({ send: message => sent.push(message) })
  handle.jumpTo(0.9)
  // Compared as text, so the extent must go out with its keys in the same order as above.
  expect(JSON.stringify(sent[0])).toContain(JSON.stringify(extent))
  expect(sent.at(-1)).toMatchObject({ type: 'command', id: sheet.id, name: 'jumpTo', args: [0.9] })
  await screen.fire(sheet, 'onDismiss')
  // The result is awaited first, so the other two are read when the route is closed but its sheet
  // hasn't yet let go of the handle.
  expect([await result, navigator.canPop, handle.isAttached]).toEqual([undefined, false, true])
})

test('a menu answers with the entry that is chosen, and inactive ones choose nothing', async () => {
  const { screen } = mountOnNavigator(<Opener />)
  const entries: MenuEntry<number>[] = [
    { value: 1, view: <Text>one</Text>, isActive: false },
    'divider',
    { value: 2, view: <Text>two</Text> },
  ]
  const answer = showMenu<number>(context, frame => <Menu frame={frame} entries={entries} />)
  await settle()
  const items = screen.all(({ props }) => props.accessibilityRole === 'menuitem')
  // The divider has no such role, so three entries give two items.
  expect(items.map(({ props }) => props.disabled)).toEqual([true, false])
  await screen.tap('two')
  expect(await answer).toBe(2)
})

test('floating entries stand on the nearest layer or the root one, and come back as often as they like', async () => {
  const { screen, navigator } = mountOnNavigator(
    <FloatingHost>
      <Opener />
    </FloatingHost>,
  )
  let text = 'near '
  const near = new FloatingEntry(() => <Text>{text}</Text>)
  const far = new FloatingEntry(() => <Text>far </Text>)
  const layer = context.read(floatingLayerKey)!
  layer.root.insert(far)
  layer.insert(near)
  await settle()
  // `far` went in first but reads last, since the root layer's entries come after the content that
  // holds the near layer.
  expect([screen.text, near.isShown.value, layer.root]).toEqual(['near far ', true, navigator.floating])
  text = 'new '
  // The builder reads `text` only when it runs, so the new value needs this call to show.
  near.rebuild()
  far.remove()
  await settle()
  expect([screen.text, far.isShown.value]).toEqual(['new ', false])
  near.remove()
  // Removing an entry that is already gone must do nothing.
  near.remove()
  layer.insert(far)
  await settle()
  expect(screen.text).toBe('far ')
})

test('a balloon is open until it is told to close, and fades before it goes', async () => {
  time = new VirtualClock().install()
  const { screen } = mountOnNavigator(<Opener />)
  screen.tree.connect({ send: () => {} })
  const balloon = new Balloon({ build: () => <Text>hint</Text> })
  balloon.open(context)
  await settle()
  expect([screen.text, balloon.isOpen]).toEqual(['hint', true])
  balloon.close()
  await settle()
  // `isOpen` turns false at once, while the text stays for the fade.
  expect([screen.text, balloon.isOpen]).toEqual(['hint', false])
  // No word from the page.
  await time.advance(5000)
  expect(screen.text).toBe('')
  balloon.open(context)
  await settle()
  expect([screen.text, balloon.isOpen]).toEqual(['hint', true])
})

test('short messages take turns, and go by themselves or by their action', async () => {
  time = new VirtualClock().install()
  const { screen } = mountOnNavigator(
    <MessageHost>
      <Opener />
    </MessageHost>,
  )
  const messages = context.read(messagesKey)!
  const undone: string[] = []
  messages.show({ text: 'a', action: { label: ' undo', onPress: () => undone.push('a') } })
  messages.show({ text: 'b', duration: 1000 })
  messages.show({ text: 'c' })
  await settle()
  await screen.tap('message_action')
  // The action ends "a" before its time and makes room for "b", whose 1000 ms are then still
  // whole.
  expect([screen.text, undone]).toEqual(['b', ['a']])
  await time.advance(1000)
  expect(screen.text).toBe('c')
  await time.advance(4000)
  // "c" names no duration and is gone 4000 ms after its turn began. No timer may be left, not even
  // that of "a", which was cut short.
  expect([screen.text, time.pendingTimers]).toEqual(['', 0])
})
