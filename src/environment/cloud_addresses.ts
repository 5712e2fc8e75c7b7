import { environmentValue } from './env_config.ts'

/** The maker's services, by their keys in the environment, which may say that one is somewhere else. */
const builtIn = {
  TARN_MOBILE_SERVICE_BASE_URL: 'https://mobile.tarnhaus.example/2/',
  AUTH_SERVICE_BASE_URL: 'https://auth.tarnhaus.example',
  ACCOUNTS_SERVER_BASE_URL: 'https://accounts.tarnhaus.example',
  SSO_BASE_URL: 'https://login.tarnhaus.example',
  /** The page on which people sign in. */
  SSO_LOGIN_URL: 'https://links.tarnhaus.example/Tarn/account-login',
  MESSAGING_SERVICE_BASE_URL: 'https://messaging.tarnhaus.example/2/api',
  CLOUD_SYNC_SERVICE_BASE_URL: 'https://sync.tarnhaus.example',
  BITS_SERVICE_BASE_URL: 'https://bits.tarnhaus.example/1/q/',
  ANALYTICS_SERVICE_BASE_URL: 'https://analytics.tarnhaus.example/1',
  BUG_REPORTING_SERVICE_BASE_URL: 'https://bugs.tarnhaus.example',
  DEVICE_MAP_SERVICE_BASE_URL: 'https://devices.tarnhaus.example',
  PUSH_MANAGER_SERVICE_BASE_URL: 'https://push.tarnhaus.example',
  /** Logs of this phone go nowhere else. */
  SUPPORT_UPLOAD_ORIGIN: 'https://support.tarnhaus.example',
}

export const cloudAddress = (key: keyof typeof builtIn): string =>
  environmentValue(key)?.trim() || builtIn[key]

const domain = 'tarnhaus.example'

/** Whether one of the maker's services is there, or may come to be. */
export function isOfCloud({ host, hostname }: URL): boolean {
  const services = Object.keys(builtIn).map(key => URL.parse(cloudAddress(key as keyof typeof builtIn)))
  return `.${hostname}`.endsWith(`.${domain}`) || services.some(service => service?.host === host)
}

/** Where the maker's services are. */
export interface CloudEndpoints {
  /** With a slash at its end. */
  readonly mobileService: string
  readonly authService: string
  readonly accountsServer: string
  readonly ssoBase: string
  readonly messagingService: string
  readonly cloudSyncService: string
  readonly bitsService: string
  readonly analyticsService: string
  readonly bugReportingService: string
}

export const cloudEndpoints = (): CloudEndpoints => ({
  mobileService: cloudAddress('TARN_MOBILE_SERVICE_BASE_URL'),
  authService: cloudAddress('AUTH_SERVICE_BASE_URL'),
  accountsServer: cloudAddress('ACCOUNTS_SERVER_BASE_URL'),
  ssoBase: cloudAddress('SSO_BASE_URL'),
  messagingService: cloudAddress('MESSAGING_SERVICE_BASE_URL'),
  cloudSyncService: cloudAddress('CLOUD_SYNC_SERVICE_BASE_URL'),
  bitsService: cloudAddress('BITS_SERVICE_BASE_URL'),
  analyticsService: cloudAddress('ANALYTICS_SERVICE_BASE_URL'),
  bugReportingService: cloudAddress('BUG_REPORTING_SERVICE_BASE_URL'),
})
