/*
 * Checks that work started through `useWork` isn't started again while it goes on.
 */
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { useWork } from './deeds.ts'
import { PanelButton } from './panel_button.tsx'

test('two taps in place of one begin one piece of work, and a later one the next', async () => {
  // Each start of the work leaves its resolver here: the length counts the starts, and calling an
  // entry ends that piece of work.
  const ends: (() => void)[] = []
  function Worker() {
    const [goesOn, begin] = useWork('testing', () => new Promise(resolve => ends.push(resolve)))
    return <PanelButton onTap={begin}>{goesOn ? 'Busy' : 'Begin'}</PanelButton>
  }
  const { screen } = mountControl(<Worker />)
  const { id } = screen.all(({ props }) => props.accessibilityRole === 'button')[0]!
  const press = { id, name: 'onPress' }
  // Both presses come in one batch, so the second doesn't depend on the button already showing
  // "Busy".
  screen.tree.receive({ type: 'events', events: [press, press] })
  await settle()
  expect([ends.length, screen.has('Busy')]).toEqual([1, true])
  ends[0]!()
  await settle()
  await screen.tap('Begin')
  expect(ends).toHaveLength(2)
})
