/*
 * Checks the way from typed text to an override: the parser, the name filter, and the panel that
 * puts both to use. The panel tests first give Bits something to show, then type and tap by
 * automation id, and read the outcome both from Bits and from the screen. Writes run
 * asynchronously, so settle comes between a write and the check of its result.
 */
import { expect, test } from 'vitest'
import { Double } from '#common/double.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { Bits } from '#src/bits/bits.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import type { TextController } from '#toolkit/views/text_input.tsx'
import { BitsInfo, fuzzyMatch } from './bits_info.tsx'
import { parseOverride } from './override_text.ts'

const app = givenTestApp()

// The detected value decides the type. With none, the text itself does: "12" becomes a number, but
// over a text it stays "12", and "2" over a Double becomes a Double.
test.each([
  ['TRUE', undefined, true],
  ['12', undefined, 12],
  ['1.5', undefined, new Double(1.5)],
  ['abc', undefined, 'abc'],
  ['12', 'a text', '12'],
  ['2', new Double(3), new Double(2)],
  ['-7', 3, -7],
  ['[1, "a"]', ['b'], [1, 'a']],
  ['{"a": 1}', {}, { a: 1 }],
])('%j over %j is %j', (text, detected, value) => {
  expect(parseOverride(text, detected)).toEqual(value)
})

// Text that does not fit the detected type is refused, not converted. Broken JSON such as "[" gets
// the same message as JSON of the wrong shape.
test.each([
  ['1.5', 3, 'int'],
  ['Infinity', new Double(3), 'double'],
  ['{}', [], 'a JSON list'],
  ['[', [], 'a JSON list'],
  ['[]', {}, 'a JSON map'],
])('%j over %j is refused', (text, detected, kind) => {
  expect(() => parseOverride(text, detected)).toThrow(`expected ${kind}`)
})

test('names are found by some of their letters', () => {
  // For "LDL" the letters are found at places 1, 9 and 14 of the name, counted from 0.
  expect(['LDL', 'ld', ''].map(filter => fuzzyMatch(filter, 'dl.local_disk.level'))).toEqual([
    true,
    true,
    true,
  ])
  // The l is at place 1 and no d comes after it.
  expect(fuzzyMatch('ld', 'dl')).toBe(false)
})

function showBits() {
  const { screen } = mountControl(
    <MainThemeProvider data={new LightThemeData()}>
      <NavigatorView
        home={
          <ScrollView>
            <BitsInfo />
          </ScrollView>
        }
      />
    </MainThemeProvider>,
  )
  return screen
}

test('a developer puts values over those of the service, and takes them back', async () => {
  // Seeds the stored cache: a.switch has a value and its type, b.number is only listed by name.
  // This must be done before Bits reads the storage.
  await app.preferences.setBool('BitsCache_a.switch', false)
  await app.preferences.setText('BitsCache_a.switch_type', 'bool')
  await app.preferences.setTexts('BitsCache_bits', ['BitsCache_a.switch', 'BitsCache_b.number'])
  await Bits.readBitsFromStorage()
  const screen = showBits()
  await screen.type('dev_panel_bits_filter', 'a.switch')
  await screen.tap('dev_panel_bit_override')
  await screen.tap('dev_panel_bit_override_true')
  await settle()
  expect(Bits.get('a.switch').value).toBe(true)

  await screen.type('dev_panel_bits_filter', 'b.number')
  // Looked up again at each use, so that it is the field as last rendered.
  const field = () => screen.byId('dev_panel_bit_override')
  await screen.type(field(), '7')
  await screen.submit(field())
  await settle()
  // Both overrides are counted although the filter shows one bit.
  expect([Bits.overrideOf('b.number'), screen.has(/overrides: 2/)]).toEqual([7, true])
  await screen.type(field(), 'seven')
  await screen.submit(field())
  // By now an int is detected for this bit, so "seven" is refused and the 7 stays. With nothing
  // detected it would pass as text.
  expect([Bits.overrideOf('b.number'), screen.has('expected int')]).toEqual([7, true])

  await screen.tap('Reset all')
  await settle()
  expect([Bits.get('a.switch').value, Bits.get('b.number').value]).toEqual([false, undefined])
  // The field is emptied and the message gone although only "Reset all" was tapped.
  expect([(field().props.content as TextController).text, screen.has('expected int')]).toEqual(['', false])
})

test('nothing can be put over a value that the application could not read', async () => {
  // Nothing is stored in this test. Asking for a bool and an int is what makes the types known to
  // the controls.
  Bits.get('a.switch').getBool(true)
  Bits.get('b.number').getInt(5)
  const screen = showBits()
  await screen.type('dev_panel_bits_filter', 'a.switch')
  await screen.tap('dev_panel_bit_override')
  await screen.tap('dev_panel_bit_override_false')
  await screen.type('dev_panel_bits_filter', 'b.number')
  await screen.type('dev_panel_bit_override', 'on')
  await screen.submit('dev_panel_bit_override')
  await settle()
  // An override of false counts as one; only undefined means that there is none.
  expect([Bits.overrideOf('a.switch'), Bits.overrideOf('b.number')]).toEqual([false, undefined])
  expect(screen.has('expected int')).toBe(true)
})
