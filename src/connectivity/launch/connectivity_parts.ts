/*
 * Builds the objects that one start of the connectivity works with, out of the dependencies that
 * all starts share. `appParts` first lets old stored data be wiped, then reads what is left, and
 * last makes the way to the key services with `loginOf` and the way to the server with
 * `transportOf`. Both get the same vault, which is how a key from a sign-in reaches the signing of
 * requests. Building opens a port and HTTP clients, so whoever holds the parts has to call
 * `release` when the start is over.
 */
import { isWholeNumber } from '#common/typed_json.ts'
import { ReceivePort } from '#platform/threads/port.ts'
import { portNames } from '#platform/threads/port_names.ts'
import { Bits } from '#src/bits/bits.ts'
import { HttpClientOwner, nativeHttpClient } from '#src/connectivity/http/http_clients.ts'
import { createServiceClient } from '#src/connectivity/http/service_client.ts'
import { ConnectionLab } from '#src/connectivity/lab/connection_lab.ts'
import { HelloRecord } from '#src/connectivity/network/probing/hello_record.ts'
import type { Transport } from '#src/connectivity/network/transport.ts'
import {
  TarnDistributedAuthPlugin,
  TarnHttpCloud,
  TarnHttpCloudDate,
} from '#src/connectivity/network/wire/cloud_signing.ts'
import { TarnTransport } from '#src/connectivity/network/wire/tarn_transport.ts'
import {
  HelloRecordingTransport,
  LoggedTransport,
} from '#src/connectivity/network/wire/transport_wrappers.ts'
import { InstallMark, prepareStoredData } from '#src/connectivity/session/install_mark.ts'
import { DoviAccountServerProxy } from '#src/connectivity/session/protocol/account_server.ts'
import { AuthRecords } from '#src/connectivity/session/protocol/auth_records.ts'
import { AuthService, MobileService } from '#src/connectivity/session/protocol/cloud_services.ts'
import { KeypairVault } from '#src/connectivity/session/protocol/keypair_vault.ts'
import { SSOServiceProxy } from '#src/connectivity/session/protocol/single_sign_on.ts'
import { TarnKeyProtocol } from '#src/connectivity/session/protocol/tarn_key_protocol.ts'
import { readStoredAccount, TarnKeyStore } from '#src/connectivity/session/protocol/tarn_key_store.ts'
import type { TarnAccount } from '#src/connectivity/session/tarn_account.ts'
import { RetryPolicy } from '#src/connectivity/timing/retry_policy.ts'
import { connectivityBridge } from '#src/connectivity/workers/connectivity_bridge_port.ts'
import type { CloudEndpoints } from '#src/environment/cloud_addresses.ts'
import type { ConnectivityDependencies } from './connectivity_dependencies.ts'
import { readOr, StoredValues } from './stored_values.ts'

/** Whether users are offered to log in again when their sign-in was ended elsewhere. */
export const revocationBitName = 'tarnmobile.connection.offer_log_in_again.session_revoked.enabled'

/** What one start of the connectivity works with, made anew for each. */
export interface ConnectivityParts {
  readonly dependencies: ConnectivityDependencies
  readonly endpoints: CloudEndpoints
  readonly transport: Transport
  readonly helloRecord: HelloRecord
  readonly protocol: TarnKeyProtocol
  readonly keys: TarnKeyStore
  readonly vault: KeypairVault
  readonly policy: RetryPolicy
  readonly stored: StoredValues
  /**
   * False when nothing is stored.
   */
  readonly forcedOffline: boolean
  /** Of an exchange with the server: a time of day. */
  readonly lastSuccess: number | undefined
  /** Whoever is signed in, with all that the account services gave. */
  readonly storedAccount: () => TarnAccount | undefined
  /** Where workers join. */
  readonly inbox: ReceivePort
  /** From now on workers find the inbox. */
  readonly registerBridge: () => void
  /**
   * Closes the inbox and the HTTP clients of this start, and takes the inbox off the name under
   * which workers find it.
   */
  readonly release: () => void
}

/**
 * Everything is new with each call except `dependencies`, so two starts share no vault, records or
 * clients. Nothing is registered for workers yet; that waits for `registerBridge`.
 */
