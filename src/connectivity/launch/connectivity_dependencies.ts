import type { NetworkState } from '#platform/network_state/network_state.ts'
import { phone } from '#platform/phone.ts'
import type { Preferences } from '#platform/preferences/preferences.ts'
import { SecureStorage } from '#platform/secure_storage/secure_storage.ts'
import type { CarConnection } from '#src/connectivity/car/car_connection.ts'
import { TarnBindingStore } from '#src/connectivity/network/binding/binding_store.ts'
import { BindingWriter } from '#src/connectivity/network/binding/stored_binding.ts'
import type { PlaybackRelay } from '#src/connectivity/playback_relay.ts'
import { nativeHttpStackOf } from '#src/connectivity/workers/app_connectivity_isolate.ts'

/** What all starts of the connectivity share. */
export interface ConnectivityDependencies {
  readonly preferences: Preferences
  readonly storage: SecureStorage
  readonly bindings: TarnBindingStore
  /** One for all starts, so that what an earlier one wrote last is written first. */
  readonly bindingWriter: BindingWriter
  /** Calls to the cloud go over the phone's native engine. */
  readonly isNative: boolean
  /** Of this phone. */
  readonly mobileId: string
  readonly carConnection: CarConnection
  readonly playbackRelay: PlaybackRelay
  /** The phone's, or what a test makes of it. */
  readonly network: NetworkState
}

/** Fails on a phone without an id. */
export async function appDependenciesOf(
  preferences: Preferences,
  carConnection: CarConnection,
  playbackRelay: PlaybackRelay,
  network = phone.networkState,
): Promise<ConnectivityDependencies> {
  const mobileId = await phone.device.id()
  if (mobileId === undefined) throw new Error('the platform gives no device id')
  const storage = new SecureStorage()
  const bindings = new TarnBindingStore(storage, preferences)
  return {
    preferences,
    storage,
    bindings,
    bindingWriter: new BindingWriter(bindings),
    isNative: nativeHttpStackOf(preferences),
    mobileId,
    carConnection,
    playbackRelay,
    network,
  }
}
