import { Bits } from '#src/bits/bits.ts'

/** The services that a sign-in needs, by their keys in the environment, as developers are shown them. */
export const labEndpoints = {
  SSO_BASE_URL: 'SSO code verification',
  SSO_LOGIN_URL: 'SSO login webpage',
  ACCOUNTS_SERVER_BASE_URL: 'Accounts server',
  AUTH_SERVICE_BASE_URL: 'Auth service',
  TARN_MOBILE_SERVICE_BASE_URL: 'tarnservice',
} as const

/** Whether developers are offered to see where these services are. */
export const connectionLabUnlocked = (): boolean =>
  Bits.get('tarnmobile.connection_lab.enabled').value === true
