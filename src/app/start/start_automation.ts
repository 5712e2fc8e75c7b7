/*
 * Starts a server through which test runners drive the application, and ties its life to the
 * caller and to the phone. `startAutomation` returns at once while `start` loads the settings,
 * builds the controller and attaches it in the background. The server can then end in two ways: by
 * the returned function or by a `stopServer` call on the channel.
 */
import { di } from '#common/service_locator.ts'
import { MethodChannel, MissingPluginException } from '#platform/channels/method_channel.ts'
import { phone } from '#platform/phone.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { DrellLumoCarScreenBinding } from '#src/automation/drell_lumo_car_screen_binding.ts'
import {
  detectDrellLumoTestDevice,
  resolveDrellLumoStartupDefines,
} from '#src/automation/drell_lumo_launch.ts'
import { DrellLumoServerController } from '#src/automation/drell_lumo_server_controller.ts'
import { DrellLumoSettingsStore } from '#src/automation/drell_lumo_settings_store.ts'
import { DrellLumoNetwork } from '#src/automation/mounts/drell_lumo_network.ts'
import { drellLumoAutomationActive } from '#src/environment/automation_active.ts'
import { environmentValue } from '#src/environment/env_config.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'
import type { ScreenTree } from '#toolkit/tree/screen_tree.ts'

/** The phone's network with a way to pretend another one; none in builds that don't ask for it. */
export const pretendedNetwork = (): DrellLumoNetwork | undefined =>
  environmentValue('DRELL_LUMO_FAKE_NETWORK') === 'true'
    ? new DrellLumoNetwork(phone.networkState)
    : undefined

/** Lets test runners drive the application, where somebody has allowed it. Gives what ends that. */
export function startAutomation(tree: ScreenTree, network?: DrellLumoNetwork): () => Promise<void> {
  // A failure is logged and becomes `undefined`, so the application runs on without automation and
  // ending it does nothing.
  const started = start(tree, network).catch(error => {
    Logger.named('drell_lumo').severe('Drell Lumo controller initialization failed', error, stackOf(error))
    return undefined
  })
  // Waits for the start to finish first, so that ending during the start still detaches the
  // controller.
  return async () => (await started)?.detach()
}

async function start(tree: ScreenTree, network?: DrellLumoNetwork): Promise<DrellLumoServerController> {
  const isTestDevice = await detectDrellLumoTestDevice()
  const store = await DrellLumoSettingsStore.load({
    preferences: di.get(Preferences),
    defines: await resolveDrellLumoStartupDefines(isTestDevice),
    isTestDevice,
  })
  const controller = new DrellLumoServerController({ store, tree, network, isTestDevice })
  // Added before `attach`, so that a change during it is heard. The port is read only when the
  // listener runs.
  drellLumoAutomationActive.addListener(() => {
    if (drellLumoAutomationActive.value)
      console.log(`Test runners find the application at http://127.0.0.1:${controller.port}`)
  })
  new DrellLumoCarScreenBinding(controller)
  try {
    await controller.attach()
  } catch (error) {
    // The caller gets no controller when this fails and couldn't detach it, so whatever was
    // attached until then is given up here.
    await controller.detach()
    throw error
  }
  new MethodChannel('com.tarnhaus.tarn/drell_lumo', phone.messenger).setHandler(method => {
    // Any other method is answered as if nobody handled it, which the caller sees as a missing
    // implementation.
    if (method !== 'stopServer') throw new MissingPluginException(method)
    return controller.detach()
  })
  return controller
}
