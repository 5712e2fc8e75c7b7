import { delay } from '#common/clock.ts'
import { touch } from '#toolkit/tree/injected_input.ts'
import type { ScreenTree } from '#toolkit/tree/screen_tree.ts'

export interface Point {
  x: number
  y: number
}

/** Those of people are much smaller. */
let nextPointer = 1_000_000

/** Goes down on this point and up again after a while. */
export async function press(tree: ScreenTree, point: Point, milliseconds = 0): Promise<void> {
  const pointer = nextPointer++
  const down = touch(tree, { kind: 'down', pointer, ...point, time: 0 })
  // A tap isn't waited for in between: a phone that is busy meanwhile would make a long press of it.
  if (milliseconds > 0) await down.then(() => delay(milliseconds))
  await Promise.all([down, touch(tree, { kind: 'up', pointer, ...point, time: milliseconds })])
}

const stepTime = 20

/** Moves along a straight line, and rests before it goes up, so that nothing glides on. */
export async function drag(
  tree: ScreenTree,
  from: Point,
  to: Point,
  { duration, rest = 0 }: { duration: number; rest?: number },
): Promise<void> {
  const pointer = nextPointer++
  const steps = Math.max(3, Math.ceil(duration / stepTime))
  await touch(tree, { kind: 'down', pointer, ...from, time: 0 })
  for (let step = 1; step <= steps; step++) {
    const part = step / steps
    await delay(duration / steps)
    const [x, y] = [from.x * (1 - part) + to.x * part, from.y * (1 - part) + to.y * part]
    await touch(tree, { kind: 'move', pointer, x, y, time: duration * part })
  }
  if (rest > 0) await delay(rest)
  await touch(tree, { kind: 'up', pointer, ...to, time: duration + rest })
}
