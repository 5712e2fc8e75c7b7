/*
 * Checks two setting pieces on mounted controls: an option row that reports a toggle only while
 * modification is allowed, and a swipeable row that asks its option before it goes. Both tests
 * gather callbacks in `heard` and change one condition halfway, so that the same mounted control
 * shows both outcomes.
 */
import { expect, test } from 'vitest'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { Text } from '#toolkit/views/basic.ts'
import { ReorderableOptionItem } from './reorderable_options.tsx'
import { HorizontalSwipeableOptionContainer } from './swipeable_option.tsx'

test('an option that may not be changed keeps its value', async () => {
  const heard: boolean[] = []
  const item = (allowModification: boolean) => (
    <ReorderableOptionItem
      title="Reviews"
      isOn
      allowModification={allowModification}
      onToggle={value => heard.push(value)}
      automationId="option"
    />
  )
  const { screen, show } = mountControl(item(false))
  await screen.tap('option_toggle')
  expect(heard).toEqual([])
  show(item(true))
  await screen.tap('option_toggle')
  // `isOn` stays true throughout, so the tap asks for the opposite, false.
  expect(heard).toEqual([false])
})

test('a swiped row asks the option of its side, and does what that is for once it has gone', async () => {
  const heard: string[] = []
  let mayGo: boolean | undefined = false
  const option = (name: string) => ({
    colorId: '',
    icon: <Text>{name}</Text>,
    onConfirm: async () => mayGo,
    onSelect: () => heard.push(name),
  })
  const { screen } = mountControl(
    <HorizontalSwipeableOptionContainer leadingOption={option('keep')} trailingOption={option('remove')}>
      <Text>row</Text>
    </HorizontalSwipeableOptionContainer>,
  )
  await screen.swipe('row', 'end')
  expect([heard, screen.has('row')]).toEqual([[], true])
  // No answer is as good as a yes here. A swipe towards the end belongs to the leading option,
  // hence `keep`.
  mayGo = undefined
  await screen.swipe('row', 'end')
  expect([heard, screen.has('row')]).toEqual([['keep'], false])
})
