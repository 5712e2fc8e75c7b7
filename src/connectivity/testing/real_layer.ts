/*
 * Wires the session, the controller, the request gate and the bridge for workers around a phone
 * that a test has made, then takes them through the start. The parts share one epoch counter, and
 * the session and controller share one retry policy. The caller closes the result when it is done;
 * the phone itself isn't closed with it.
 */
import { Preferences } from '#platform/preferences/preferences.ts'
import { ReceivePort } from '#platform/threads/port.ts'
import { TarnBindingStore } from '#src/connectivity/network/binding/binding_store.ts'
import { BindingWriter } from '#src/connectivity/network/binding/stored_binding.ts'
import { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import { EpochCounter } from '#src/connectivity/network/epochs.ts'
import { RequestGate } from '#src/connectivity/network/gate/request_gate.ts'
import { SessionCubit } from '#src/connectivity/session/session_cubit.ts'
import { RetryPolicy } from '#src/connectivity/timing/retry_policy.ts'
import type { CloudEndpoints } from '#src/environment/cloud_addresses.ts'
import { IsolateRequestBridge } from '../workers/isolate_request_bridge.ts'
import type { startPhone } from './real_cloud.ts'

/** All of connectivity as the application puts it together, started with what is stored. */
export async function startLayer(phone: ReturnType<typeof startPhone>, mobileService: string) {
  const { protocol, store, storage, transport, vault } = phone
  // Lives in memory, so preferences are lost on closing. What is to outlast a restart must be in
  // the phone's `storage`.
  const preferences = new Preferences(':memory:')
  const bindings = new TarnBindingStore(storage, preferences)
  // No value is set from afar, so the built-in waits apply, such as 5 to 300 seconds for a locked
  // account.
  const policy = new RetryPolicy(() => undefined)
  const epochs = new EpochCounter()
  const session = new SessionCubit(protocol, store, policy)
  const controller = new ConnectivityCubit({
    epochs,
    policy,
    session,
    transport,
    writer: new BindingWriter(bindings),
    lastSuccessAt: undefined,
    onServerSuccess: () => {},
  })
  const gate = new RequestGate({ controller, session, transport, epochs, onRequestWaits: () => {} })
  const inbox = new ReceivePort()
  const bridge = new IsolateRequestBridge({
    endpoints: { mobileService } as CloudEndpoints,
    epochs,
    controller,
    session,
    inbox,
    keypairOf: vault.byId,
    // Wrapped in a function so that the method keeps its `transport`.
    noteIsolateBytes: endpoint => transport.noteIsolateBytes(endpoint),
    onBackgroundTask: () => {},
  })
  // The network is reported first, so the controller already knows of it when the session and the
  // stored binding arrive. Each load is awaited before `onRootStarted`, which thus comes when all
  // that was stored has been handed over.
  controller.onOsConnectivity(true, { type: 'wifi' })
  controller.onFirstReadingEnded()
  await session.load()
  await controller.takeStoredBinding(await bindings.read(), undefined)
  controller.onRootStarted()
  return {
    ...phone,
    session,
    controller,
    gate,
    bridgePort: inbox.port,
    // Closes the bridge before the inbox, session and controller that it was given.
    close() {
      bridge.close()
      inbox.close()
      session.close()
      controller.close()
      preferences.close()
    },
  }
}
