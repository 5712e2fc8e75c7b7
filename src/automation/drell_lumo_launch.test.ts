/*
 * Checks where the startup settings of the automation server come from: the build's environment,
 * and over it what the launch channel answers while the gate for test devices is open. One test
 * goes through the cases in turn, and the mocked gate stays open from the second case on.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { MethodChannel } from '#platform/channels/method_channel.ts'
import { ChannelError } from '#platform/channels/operations.ts'
import { phoneControl } from '#platform/phone.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { drellLumoTestDeviceGate, resolveDrellLumoStartupDefines } from './drell_lumo_launch.ts'

givenTestApp({ DRELL_LUMO_PORT: '9500', DRELL_LUMO_BIND: 'lan' })
const channel = new MethodChannel('com.tarnhaus.tarn/drell_lumo_launch', phoneControl.messenger.otherEnd)
afterEach(() => channel.setHandler(undefined))

const token = 'y'.repeat(32)

test('whoever launches a test device says how its automation server runs', async () => {
  const answer = vi.fn<() => unknown>()
  channel.setHandler(answer)
  const build = { port: 9500, bind: 'lan' }
  expect(await resolveDrellLumoStartupDefines(true)).toMatchObject(build)
  // With the gate shut the channel isn't even asked, although the phone is passed as a test
  // device.
  expect(answer).not.toHaveBeenCalled()

  vi.spyOn(drellLumoTestDeviceGate, 'isOpen').mockImplementation(isTestDevice => isTestDevice)
  answer.mockReturnValueOnce({ DRELL_LUMO_PORT: '9600', DRELL_LUMO_BIND: 'near', DRELL_LUMO_TOKEN: token })
  // 'near' isn't taken as a bind, so the build's 'lan' stays while port and token are replaced.
  expect(await resolveDrellLumoStartupDefines(true)).toMatchObject({ port: 9600, bind: 'lan', token })
  answer.mockReturnValueOnce({ DRELL_LUMO_TOKEN: 'short' })
  expect(await resolveDrellLumoStartupDefines(true)).toMatchObject({ ...build, token: undefined })
  answer.mockRejectedValueOnce(new ChannelError('busy'))
  expect(await resolveDrellLumoStartupDefines(true)).toMatchObject(build)
  channel.setHandler(undefined)
  expect(await resolveDrellLumoStartupDefines(true)).toMatchObject(build)
})
