/*
 * Checks how the end of a motion reaches its owner when the page tells of it, when only the clock
 * does, and when the word is of an older motion. The clock is a virtual one, so the tests step
 * over the waiting time themselves.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { FakePage } from '../testing/fake_page.ts'
import { type MountedView, mount } from '../testing/mount.tsx'
import { Text } from './basic.ts'
import { Moving } from './moving.tsx'
import { Swapper } from './swapper.tsx'

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
afterEach(() => time.restore())

function withPage(screen: MountedView): MountedView {
  screen.tree.connect(new FakePage(screen.tree))
  return screen
}

test('a swapped content stays until it has left, or until the clock says that it must have', async () => {
  const show = (text: string, key = text) => (
    <Swapper transition={{ away: { opacity: 0 }, duration: 200 }}>
      <Text key={key}>{text}</Text>
    </Swapper>
  )
  const screen = withPage(mount(show('a')))
  // The same key as before: the text changes in place, and nothing leaves.
  screen.show(show('A', 'a'))
  expect(screen.text).toBe('A')
  screen.show(show('b'))
  expect(screen.text).toBe('Ab')
  await screen.fire(screen.byText('A'), 'onMoved', 'reverse')
  expect(screen.text).toBe('b')
  // Nobody tells the end for `b` and `c`, so both stay until the clock has run.
  screen.show(show('c'))
  screen.show(show('d'))
  expect(screen.text).toBe('bcd')
  await time.advance(2000)
  expect(screen.text).toBe('d')
})

test('the end of a motion is told once, whoever knows of it first, and not that of an older one', async () => {
  let ends = 0
  const show = (opacity: number) => (
    <Moving testID="box" motion={{ duration: 300 }} style={{ opacity }} onMoved={() => ends++} />
  )
  const screen = withPage(mount(show(0)))
  // An equal style keeps the number at 1 and starts no motion, so waiting brings no end.
  screen.show(show(0))
  const end = (motionNumber: number) => screen.fire(screen.byId('box'), 'onMotionEnd', motionNumber)
  await time.advance(2000)
  expect(ends).toBe(0)
  screen.show(show(0.5))
  // This style has number 3, so the page's word on number 2 comes too late to count.
  screen.show(show(1))
  await end(2)
  expect(ends).toBe(0)
  await end(3)
  // The page has told this end already; the clock must not tell it again.
  await time.advance(2000)
  expect(ends).toBe(1)
  screen.show(show(0))
  await time.advance(2000)
  expect(ends).toBe(2)
})
