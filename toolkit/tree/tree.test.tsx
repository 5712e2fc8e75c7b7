/*
 * Mounts small views and checks the text on the screen and the messages that a page would get. A
 * plain object with a `send` that collects messages stands in for the page. Connecting it puts a
 * "state" first in the list, so changes are looked for after that, at index 1 or at the end.
 */
import { useState } from 'react'
import { afterEach, describe, expect, test } from 'vitest'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { setFailureSink } from '#common/failures.ts'
import type { ToPage } from '../protocol.ts'
import { mount } from '../testing/mount.tsx'
import { Pressable, Text, View } from '../views/basic.ts'
import { Contained } from './contained.tsx'
import { useListenable } from './follow.ts'
import { Inherited, inheritedKey, NotificationListener, useInherited } from './inherited.tsx'
import { useViewContext, type ViewContext } from './view_context.ts'

// The sink outlasts a test: without this, the failures of a later one would land in the list of an
// earlier one.
afterEach(() => setFailureSink(undefined))

/**
 * The number and " taps" are two children, but `textIn` joins them into the one text of their
 * element. Going from 0 to 1 therefore changes a single text.
 */
function Counter() {
  const [count, setCount] = useState(0)
  return (
    <Pressable testID="counter" onPress={() => setCount(count + 1)}>
      <Text>{count} taps</Text>
    </Pressable>
  )
}

test('a tap changes the view, and the page gets one small commit', async () => {
  const screen = mount(<Counter />)
  const sent: ToPage[] = []
  screen.tree.connect({ send: message => sent.push(message) })
  await screen.tap('counter')
  expect(screen.text).toBe('1 taps')
  expect(sent.map(message => message.type)).toEqual(['state', 'commit'])
  expect(sent[1]).toMatchObject({ changes: [['text', expect.any(Number), '1 taps']] })
})

// `flattenStyle` turns `false` into undefined, and `toWire` leaves that out. So `changedProps`
// finds nothing changed, hence the empty object, and names "style" among the removed.
test('a style that a view has no more goes from the page as well', () => {
  const screen = mount(<View testID="view" style={{ flex: 1 }} />)
  const sent: ToPage[] = []
  screen.tree.connect({ send: message => sent.push(message) })
  screen.show(<View testID="view" style={false} />)
  expect(sent.at(-1)).toMatchObject({
    changes: [['update', expect.any(Number), {}, ['style'], expect.any(Number)]],
  })
})

test('a text gets runs within it, and loses them again', () => {
  const screen = mount(<Text>plain</Text>)
  const sent: ToPage[] = []
  screen.tree.connect({ send: message => sent.push(message) })
  // With an element among the children `textIn` answers undefined, so the content can't be one
  // string any more. The element's own text is emptied before the two pieces go in, or "plain"
  // would stay beside them.
  screen.show(
    <Text>
      with <Text>runs</Text>
    </Text>,
  )
  expect(screen.text).toBe('with runs')
  expect(sent.at(-1)).toMatchObject({
    changes: [
      ['text', expect.any(Number), ''],
      ['insert', expect.any(Number), 0, [expect.any(Number), 'with ']],
      ['insert', expect.any(Number), 0, [expect.any(Number), 'text', {}, 'runs']],
    ],
  })
  // "plain " and 2 are a string and a number, which `textIn` joins again. Both pieces go first,
  // then the element gets "plain 2" as its own text.
  screen.show(<Text>plain {2}</Text>)
  expect(screen.text).toBe('plain 2')
  expect(sent.at(-1)).toMatchObject({
    changes: [
      ['remove', expect.any(Number)],
      ['remove', expect.any(Number)],
      ['text', expect.any(Number), 'plain 2'],
    ],
  })
})

test('keyed rows move and go without being made anew', () => {
  const rows = (names: string[]) => (
    <View>
      {names.map(name => (
        <Text key={name} testID={name}>
          {name}
        </Text>
      ))}
    </View>
  )
  const screen = mount(rows(['a', 'b', 'c']))
  const b = screen.byId('b')
  // Here "a" goes, "d" is new, and "c" and "b" change places. `toBe` compares identity, so an
  // equal element made anew for "b" would fail.
  screen.show(rows(['c', 'b', 'd']))
  expect(screen.text).toBe('cbd')
  expect(screen.byId('b')).toBe(b)
  expect(screen.has('a')).toBe(false)
})