export async function appParts(dependencies: ConnectivityDependencies): Promise<ConnectivityParts> {
  const { preferences, storage, bindings } = dependencies
  const endpoints = ConnectionLab.cloudEndpoints()
  // One vault for the key store, the protocol and the transport: with separate ones the transport
  // would look for keys where none are put.
  const vault = new KeypairVault()
  const records = new AuthRecords()
  const keys = new TarnKeyStore(storage, records, vault)
  const wipe = async () => {
    await bindings.clearBinding()
    await keys.clear()
  }
  // Must end before the reads below, or they could return a binding or an account that `wipe` is
  // about to clear.
  await prepareStoredData(wipe, new InstallMark(preferences))

  const stored = new StoredValues(preferences, storage)
  const forcedOffline = (await stored.readForcedOffline()) ?? false
  const lastSuccess = await stored.readLastSuccess()
  const account = await readOr('account', () => readStoredAccount(storage))
  // Gives a check that `storedAccount` asks again at each call, to learn whether the account read
  // above still counts.
  const isAccountCurrent = records.follow()

  const login = loginOf(dependencies, endpoints, { records, vault, keys })
  const wire = transportOf(dependencies, endpoints, vault)
  const inbox = new ReceivePort()
  return {
    dependencies,
    endpoints,
    ...wire,
    protocol: login.protocol,
    keys,
    vault,
    policy: new RetryPolicy(name => {
      // Looked up at each call, so a changed bit reaches the policy without a new start. A value
      // of another kind, such as the text `'3'`, gives undefined instead of entering the
      // calculation.
      const { value } = Bits.get(name)
      return isWholeNumber(value) ? value : undefined
    }),
    stored,
    forcedOffline,
    lastSuccess,
    // What the records hold comes first. The account read at the start fills in only while it is
    // current; after that the answer is undefined, so a logout isn't undone by the old copy.
    storedAccount: () => records.account ?? (isAccountCurrent() ? account : undefined),
    inbox,
    // The name may still lead to the inbox of an earlier start, so it is freed before this one
    // takes it.
    registerBridge: () => {
      portNames.remove(connectivityBridge)
      portNames.register(connectivityBridge, inbox.port)
    },
    // Also fits a start that never registered: the name then leads elsewhere or nowhere, and is
    // left alone.
    release: () => {
      // The next start may have registered its own by now.
      if (portNames.lookUp(connectivityBridge)?.equals(inbox.port)) portNames.remove(connectivityBridge)
      inbox.close()
      wire.close()
      login.close()
    },
  }
}

/**
 * These three belong together: `keys` must have been made with the same `records` and `vault`, as
 * `appParts` does.
 */
interface KeyParts {
  readonly records: AuthRecords
  readonly vault: KeypairVault
  readonly keys: TarnKeyStore
}

/** The way to the services that give keys. */
export function loginOf(
  { isNative, mobileId }: Pick<ConnectivityDependencies, 'isNative' | 'mobileId'>,
  endpoints: CloudEndpoints,
  { records, vault, keys }: KeyParts,
) {
  const { authService, mobileService } = endpoints
  const authClient = createServiceClient(isNative, authService, {
    timeout: 5000,
    interceptors: [new TarnDistributedAuthPlugin(() => '')],
  })
  const protocol = new TarnKeyProtocol({
    records,
    vault,
    authService: new AuthService(authClient, authService),
    // The token is fixed in the interceptor, so another token needs another client. `onDate` goes
    // to the interceptor for the cloud's date. The timeout is twice that of `authClient`.
    mobileServiceFor: (token, onDate) => {
      const interceptors = [new TarnDistributedAuthPlugin(() => token), new TarnHttpCloudDate(onDate)]
      return new MobileService(
        createServiceClient(isNative, mobileService, { timeout: 10_000, interceptors }),
      )
    },
    accountServer: new DoviAccountServerProxy(endpoints.accountsServer),
    sso: new SSOServiceProxy(endpoints.ssoBase),
    writeAccount: keys.writeAccount,
    mobileId,
    // Asked anew each time, so a change of the bit counts at once. Only the boolean true switches
    // it on; a missing value or the text `'true'` doesn't.
    revocationCheckOn: () => Bits.get(revocationBitName).value === true,
  })
  return { protocol, close: () => authClient.close() }
}

/** The way to the bound server, and of signed calls to the cloud. */
export function transportOf(
  { isNative }: Pick<ConnectivityDependencies, 'isNative'>,
  { mobileService }: CloudEndpoints,
  vault: KeypairVault,
) {
  const owner = new HttpClientOwner()
  // Made only when calls to the cloud go over the native engine; otherwise `TarnHttpCloud` gets
  // undefined.
  const native = isNative ? nativeHttpClient() : undefined
  const cloud = new TarnHttpCloud(native)
  const helloRecord = new HelloRecord()
  // `vault.byId` is handed over as a bare function, so it has to work without the vault as its
  // receiver.
  const wire = new TarnTransport({ owner, cloud, keypairOf: vault.byId, mobileService })
  return {
    transport: new LoggedTransport(new HelloRecordingTransport(wire, helloRecord)),
    helloRecord,
    // The native client isn't given to `owner`, so it needs its own close.
    close: () => {
      owner.close()
      native?.close()
    },
  }
}
