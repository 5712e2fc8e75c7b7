/*
 * Plays the phone's side of the channel and checks what `CarConnection` answers when the phone has
 * no handler, sends something that is no boolean, or throws.
 */
import { expect, test } from 'vitest'
import { carChannels } from '#platform/car/car_channels.ts'
import { MethodChannel } from '#platform/channels/method_channel.ts'
import { phoneControl } from '#platform/phone.ts'
import { CarConnection } from './car_connection.ts'

test('a phone that can’t say whether there is a car is taken at its last word', async () => {
  const native = new MethodChannel(carChannels.connection, phoneControl.messenger.otherEnd)
  // Without a handler the answer is the initial false.
  native.setHandler(undefined)
  const connection = new CarConnection()
  expect(await connection.isConnected(), 'no car service').toBe(false)
  const heard: boolean[] = []
  const listening = connection.changes.subscribe(isConnected => heard.push(isConnected))
  await native.invoke('carConnectionChanged', true)
  await native.invoke('carConnectionChanged', 'perhaps')
  await native.invoke('somethingElse')
  native.setHandler(() => 'perhaps')
  expect(await connection.isConnected()).toBe(true)
  listening.unsubscribe()
  // Nobody subscribes any more, yet the handler stays and stores the false; `heard` keeps its
  // single entry.
  await native.invoke('carConnectionChanged', false)
  native.setHandler(() => {
    throw new Error('not now')
  })
  expect(await connection.isConnected()).toBe(false)
  expect(heard).toEqual([true])
})
