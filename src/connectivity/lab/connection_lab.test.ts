import { afterEach, expect, test, vi } from 'vitest'
import { Bits } from '#src/bits/bits.ts'
import { setEnvironment } from '#src/environment/env_config.ts'
import { Logger } from '#src/logging/logger.ts'
import { ConnectionLab, connectionLabUnlocked, connectionLabUnlockedBit } from './connection_lab.ts'

afterEach(() => {
  setEnvironment(undefined)
  ConnectionLab.overrides.clear()
  vi.restoreAllMocks()
})

test('a sign-in service is where a developer says, else the environment, else this build', () => {
  const lines: string[] = []
  vi.spyOn(Logger.named('ConnectionLab'), 'warning').mockImplementation(line => void lines.push(String(line)))
  setEnvironment({ SSO_BASE_URL: ' \t', AUTH_SERVICE_BASE_URL: ' https://auth.test ' })
  expect(ConnectionLab.tierOf('ssoBase', ' \t')).toEqual(['hardcodedDefault'])
  expect(ConnectionLab.tierOf('authService', ' https://auth.test ')).toEqual(['dotenv', 'https://auth.test'])
  expect(ConnectionLab.cloudEndpoints()).toMatchObject({
    ssoBase: 'https://login.tarnhaus.example',
    authService: 'https://auth.test',
  })
  expect(lines).toEqual([])
  ConnectionLab.overrides.set('authService', 'https://lab.test')
  expect(ConnectionLab.addressOf('authService')).toBe('https://lab.test')
  expect(lines).toEqual(['Connection Lab override in effect: AUTH_SERVICE_BASE_URL -> https://lab.test'])
})

test.each([
  [true, true],
  ['true', false],
  [undefined, false],
])('the remote value %j opens it: %j', (value, opens) => {
  vi.spyOn(Bits, 'get').mockImplementation(
    name => ({ value: name === connectionLabUnlockedBit && value }) as never,
  )
  expect(connectionLabUnlocked()).toBe(opens)
})
