import { expect, test } from 'vitest'
import { mount } from '../testing/mount.tsx'
import { Text } from './basic.ts'
import { NavigatorKey, NavigatorView, Route } from './navigator.tsx'

test('smoke', async () => {
  const key = new NavigatorKey()
  const screen = mount(<NavigatorView navigatorKey={key} home={<Text>home</Text>} />)
  expect(screen.text).toBe('home')
  const result = key.current!.push(new Route<number>({ build: () => <Text>a</Text> }))
  await new Promise(r => setImmediate(r))
  expect(screen.text).toBe('homea')
  key.current!.pop(3)
  await new Promise(r => setImmediate(r))
  expect(screen.text).toBe('home')
  expect(await result).toBe(3)
})
