/*
 * Mounts a memoized component whose function is named TrackRow and checks that the element it
 * returns carries that name and key, while the text within, cut off by the row's element, has no
 * key.
 */
import { memo, type ReactNode } from 'react'
import { expect, test } from 'vitest'
import { mount } from '../testing/mount.tsx'
import { Text, View } from '../views/basic.ts'

const Row = memo(function TrackRow({ children }: { children: ReactNode }) {
  return (
    <View testID="row">
      <Text testID="title">{children}</Text>
    </View>
  )
})

test('an element knows the component that has made it, and the key that it was given', () => {
  const screen = mount(
    <View>
      <Row key="a">Aria</Row>
    </View>,
  )
  expect(screen.byId('row')).toMatchObject({ name: 'TrackRow', key: 'a' })
  expect(screen.byId('title')).toMatchObject({ name: 'text', key: undefined })
})
