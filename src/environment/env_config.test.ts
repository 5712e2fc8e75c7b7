/*
 * Checks how settings are read from the environment, both given directly and loaded from the asset
 * with LUMO_ENVIRONMENT on top. The environment is shared by the module, so each test must leave
 * it unloaded.
 */
import { afterEach, expect, test } from 'vitest'
import { cloudAddress } from './cloud_addresses.ts'
import { EnvConfig, loadEnvironment, setEnvironment, TarnMobileEnvConfig } from './env_config.ts'

afterEach(() => {
  setEnvironment(undefined)
  delete process.env['LUMO_ENVIRONMENT']
})

test('switches know only "true" and "false", and fall back to what is usual', () => {
  setEnvironment({
    ENABLE_REMOTE_LOGGING: 'TRUE',
    ENABLE_LOCAL_LOGGING: 'TRUE',
    ENABLE_REMOTE_ERROR_REPORTING: 'false',
    SHOW_BRANCH_NAME: 'True',
    DEFAULT_LOG_LEVEL: 'fine',
  })
  // "TRUE" is neither word, so each switch takes its own fallback: on for remote logging, off for
  // local logging.
  expect(TarnMobileEnvConfig).toMatchObject({
    enableRemoteLogging: true,
    enableLocalLogging: false,
    enableRemoteErrorReporting: false,
    enableLocalErrorReporting: false,
    defaultLogLevel: 'fine',
  })
  expect(EnvConfig).toMatchObject({ showBranchName: false, displayVersion: '0', appName: '' })
  setEnvironment({ MACHINE_VERSION: '1234', DEFAULT_LOG_LEVEL: 'loud' })
  expect(EnvConfig).toMatchObject({ machineVersion: 1234, displayVersion: '1234' })
  setEnvironment({ MACHINE_VERSION: '12a' })
  // Without DISPLAY_VERSION the machine version is used, and its check for a whole number throws.
  expect(() => EnvConfig.displayVersion).toThrow(SyntaxError)
})

test('the file is needed first, and whoever starts the phone has the last word', async () => {
  // Holds only while nothing is loaded, which the clean-up after each test ensures.
  expect(() => EnvConfig.appName).toThrow('before the environment was loaded')
  process.env['LUMO_ENVIRONMENT'] = '{"SSO_BASE_URL": "https://sign-in.test", "COMMIT": "abc"}'
  await loadEnvironment()
  // The name comes from the asset, the commit from the variable.
  expect(EnvConfig).toMatchObject({ appName: 'Tarn Lumo', commit: 'abc' })
  expect(cloudAddress('SSO_BASE_URL')).toBe('https://sign-in.test')
  expect(cloudAddress('AUTH_SERVICE_BASE_URL')).toBe('https://auth.tarnhaus.example')
})
