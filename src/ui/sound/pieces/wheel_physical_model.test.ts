/*
 * Runs the wheel on a virtual clock to see when it reports that it has come to rest.
 */
import { afterEach, expect, test } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { WheelPhysicalModel } from './wheel_physical_model.ts'

const time = new VirtualClock()
afterEach(() => time.restore())

test('a pushed wheel comes to rest by itself, unless it is held or pushed again', async () => {
  time.install()
  const wheel = new WheelPhysicalModel()
  const heard: string[] = []
  const push = (name: string) =>
    wheel.initiateRotation(10, { onRotationComplete: angle => heard.push(`${name} ${angle.toFixed(2)}`) })
  push('first')
  await time.advance(1000)
  push('second')
  // A tenth of the speed is left after each second, so it drops below 0.002 about 2.7 seconds
  // after the second push, which started the count anew.
  await time.advance(2600)
  expect([wheel.isRotating, heard]).toEqual([true, []])
  await time.advance(200)
  // The angle is 10 × 0.998 / ln 10, about 4.33 radians.
  expect([wheel.isRotating, heard]).toEqual([false, ['second 4.33']])
  push('third')
  wheel.stopRotation()
  await time.advance(5000)
  expect(heard).toHaveLength(1)
})
