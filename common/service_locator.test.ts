/*
 * Walks one `ServiceLocator` through nested scopes: an inner registration hides the outer one, and
 * popping disposes newest first and uncovers what lay below.
 */
import { expect, test } from 'vitest'
import { setFailureSink } from '#common/failures.ts'
import { ServiceLocator } from './service_locator.ts'

abstract class Player {
  abstract readonly name: string
}
class Settings {}

test('scopes lie over each other and dispose what was registered in them, newest first', async () => {
  const di = new ServiceLocator()
  const disposed: string[] = []
  const failures: string[] = []
  // Catches the names of failed disposals, which are reported and not thrown; the last line of the
  // test takes the sink away again.
  setFailureSink((_, what) => failures.push(what))
  di.registerSingleton(Player, { name: 'outer' })
  di.pushNewScope('core')
  di.registerSingleton(Player, { name: 'inner' }, ({ name }) => disposed.push(name))
  expect(() => di.registerSingleton(Player, { name: 'second' })).toThrow('Player is already registered')
  di.pushNewScope('more')
  // Looks up `Player` while being disposed, which works because the older scope `core` is still in
  // place.
  di.registerSingleton(Settings, new Settings(), async () => {
    disposed.push(`settings beside ${di.get(Player).name}`)
    throw new Error('no')
  })
  expect(await di.popScopesTill('core')).toBe(true)
  expect(disposed).toEqual(['settings beside inner', 'inner'])
  expect(failures).toEqual(['disposing of Settings'])
  expect(di.get(Player).name).toBe('outer')
  expect(di.isRegistered(Settings)).toBe(false)
  expect(() => di.get(Settings)).toThrow('Settings is not registered')
  expect(await di.popScopesTill('core')).toBe(false)
  setFailureSink(undefined)
})
