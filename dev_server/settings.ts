import { randomBytes } from 'node:crypto'
import { z } from 'zod'
import { newBoxKeys } from '#common/boxes.ts'
import { random } from '#common/random.ts'
import { authoritySchema, createAuthority } from './authority.ts'

const hexKey = z.string().regex(/^[0-9a-f]{64}$/)
const keyPair = z.object({ publicKey: hexKey, privateKey: hexKey })

/** The secrets that the cloud and the phone share, each as the build configuration carries it. */
export const keysSchema = z.object({
  /** Names the application to the cloud. */
  clientId: z.string().regex(/^[0-9a-f]{32}$/),
  /** Names the application at the sign-in page. */
  signInClientId: z.uuid(),
  signingKey: hexKey,
  keypairSender: keyPair,
  keypairRecipient: keyPair,
  entitlementSender: keyPair,
  bugReportingToken: z.string(),
  authority: authoritySchema,
})
export type Keys = z.infer<typeof keysSchema>

export async function createKeys(): Promise<Keys> {
  const pair = () => {
    const { publicKey, secretKey } = newBoxKeys()
    return { publicKey: publicKey.toString('hex'), privateKey: secretKey.toString('hex') }
  }
  return {
    clientId: randomBytes(16).toString('hex'),
    signInClientId: random.uuid(),
    signingKey: randomBytes(32).toString('hex'),
    keypairSender: pair(),
    keypairRecipient: pair(),
    entitlementSender: pair(),
    bugReportingToken: randomBytes(24).toString('base64url'),
    authority: await createAuthority(),
  }
}

export interface Account {
  userId: string
  email: string
  password: string
  firstName: string
  lastName: string
}

export interface MusicServerSettings {
  coreId: string
  name: string
  /** How large its library is: the demo library alone, or that many tracks, most of them without sound. */
  tracks?: number
}

export interface Settings {
  /** Keeps keys, accounts and what clients change here; nothing outlives the process without it. */
  folder?: string
  /** The cloud's http listener; its https listener and the music servers follow. 0 takes free ports. */
  port: number
  /** Whether the phone is given the cloud's https addresses, as in real life, or its http ones. */
  secure: boolean
  accounts: Account[]
  musicServers: MusicServerSettings[]
}

export const defaultSettings: Settings = {
  port: 0,
  secure: true,
  accounts: [
    {
      userId: '5f0c1a52-7d4e-4a63-9b1f-2f6f1b8f3c11',
      email: 'ada@tarn.test',
      password: process.env.DEV_SERVER_PASSWORD ?? 'lumo',
      firstName: 'Ada',
      lastName: 'Lindqvist',
    },
  ],
  musicServers: [{ coreId: 'c6b0f2de-91a3-4f0e-8a57-3d2b7e64a901', name: 'Living Room' }],
}

/** Where the services of a running server are. */
export interface Addresses {
  /** The cloud's http address, without a slash at its end. */
  http: string
  https: string
  /** One a music server, each ending in a slash. */
  endpoints: string[]
}

/** What the phone's environment file says about the maker's services; the build's own facts are not among it. */
export function phoneEnvironment({ http, https }: Addresses, keys: Keys, secure: boolean) {
  const cloud = secure ? https : http
  return {
    SSO_BASE_URL: cloud,
    // A browser opens these, and browsers don't know our authority.
    SSO_LOGIN_URL: `${http}/account-login`,
    LINK_SERVICE_BASE_URL: http,
    HELP_CENTRE_BASE_URL: http,
    LINK_SHARING_BASE_URL: `${http}/shared/`,
    ACCOUNTS_SERVER_BASE_URL: cloud,
    AUTH_SERVICE_BASE_URL: cloud,
    TARN_MOBILE_SERVICE_BASE_URL: `${cloud}/2/`,
    MESSAGING_SERVICE_BASE_URL: `${cloud}/2/api`,
    BUG_REPORTING_TOKEN: keys.bugReportingToken,
    // The application's fixed addresses and build keys.
    CLOUD_SYNC_SERVICE_BASE_URL: cloud,
    BITS_SERVICE_BASE_URL: `${cloud}/1/q/`,
    ANALYTICS_SERVICE_BASE_URL: `${cloud}/1`,
    BUG_REPORTING_SERVICE_BASE_URL: https,
    DEVICE_MAP_SERVICE_BASE_URL: cloud,
    PUSH_MANAGER_SERVICE_BASE_URL: cloud,
    SUPPORT_UPLOAD_ORIGIN: https,
    HEADPHONE_PRESETS_BASE_URL: `${cloud}/headphones/`,
    CLOUD_CLIENT_ID: keys.clientId,
    CLOUD_SIGNING_KEY: keys.signingKey,
    SSO_CLIENT_ID: keys.signInClientId,
    KEYPAIR_SENDER_PUBLIC_KEY: keys.keypairSender.publicKey,
    KEYPAIR_RECIPIENT_SECRET_KEY: keys.keypairRecipient.privateKey,
    ENTITLEMENT_SENDER_PUBLIC_KEY: keys.entitlementSender.publicKey,
    /** Base64 of the DER certificate of the authority that the phone trusts besides the public ones. */
    TRUSTED_AUTHORITY: keys.authority.certificate.replace(/-----[^-]+-----/g, '').replace(/\s/g, ''),
  }
}
export type PhoneEnvironment = ReturnType<typeof phoneEnvironment>
