/*
 * Builds the connectivity controller for tests from a test session, `TestTransport` and a store in
 * memory. `givenConnectivity` only wires the parts together, while `givenConnected` also plays the
 * start in order: app and network state, the session, the stored binding, then the root. Both
 * return the parts, so that a test can switch the servers or look at what was written.
 */
import { settle } from '#common/testing/virtual_clock.ts'
import { givenSession, keyOf } from '#src/connectivity/session/testing/test_session.ts'
import { AppInput } from '../app_input.ts'
import type { ServerBinding } from '../binding/server_binding.ts'
import { BindingWriter } from '../binding/stored_binding.ts'
import { ConnectivityCubit } from '../connectivity_cubit.ts'
import { EpochCounter } from '../epochs.ts'
import { entryOf, TestTransport } from './test_transport.ts'

/**
 * The endpoint is the one that `TestTransport` answers at by default; a hello to another stays
 * silent until the test adds it to `servers`. `fields` doesn't reach into `record`, so a changed
 * name leaves the record with the old one.
 */
export const bindingOf = (coreId: string, fields: Partial<ServerBinding> = {}): ServerBinding => ({
  coreId,
  name: `Server ${coreId}`,
  connectivityEndpoints: ['http://home/'],
  profileId: undefined,
  record: JSON.stringify(entryOf(coreId)),
  ...fields,
})

/** Remembers what was written, without a store. */
export class TestBindingStore {
  binding: ServerBinding | undefined
  profileId: string | undefined

  async writeBinding(binding: ServerBinding): Promise<void> {
    this.binding = binding
  }

  async writeProfile(profileId: string | undefined): Promise<void> {
    this.profileId = profileId
  }

  async clearBinding(): Promise<void> {
    this.binding = undefined
    this.profileId = undefined
  }
}

/** The controller with its session, a server and a cloud; nobody is signed in yet. */
export function givenConnectivity() {
  const { protocol, session, policy, store: keyStore } = givenSession()
  const transport = new TestTransport()
  const store = new TestBindingStore()
  const epochs = new EpochCounter()
  const controller = new ConnectivityCubit({
    epochs,
    policy,
    session,
    transport,
    writer: new BindingWriter(store),
    lastSuccessAt: undefined,
    onServerSuccess: () => {},
  })
  const app = new AppInput(snapshot => controller.onApp(snapshot))
  return { controller, session, protocol, keyStore, transport, store, epochs, app }
}

/** Started as the application starts it, with this server stored, and connected to it. */
export async function givenConnected(
  stored: ServerBinding | undefined = bindingOf('core', { profileId: 'ada' }),
) {
  const given = givenConnectivity()
  const { controller, session, app, keyStore, store } = given
  // Store and controller get the same binding, so they agree from the start.
  store.binding = stored
  store.profileId = stored?.profileId
  keyStore.stored = keyOf('ada')
  app.start({ carAttached: false, lifecycle: 'resumed', playing: false })
  controller.onOsConnectivity(true, { type: 'wifi' })
  controller.onFirstReadingEnded()
  await session.load()
  await controller.takeStoredBinding(stored, undefined)
  controller.onRootStarted()
  // `TestTransport` answers only after its latency on the virtual clock, so a hello sent during
  // the start is still open here.
  await settle()
  return given
}
