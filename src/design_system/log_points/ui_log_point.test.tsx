/*
 * Mounts controls below nested log points, taps them and compares the lines handed to the user
 * input logger. A tap runs the handler of the control, which looks up the nearest inherited
 * diagnostics; those of a log point put the names around it in front of the report. The tests
 * share one spy on the logger, so its recorded calls are cleared after each test, and also in the
 * middle of one that starts a second scenario.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { Loggers } from '#src/logging/logging_category.ts'
import { mount } from '#toolkit/testing/mount.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable } from '#toolkit/views/basic.ts'
import { inputDiagnosticsKey, reportInput, UiLogPoint, UiLogPointBuilder } from './ui_log_point.tsx'

/**
 * The empty implementation keeps the logger itself from running. Clearing the spy drops its
 * recorded calls but leaves this implementation in place, so it has to be installed just once.
 */
const info = vi.spyOn(Loggers.userInput, 'info').mockImplementation(() => {})
afterEach(() => info.mockClear())
/**
 * Reads the first argument of each recorded call, in call order. It is evaluated anew each time,
 * so call it after the taps have been awaited.
 */
const lines = () => info.mock.calls.map(([line]) => line)

function Switch() {
  // The context belongs to the place where the switch sits in the tree, so the report goes to the
  // closest diagnostics above it: a log point, a silencing value, or nothing.
  const context = useViewContext()
  return <Pressable testID="switch" onPress={() => reportInput(context, 'switch', 'toggled: true')} />
}

test('what is done to a control is logged with the names around it', async () => {
  // The names are spread over three levels on purpose. Page, section and item are inherited,
  // whereas a sub-item name holds for its own log point alone; that is why "Favorite button"
  // appears in no expected line, although it encloses the switch.
  const inPage = (page: string, control = <Switch />) => (
    <UiLogPoint pageName={page} sectionName="Core status">
      <UiLogPoint subItemDescription="Favorite button">
        <UiLogPoint itemDescription="Remote access">{control}</UiLogPoint>
      </UiLogPoint>
    </UiLogPoint>
  )
  const screen = mount(inPage('Settings'))
  await screen.tap('switch')
  // Shows the same tree with another page name. A log point keeps one diagnostics object across
  // renders and rewrites the path that its receivers read, so the second tap must log "Setup page"
  // and not the name from the first render.
  screen.show(inPage('Setup'))
  await screen.tap('switch')
  expect(lines()).toEqual([
    'Settings page / Core status section / Remote access -> General Type: switch - toggled: true',
    'Setup page / Core status section / Remote access -> General Type: switch - toggled: true',
  ])

  // Drops the two lines checked above, so that the empty result expected below speaks for the
  // silenced views alone.
  info.mockClear()
  // An empty diagnostics value hides the receivers of the log points further up. The lookup stops
  // at this nearest value, finds no `receiveString` and reports nothing.
  const silenced = (
    <Inherited of={inputDiagnosticsKey} value={{}}>
      <Switch />
    </Inherited>
  )
  // Two ways to have no receiver: diagnostics without any receiving function, and a switch with no
  // diagnostics above it at all. A tap must get through both without an error and without a line.
  for (const view of [inPage('Settings', silenced), <Switch key="bare" />]) {
    screen.show(view)
    await screen.tap('switch')
  }
  expect(lines()).toEqual([])
})

test('lines leave out what nobody named', async () => {
  const screen = mount(
    <UiLogPoint itemDescription="">
      <UiLogPointBuilder
        sectionName="Footer"
        builder={context => (
          <Pressable testID="inner" onPress={() => reportInput(context, 'card', 'pressed')} />
        )}
      />
      <UiLogPointBuilder
        builder={context => (
          <Pressable
            testID="plain"
            onPress={() => {
              // The builder's context lies below the log point that `UiLogPointBuilder` creates,
              // so diagnostics are present and the assertion holds. The receivers are closures
              // that don't use `this`, so they may be taken out of their object.
              const { receiveInt, receiveDouble, receiveString } = context.read(inputDiagnosticsKey)!
              receiveString?.({ value: 'tap', id: '7' })
              receiveInt?.({ value: 3, description: 'counter' })
              // `receiveDouble` wraps the number in a `Double` before it becomes text, so 3 is
              // logged as "3.0", while `receiveInt` above turns the same 3 into "3". With neither
              // identifier nor description, the value stands alone, without a dash.
              receiveDouble?.({ value: 3 })
            }}
          />
        )}
      />
    </UiLogPoint>,
  )
  await screen.tap('inner')
  await screen.tap('plain')
  // Only undefined names are filtered out. The blank item name is defined, so below "Footer" it
  // still gets its separator, which leaves two spaces before the arrow. Where it is the sole name,
  // the whole path is blank and the arrow is dropped too, so the other three lines start with the
  // report itself.
  expect(lines()).toEqual([
    'Footer section /  -> General Type: card - pressed',
    'Identifier: 7 - tap',
    'General Type: counter - 3',
    '3.0',
  ])
})
