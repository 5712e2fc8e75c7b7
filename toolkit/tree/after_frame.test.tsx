/*
 * Follows one counter through four taps to show when callbacks given to `afterFrame` run: with no
 * page connected, with a page that reports its layout, with one that disconnects first, and after
 * the view is unmounted.
 */
import { useState } from 'react'
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import type { ToPage } from '../protocol.ts'
import { mount } from '../testing/mount.tsx'
import { Pressable, Text } from '../views/basic.ts'
import { useViewContext } from './view_context.ts'

test('work after a frame runs when the page has laid out what changed, ahead of a later tap', async () => {
  const heard: string[] = []
  const Counter = () => {
    const context = useViewContext()
    const [taps, setTaps] = useState(0)
    const press = () => {
      heard.push(`tap ${taps}`)
      setTaps(taps + 1)
      // The callback keeps the `taps` of the render that was pressed, so its number matches that
      // of its tap.
      context.afterFrame(() => heard.push(`laid out ${taps}`))
    }
    return (
      <Pressable ref={context.ref} testID="counter" onPress={press}>
        <Text>{taps}</Text>
      </Pressable>
    )
  }
  const screen = mount(<Counter />)
  await screen.tap('counter')
  expect(heard.splice(0)).toEqual(['tap 0', 'laid out 0'])

  const sent: ToPage['type'][] = []
  const page = { send: ({ type }: ToPage) => void sent.push(type) }
  screen.tree.connect(page)
  await screen.tap('counter')
  expect([heard.splice(0), sent]).toEqual([['tap 1'], ['state', 'commit', 'layOut']])
  screen.tree.receive({ type: 'laidOut' })
  expect(heard.splice(0)).toEqual(['laid out 1'])

  // A page that goes doesn't keep it waiting, and a view that goes doesn't hear of it any more.
  await screen.tap('counter')
  screen.tree.disconnect(page)
  await settle()
  expect(heard.splice(0)).toEqual(['tap 2', 'laid out 2'])
  screen.tree.connect(page)
  await screen.tap('counter')
  screen.unmount()
  // The layout is reported after the unmount, so 'laid out 3' must not follow.
  screen.tree.receive({ type: 'laidOut' })
  expect(heard).toEqual(['tap 3'])
})
