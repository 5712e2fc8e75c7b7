import type { Preferences } from '#platform/preferences/preferences.ts'
import { Bits } from '#src/bits/bits.ts'
import { type CloudEndpoints, cloudAddress, cloudEndpoints } from '#src/environment/cloud_addresses.ts'
import { environmentValue } from '#src/environment/env_config.ts'
import { Logger } from '#src/logging/logger.ts'

/** The services that a sign-in needs: their keys in the environment, and what developers call them. */
export const labEndpoints = {
  ssoBase: { key: 'SSO_BASE_URL', label: 'SSO code verification' },
  ssoLogin: { key: 'SSO_LOGIN_URL', label: 'SSO login webpage' },
  accountsServer: { key: 'ACCOUNTS_SERVER_BASE_URL', label: 'Accounts server' },
  authService: { key: 'AUTH_SERVICE_BASE_URL', label: 'Auth service' },
  tarnMobileService: { key: 'TARN_MOBILE_SERVICE_BASE_URL', label: 'tarnservice' },
} as const
export type LabEndpoint = keyof typeof labEndpoints

type LabEndpointSource = 'override' | 'dotenv' | 'hardcodedDefault'

const logger = Logger.named('ConnectionLab')

/** Decides where the sign-in services are. */
export const ConnectionLab = {
  /** What a developer says, which wins over the environment. There is no setting for it. */
  overrides: new Map<LabEndpoint, string>(),

  /** Where the address comes from, and the address; none when the service is where this build expects it. */
  tierOf(endpoint: LabEndpoint, configured?: string): [source: LabEndpointSource, value?: string] {
    const override = ConnectionLab.overrides.get(endpoint)?.trim()
    if (override) return ['override', override]
    const value = configured?.trim()
    return value ? ['dotenv', value] : ['hardcodedDefault']
  },

  /** From what the environment says. None when the service is where this build expects it. */
  resolve(endpoint: LabEndpoint, configured?: string): string | undefined {
    const [source, value] = ConnectionLab.tierOf(endpoint, configured)
    if (source === 'override')
      logger.warning(`Connection Lab override in effect: ${labEndpoints[endpoint].key} -> ${value}`)
    return value
  },

  addressOf(endpoint: LabEndpoint): string {
    const { key } = labEndpoints[endpoint]
    return ConnectionLab.resolve(endpoint, environmentValue(key)) ?? cloudAddress(key)
  },

  /** Where all of the maker's services are. */
  cloudEndpoints: (): CloudEndpoints => ({
    ...cloudEndpoints(),
    mobileService: ConnectionLab.addressOf('tarnMobileService'),
    authService: ConnectionLab.addressOf('authService'),
    accountsServer: ConnectionLab.addressOf('accountsServer'),
    ssoBase: ConnectionLab.addressOf('ssoBase'),
  }),
}

export const connectionLabUnlockedBit = 'tarnmobile.connection_lab.enabled'

/** Whether developers are offered the lab. */
export const connectionLabUnlocked = (): boolean => Bits.get(connectionLabUnlockedBit).value === true

/** Runs before the first connection, and whenever the remote values change. As nobody can set overrides, none have to go. */
export const enforceConnectionLabLockBeforeConnection = (
  _preferences: Preferences,
  _options?: { readonly openInDebug?: boolean },
): Promise<void> => Promise.resolve()
