import { Preferences } from '#platform/preferences/preferences.ts'
import { HttpClientOwner, nativeHttpClient } from '#src/connectivity/http/http_clients.ts'
import { TarnHttpCloud } from '#src/connectivity/network/wire/cloud_signing.ts'
import { TarnTransport } from '#src/connectivity/network/wire/tarn_transport.ts'
import { loadEnvironment } from '#src/environment/env_config.ts'
import { GooglePlayServicesAvailability } from '#src/environment/google_play_services_availability.ts'
import { ConnectivityIsolate } from './connectivity_isolate.ts'

/**
 * Whether calls to the cloud go over the phone's native engine, as the remote value last said. It may have come with
 * another kind, and must not keep the application from starting.
 */
export const nativeHttpStackOf = (preferences: Preferences): boolean =>
  preferences.get('BitsCache_tarnmobile.use_native_http_stack.prod') !== false

/** What a worker of the application joins the main thread's connectivity with: it has connections of its own. */
export async function appConnectivityIsolate(): Promise<ConnectivityIsolate> {
  await loadEnvironment()
  await GooglePlayServicesAvailability.instance.initialize()
  const preferences = new Preferences()
  const isNative = nativeHttpStackOf(preferences)
  preferences.close()

  const owner = new HttpClientOwner()
  const native = isNative ? nativeHttpClient() : undefined
  const cloud = new TarnHttpCloud(native)
  return new ConnectivityIsolate(
    ({ mobileService }, keypairOf, tellerOf) =>
      new TarnTransport({ owner, cloud, mobileService, keypairOf, tellerOf }),
    () => {
      owner.close()
      native?.close()
    },
  )
}
