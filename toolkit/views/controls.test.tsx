/*
 * Mounts fields, pressables, a slider and a swipe row in a test tree and drives them by test id or
 * text, as a user's touches and typing would. Callbacks push short strings into a `heard` list, so
 * one comparison covers both what was told and in which order. The field tests also read the
 * controllers directly, and one stands in for the page by connecting its own `send`.
 */
import { describe, expect, test } from 'vitest'
import type { ToPage } from '../protocol.ts'
import { mount } from '../testing/mount.tsx'
import { dropFocus, FocusController } from '../tree/focus.ts'
import { useViewContext, type ViewContext } from '../tree/view_context.ts'
import { Pressable, Text, View } from './basic.ts'
import { Slider } from './slider.ts'
import { SwipeRow } from './swipe_row.tsx'
import { TextController, TextInput } from './text_input.tsx'

describe('a field', () => {
  test('tells its controller of text and selection, and keeps out what its rules refuse', async () => {
    const text = new TextController('1990')
    const heard: string[] = []
    text.addListener(() => heard.push(`${text.text}|${text.selection.start}-${text.selection.end}`))
    const screen = mount(
      <TextInput
        testID="year"
        controller={text}
        editRules={{ digitsOnly: true, least: 1975, most: 2023 }}
        onChangeText={year => heard.push(`typed ${year}`)}
        onSubmitEditing={year => heard.push(`submitted ${year}`)}
      />,
    )
    // Typing replaces the initial 1990 one character at a time. The x is no digit and the last 4
    // would make 2024, above `most`, so neither leaves an entry. 2, 20 and 202 lie below `least`
    // and still pass, even on submit.
    await screen.type('year', '20x24')
    await screen.submit('year')
    text.selectAll()
    expect(heard).toEqual([
      '2|1-1',
      'typed 2',
      '20|2-2',
      'typed 20',
      '202|3-3',
      'typed 202',
      'submitted 202',
      '202|0-3',
    ])
  })

  test('what the phone sets holds against what was typed before the page knew of it', async () => {
    const text = new TextController()
    const screen = mount(<TextInput testID="name" controller={text} />)
    const sent: ToPage[] = []
    // The JSON round trip keeps a copy of each message as it was when sent.
    screen.tree.connect({ send: message => sent.push(JSON.parse(JSON.stringify(message))) })
    const field = screen.byId('name')
    const edit = (name: string, edition: number) =>
      screen.fire(field, 'onEdit', { text: name, start: name.length, end: name.length, edition })
    await edit('Ari', 0)
    text.clear()
    // `clear` has moved the field on to edition 1, so this edit, still made against edition 0,
    // must not bring the text back.
    await edit('Aria', 0)
    expect(text.text).toBe('')
    expect(sent.at(-1)).toMatchObject({ type: 'command', name: 'set', args: [{ text: '', edition: 1 }] })
    await edit('B', 1)
    expect(text.text).toBe('B')
    // A new connection gets the present content, including what was typed since the last `set`.
    screen.tree.connect({ send: message => sent.push(JSON.parse(JSON.stringify(message))) })
    expect(JSON.stringify(sent.at(-1))).toContain('"content":{"text":"B"')
  })

  test('one has the focus at a time, also one that asked before it was there, until it is dropped', async () => {
    const [a, b] = [new FocusController(), new FocusController()]
    let context!: ViewContext
    const Fields = () => {
      context = useViewContext()
      return (
        <View ref={context.ref}>
          <TextInput testID="a" focusController={a} />
          <TextInput testID="b" focusController={b} />
        </View>
      )
    }
    // No field has this controller yet; the request is kept and shows up as `autoFocus` once the
    // field is mounted.
    b.focus()
    const screen = mount(<Fields />)
    expect(screen.byId('b').props.autoFocus).toBe(true)
    const state = () => [a.hasFocus, b.hasFocus]
    await screen.type('b', 'x')
    expect(state()).toEqual([false, true])
    a.focus()
    expect(state()).toEqual([true, false])
    dropFocus(context)
    expect(state()).toEqual([false, false])
  })
})

test('a disabled control keeps its taps from the one around it', async () => {
  const heard: string[] = []
  const screen = mount(
    <Pressable onPress={() => heard.push('outer')}>
      <Pressable testID="inner" disabled onPress={() => heard.push('inner')} />
      <Text testID="text">Text</Text>
    </Pressable>,
  )
  // Disabled, the inner one neither acts nor lets the tap through, so the single "outer" comes
  // from the text.
  await screen.tap('inner')
  await screen.tap('text')
  expect(heard).toEqual(['outer'])
})

test('a slider tells where it starts, each value and the last one', async () => {
  const heard: string[] = []
  const screen = mount(
    <Slider
      testID="level"
      value={0.2}
      onSlidingStart={value => heard.push(`from ${value}`)}
      onValueChange={value => heard.push(`${value}`)}
      onSlidingComplete={value => heard.push(`to ${value}`)}
    />,
  )
  // The start is the 0.2 from before the touch, not the first touched 0.4.
  await screen.slide('level', 0.4, 0.6)
  expect(heard).toEqual(['from 0.2', '0.4', '0.6', 'to 0.6'])
})

test.each([
  [true, 'dismissed start'],
  [undefined, 'dismissed start'],
  [false, 'swiped start'],
])('a swiped row whose owner says %s', async (answer, last) => {
  const heard: string[] = []
  const screen = mount(
    <SwipeRow
      towards="start"
      onSwiped={async towards => {
        // Recorded before the answer is given, so it stays the last entry only when `false`
        // prevents the dismissal; `undefined` counts as consent.
        heard.push(`swiped ${towards}`)
        return answer
      }}
      onDismissed={towards => heard.push(`dismissed ${towards}`)}
    >
      <Text>Row</Text>
    </SwipeRow>,
  )
  await screen.swipe('Row', 'start')
  expect(heard.at(-1)).toBe(last)
})
