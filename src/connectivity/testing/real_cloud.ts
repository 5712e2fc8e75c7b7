/*
 * Gives tests a development server on real sockets, and phones that sign in to it. The server is
 * started once per test file and installed in process-wide settings, which are undone at the end.
 * A phone is built from the same parts as the application's, with its secrets in memory. The usual
 * path is from `startPhone` to `signIn`, which makes an account, gets a key for it and then uses
 * that key to fetch the keypair.
 */
import { afterAll, afterEach, beforeAll } from 'vitest'
import { type DevServer, startDevServer } from '#dev_server/start.ts'
import { trustAuthority } from '#platform/http/certificates.ts'
import { setHttpOverrides } from '#platform/http/http_client.ts'
import { TarnMobileHttpOverrides } from '#src/connectivity/http/http_clients.ts'
import { HttpEnv } from '#src/connectivity/http/http_env.ts'
import { AuthRecords } from '#src/connectivity/session/protocol/auth_records.ts'
import { KeypairVault } from '#src/connectivity/session/protocol/keypair_vault.ts'
import { TarnKeyStore } from '#src/connectivity/session/protocol/tarn_key_store.ts'
import { Credentials, type KeyMaterial } from '#src/connectivity/session/session_records.ts'
import type { TarnAccount } from '#src/connectivity/session/tarn_account.ts'
import { cloudEndpoints } from '#src/environment/cloud_addresses.ts'
import { setEnvironment } from '#src/environment/env_config.ts'
import { GooglePlayServicesAvailability } from '#src/environment/google_play_services_availability.ts'
import { loginOf, transportOf } from '../launch/connectivity_parts.ts'

/** Secure storage without files. */
export class TestSecrets {
  /**
   * Hand the same instance to a second `startPhone` to act out a restart: these texts survive,
   * while the phone's other parts are made anew.
   */
  readonly texts = new Map<string, string>()

  async read(key: string): Promise<string | undefined> {
    return this.texts.get(key)
  }

  async write(key: string, value: string): Promise<void> {
    this.texts.set(key, value)
  }

  async delete(key: string): Promise<void> {
    this.texts.delete(key)
  }
}

/** The maker's cloud and a music server on real sockets for all tests of a file; its certificates are trusted. */
export function givenRealCloud(): { readonly server: DevServer } {
  // Stays undefined until `beforeAll` has run, so the hooks that clean up must cope with a start
  // that failed.
  let server: DevServer | undefined
  beforeAll(async () => {
    server = await startDevServer()
    setEnvironment(server.environment)
    // For the workers that tests start.
    process.env['LUMO_ENVIRONMENT'] = JSON.stringify(server.environment)
    trustAuthority(server.environment.TRUSTED_AUTHORITY)
    setHttpOverrides(TarnMobileHttpOverrides)
    await GooglePlayServicesAvailability.instance.initialize()
  })
  // Keeps a fault that one test switched on from reaching the next.
  afterEach(() => server?.clearSwitches())
  afterAll(async () => {
    // The default client is dropped before the overrides and the trusted authority that it was
    // used with are taken away.
    HttpEnv.resetDefaultHttpClient()
    setHttpOverrides(undefined)
    trustAuthority(undefined)
    setEnvironment(undefined)
    // Assigning undefined would leave the text `undefined` in the environment, so the entry is
    // deleted.
    delete process.env['LUMO_ENVIRONMENT']
    await server?.close()
  })
  return {
    // A getter, because the server doesn't exist yet when the test file calls `givenRealCloud`.
    // Taking `server` out of the result at the top of a file would throw.
    get server() {
      if (!server) throw new Error('The development server runs only while tests do')
      return server
    },
  }
}

/** What a phone that has just started talks to the cloud and to the server with. Its storage may be of an earlier start. */
export function startPhone(storage = new TestSecrets(), isNative = true) {
  const records = new AuthRecords()
  // The key store, the login and the transport below must share this one vault, so that they look
  // up keypairs in the same place.
  const vault = new KeypairVault()
  const store = new TarnKeyStore(storage, records, vault)
  const dependencies = { isNative, mobileId: 'test-phone' }
  const { protocol } = loginOf(dependencies, cloudEndpoints(), { records, vault, keys: store })
  const { transport } = transportOf(dependencies, cloudEndpoints(), vault)
  return { records, vault, storage, store, protocol, transport }
}
export type TestPhone = ReturnType<typeof startPhone>

/** As the sign-in page gives it. */
export function accountAt({ cloud }: DevServer, fields: Partial<TarnAccount> = {}): TarnAccount {
  // Takes the first account, so tests that call this for the same server share a user.
  const [person] = cloud.accounts.all
  if (!person) throw new Error('The development server has no accounts')
  const { userId, email, firstName, lastName } = person
  // Logs in anew at each call, so the tokens come from a login of their own.
  const { token, logoutToken } = cloud.accounts.logIn(userId)
  const tokenExpiration = '2126-01-01T00:00:00.000Z'
  const names = { email, firstName, lastName }
  // `fields` is spread last and so overrides anything above it, for instance `tokenExpiration` for
  // a token that has run out.
  return { token, userId, tokenExpiration, ...names, logoutToken, requiresTokenRefresh: false, ...fields }
}

/** Signs in and fetches the music server's keypair. */
export async function signIn(server: DevServer, { protocol }: TestPhone): Promise<KeyMaterial> {
  const key = await protocol.signIn(accountAt(server))
  // Any outcome but a granted one becomes an error that names its kind, so a test fails at the
  // step that went wrong.
  if (key.kind !== 'granted') throw new Error(`The sign-in gave ${key.kind}`)
  // Needs the key from the step before, so the two calls can't be swapped or run side by side.
  const keypair = await protocol.fetchKeypair(key.value, server.musicServer.coreId)
  if (keypair.kind !== 'granted') throw new Error(`The keypair gave ${keypair.kind}`)
  return key.value.withKeypair(keypair.value)
}

export const credentialsOf = ({ token, keypair }: KeyMaterial): Credentials =>
  new Credentials(token, 1, keypair)
