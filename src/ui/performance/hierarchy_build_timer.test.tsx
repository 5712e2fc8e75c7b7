/*
 * Shows the same text with the timer off and then on, and checks that the text comes through
 * either way while timings arrive only when it is on.
 */
import { expect, test } from 'vitest'
import { mount } from '#toolkit/testing/mount.tsx'
import { Text } from '#toolkit/views/basic.ts'
import { HierarchyBuildTimer } from './hierarchy_build_timer.tsx'

test('views are timed while that is switched on, and are the same without it', () => {
  const timings: unknown[][] = []
  const view = (text: string, isEnabled: boolean) => (
    <HierarchyBuildTimer name="row" isEnabled={isEnabled} onTiming={(...timing) => timings.push(timing)}>
      <Text>{text}</Text>
    </HierarchyBuildTimer>
  )
  const screen = mount(view('one', false))
  expect([screen.text, timings]).toEqual(['one', []])
  screen.show(view('two', true))
  screen.show(view('three', true))
  // How long a build takes varies, so any number will do; two builds while it is on give two
  // timings.
  const timing = ['row', expect.any(Number)]
  expect([screen.text, timings]).toEqual(['three', [timing, timing]])
})
