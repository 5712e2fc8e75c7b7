/*
 * Checks that AppInput holds back news until its start, merges it into the first state and then
 * reports real changes, and that a list of networks comes down to one type.
 */
import { expect, test } from 'vitest'
import type { NetworkKind } from '#platform/network_state/network_state.ts'
import { AppInput } from './app_input.ts'
import type { AppSnapshot } from './facts.ts'
import { networkTypeOf } from './network_type.ts'

test('what the application does is handed on from its start, early news included', () => {
  const heard: AppSnapshot[] = []
  const input = new AppInput(app => heard.push(app))
  input.onBackgroundTask(true)
  input.onCar(true)
  expect(heard).toEqual([])
  // The early onCar(true) wins over the carAttached false given here.
  input.start({ carAttached: false, lifecycle: undefined, playing: true })
  const started = {
    foreground: true,
    playing: true,
    carAttached: true,
    backgroundTask: true,
    requestWaits: false,
  }
  expect(heard).toEqual([started])
  // Neither call is heard: a live car event came before the late read, and 'inactive' still counts
  // as foreground, so the state stays equal.
  input.onLateCarRead(false)
  input.onLifecycle('inactive')
  expect(heard).toHaveLength(1)
  input.onLifecycle('hidden')
  expect(heard.at(-1)).toEqual({ ...started, foreground: false })
})

test.each<[NetworkKind[], string]>([
  [['wifi', 'mobile'], 'cellular'],
  [['ethernet', 'vpn'], 'wifi'],
  [['vpn'], 'none'],
])('the networks %s come down to %s', (kinds, expected) => {
  expect(networkTypeOf(kinds)).toBe(expected)
})
