import { environmentValue } from '#src/app/env_config.ts'
import { Bits } from '#src/bits/bits.ts'

/** The services that a sign-in needs. */
export const labEndpoints = {
  ssoBase: { key: 'SSO_BASE_URL', label: 'SSO code verification' },
  ssoLogin: { key: 'SSO_LOGIN_URL', label: 'SSO login webpage' },
  accountsServer: { key: 'ACCOUNTS_SERVER_BASE_URL', label: 'Accounts server' },
  authService: { key: 'AUTH_SERVICE_BASE_URL', label: 'Auth service' },
  tarnMobileService: { key: 'TARN_MOBILE_SERVICE_BASE_URL', label: 'tarnservice' },
} as const
export type LabEndpoint = keyof typeof labEndpoints

export const ConnectionLab = {
  /** Where the service is by the environment; none where that doesn't say. */
  resolve: (endpoint: LabEndpoint): string | undefined =>
    environmentValue(labEndpoints[endpoint].key)?.trim() || undefined,

  /** Whether developers are offered the lab. */
  get isUnlocked(): boolean {
    return Bits.get('tarnmobile.connection_lab.enabled').value === true
  },
}
