/*
 * Follows the addresses an `EngineEndpoint` gives the engine while the facts about the connection
 * change. A `BehaviorSubject` stands for the connection, and the fake engine notes each place it
 * is told.
 */
import { BehaviorSubject, map, skip } from 'rxjs'
import { expect, test } from 'vitest'
import { endpointToUseOf } from '#src/connectivity/network/answers/request_answers.ts'
import { type Facts, initialApp, initialConnection } from '#src/connectivity/network/facts.ts'
import { bindingOf } from '#src/connectivity/network/testing/test_connectivity.ts'
import { initialSession } from '#src/connectivity/session/session_records.ts'
import { EngineEndpoint } from './engine_endpoint.ts'

/**
 * Varies the server and the address it was last reached at, and leaves everything else at its
 * beginning.
 */
const factsOf = (coreId: string, lastSendTo: string | undefined): Facts => ({
  connection: { ...initialConnection, binding: bindingOf(coreId), lastSendTo },
  session: initialSession,
  app: initialApp,
  revision: 0,
  rootStarted: true,
})

test('the engine learns where its server is, and of no other one', () => {
  const facts = new BehaviorSubject(factsOf('mine', 'http://inside/'))
  // `skip(1)` leaves out the value a `BehaviorSubject` repeats on subscribing, so that only real
  // changes come through.
  const port = {
    read: <T>(reader: (facts: Facts) => T) => reader(facts.value),
    endpointToUseChanges: facts.pipe(map(endpointToUseOf), skip(1)),
  }
  const told: string[] = []
  const endpoint = new EngineEndpoint(port, { setSchemeExpansion: (_, place) => told.push(place) })
  endpoint.engineReady()
  facts.next(factsOf('mine', undefined))
  facts.next(factsOf('mine', 'http://outside/'))
  // Another server's address must not reach the engine, so the last entry below is 'api:' and not
  // this one.
  facts.next(factsOf('chosen since', 'http://elsewhere/'))
  endpoint.close()
  expect(told).toEqual(['http://inside/', 'api:', 'http://outside/', 'api:'])
})
