import { expect, test } from 'vitest'
import { type NetworkKind, NetworkStateStandIn } from '#platform/network_state/network_state.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { givenServer } from '../testing/test_server.ts'
import { DrellLumoNetwork } from './drell_lumo_network.ts'

givenTestApp()
let phoneNetwork: NetworkStateStandIn
let network: DrellLumoNetwork
let heard: NetworkKind[]

const phone = givenServer(() => {
  phoneNetwork = new NetworkStateStandIn()
  network = new DrellLumoNetwork(phoneNetwork)
  heard = []
  network.changes.subscribe(([kind]) => heard.push(kind!))
  return [network]
})
const pretend = (type: string) => phone.ask('POST', '/network', { type })
const reset = () => phone.ask('POST', '/network/reset')

test('the application takes a pretended network for its own, until it is told of the real one', async () => {
  expect(await pretend('cellular')).toEqual([200, { fake: 'cellular' }])
  await pretend('cellular')
  phoneNetwork.report('ethernet')
  expect([heard, await network.check()]).toEqual([['mobile'], ['mobile']])
  expect(await reset()).toEqual([200, { fake: null }])
  phoneNetwork.report('none')
  expect([heard, await network.check()]).toEqual([['mobile', 'ethernet', 'none'], ['none']])

  await pretend('wifi')
  await phone.server.stop()
  expect([heard.slice(3), await network.check()]).toEqual([['wifi', 'none'], ['none']])
})

test.each(['{"type":"ethernet"}', '', '[]'])('the wish for %s is refused', async body => {
  const message = 'body must be {"type": one of wifi, cellular, none}'
  expect(await phone.ask('POST', '/network', body)).toEqual([400, { error: 'BadRequest', message }])
  expect(heard).toEqual([])
})

test('a phone that is slow to say which network it is on, or cannot, overrules nobody', async () => {
  await pretend('none')
  const answer = Promise.withResolvers<NetworkKind[]>()
  phoneNetwork.answer.giveBy(() => answer.promise)
  const resetting = network.dropFakeAndReportOsNetwork()
  await pretend('cellular')
  answer.resolve(['wifi'])
  expect([await resetting, heard]).toEqual([true, ['none', 'mobile']])

  phoneNetwork.answer.fail(new Error('no'))
  expect(await reset()).toMatchObject([500, { error: 'Internal', fake: null }])
  expect(heard).toEqual(['none', 'mobile'])
})