describe('failures', () => {
  test('a throwing view costs only itself, a throwing handler nothing', async () => {
    const failures: string[] = []
    setFailureSink((_, what) => failures.push(what))
    const Broken = () => {
      throw new Error('broken')
    }
    const screen = mount(
      <View>
        <Contained what="The row">
          <Broken />
        </Contained>
        <Pressable
          testID="bad"
          onPress={() => {
            throw new Error('bad')
          }}
        />
        <Counter />
      </View>,
    )
    await screen.tap('bad')
    await screen.tap('counter')
    // The row's replacement and the counter's "1 taps" are joined without a gap; the bad Pressable
    // has no text. That the counter still counts shows that neither failure reached it.
    expect(screen.text).toBe('This could not be shown.1 taps')
    expect(failures).toEqual(['The row', 'onPress of bad'])
  })

  test('a view that failed is tried again with what is new', () => {
    setFailureSink(() => {})
    const Halved = ({ of }: { of: number }) => {
      if (of % 2) throw new Error('odd')
      return <Text>{of / 2}</Text>
    }
    const halved = (of: number) => (
      <Contained subject={of}>
        <Halved of={of} />
      </Contained>
    )
    const screen = mount(halved(3))
    // 3 fails on mounting and 5 fails once more, so the replacement stays; 8 is even and gives 4.
    // The changed `subject` is what tells `Contained` of something new.
    const seen = [5, 8].map(next => {
      screen.show(halved(next))
      return screen.text
    })
    expect(seen).toEqual(['This could not be shown.', '4'])
  })
})

describe('what stands above', () => {
  // `show` makes a new object for each value, so by identity even an equal size would count as a
  // change.
  const sizeKey = inheritedKey<{ size: number }>('size', (a, b) => a.size === b.size)
  class Note {}

  test('the nearest value counts, followers hear of changes, and equal ones are none', () => {
    let renders = 0
    const Follower = () => {
      renders++
      return <Text>{useInherited(sizeKey)?.size ?? 'none'}</Text>
    }
    // Made once and reused: React skips an element that is the same object as before. `renders`
    // then counts only what the inherited value causes, 1 after the second `show(2)` and 2 after
    // `show(3)`.
    const follower = <Follower />
    const show = (size: number) => (
      <Inherited of={sizeKey} value={{ size: 1 }}>
        <Inherited of={sizeKey} value={{ size }}>
          {follower}
        </Inherited>
      </Inherited>
    )
    const screen = mount(show(2))
    screen.show(show(2))
    expect([screen.text, renders]).toEqual(['2', 1])
    screen.show(show(3))
    expect([screen.text, renders]).toEqual(['3', 2])
    screen.show(follower)
    expect(screen.text).toBe('none')
  })

  test('a notification rises until a listener stops it; a gone view answers none', async () => {
    const heard: string[] = []
    let context!: ViewContext
    const Sender = () => {
      context = useViewContext()
      return <View ref={context.ref} />
    }
    // `push` answers the new length. The first notification makes it 1, and 1 > 1 is false, so it
    // rises to the outer listener, whose `void` never stops it. The second makes it 3, which stops
    // it at the inner one.
    const screen = mount(
      <NotificationListener of={Note} onNotification={() => void heard.push('outer')}>
        <NotificationListener of={Note} onNotification={() => heard.push('inner') > 1}>
          <Sender />
        </NotificationListener>
      </NotificationListener>,
    )
    expect([context.notify(new Note()), context.notify(new Note())]).toEqual([false, true])
    expect(heard).toEqual(['inner', 'outer', 'inner'])
    screen.unmount()
    expect([context.mounted, await context.rect(), context.navigator]).toEqual([false, undefined, undefined])
  })
})

test('a view follows what changes outside of it', async () => {
  // The name lies on the notifier itself, so one object is both what is followed and what is read.
  const store = Object.assign(new ChangeNotifier(), { name: 'a' })
  const Name = () => {
    useListenable(store)
    return <Text>{store.name}</Text>
  }
  const screen = mount(<Name />)
  // Setting the name tells nobody; only the call after it makes the view look again.
  store.name = 'b'
  store.notifyListeners()
  // React may put off a render that is asked for from outside, so pending work gets a turn before
  // the text is read.
  await new Promise(resolve => setImmediate(resolve))
  expect(screen.text).toBe('b')
})
