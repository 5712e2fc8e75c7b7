/*
 * Checks that the slider keeps the place it was dragged to, and reports it once, while its owner
 * still passes the old value, and that a new value moves it.
 */
import { expect, test } from 'vitest'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { DiscreteNodeSlider } from './discrete_node_slider.tsx'

test('it stays where the finger left it until its owner has another value', async () => {
  const heard: string[] = []
  const slider = (value: string) => (
    <DiscreteNodeSlider
      value={value}
      values={['lossy', 'cd', 'original']}
      onChange={value => heard.push(value)}
      onChangeEnd={value => heard.push(`${value}!`)}
      accessibilityLabel="Quality"
      automationId="quality"
    />
  )
  const { screen, reports, show } = mountControl(slider('cd'))
  const part = () => screen.byId('quality_slider')
  expect(part().props.value).toBe(1)
  await screen.fire(part(), 'onValueChange', 2)
  await screen.fire(part(), 'onSlidingComplete', 2)
  expect([part().props.value, heard, reports]).toEqual([
    2,
    ['original', 'original!'],
    ['Discrete node slider: original'],
  ])
  // `indexOf` gives -1 for a value outside the list, and the slider shows that as place 0.
  show(slider('unknown'))
  expect(part().props.value).toBe(0)
})
