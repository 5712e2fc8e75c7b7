/*
 * Tests the fields through a mounted control, typing, tapping and submitting by automation id. The
 * cases cover when a change of text is told, what the clear button does in each state, and what
 * reaches the log.
 */
import { expect, test } from 'vitest'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { FocusController } from '#toolkit/tree/focus.ts'
import { TextController } from '#toolkit/views/text_input.tsx'
import { SearchTextField, StandardTextField } from './text_fields.tsx'

test('a field tells of every change of its text, and of nothing else', async () => {
  const controller = new TextController('x')
  const heard: string[] = []
  const { screen } = mountControl(
    <StandardTextField
      automationId="name"
      editingController={controller}
      initialText="abc"
      onChanged={text => heard.push(text)}
    />,
  )
  // The initial text replaces the controller's 'x', yet 'abc' is missing from `heard` below, as it
  // is set before the field starts listening.
  expect(controller.text).toBe('abc')
  // Moves the selection and leaves the text as it is, so it must add nothing to `heard`.
  controller.selection = { start: 0, end: 0 }
  await screen.type('name', 'ab')
  controller.text = 'by hand'
  expect(heard).toEqual(['a', 'ab', 'by hand'])
})

test('the clear button empties the field, then closes the keyboard, unless the owner objects', async () => {
  const focus = new FocusController()
  // Read anew at each tap, so the same mounted field can first be refused and later allowed.
  let mayClear = false
  const { screen, reports } = mountControl(
    <SearchTextField
      automationId="search"
      clearButtonAutomationId="clear"
      focusNode={focus}
      onClearFieldPressed={() => mayClear}
    />,
  )
  const text = () => (screen.byId('search').props.content as TextController).text
  await screen.type('search', 'blue')
  await screen.tap('clear')
  expect([text(), focus.hasFocus, reports]).toEqual(['blue', true, []])
  mayClear = true
  await screen.tap('clear')
  expect([text(), focus.hasFocus]).toEqual(['', true])
  // The text is already empty, so this tap gives up the focus.
  await screen.tap('clear')
  expect(focus.hasFocus).toBe(false)
  expect(reports).toEqual(['Text field clear button: pressed', 'Text field clear button: pressed'])
})

test('what is committed is reported, but nothing secret', async () => {
  const { screen, reports, show } = mountControl(null)
  const commit = async (props: object) => {
    // The key differs for each set of props, so each commit runs in a freshly mounted field.
    show(<StandardTextField key={JSON.stringify(props)} automationId="it" initialText="rock" {...props} />)
    await screen.submit('it')
  }
  await commit({})
  await commit({ onSubmitted: () => {} })
  await commit({ onSubmitted: () => {}, obscureText: true })
  // Two entries for three commits: the first one has no `onSubmitted` and is not logged.
  expect(reports).toEqual(["text field: value committed: 'rock'", "text field: value committed: '<hidden>'"])
})
