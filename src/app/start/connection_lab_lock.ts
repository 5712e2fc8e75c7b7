import { di } from '#common/service_locator.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { enforceConnectionLabLockBeforeConnection } from '#src/connectivity/lab/connection_lab.ts'
import { bus } from '#src/events/event_bus.ts'
import { Logger } from '#src/logging/logger.ts'

const enforceAgain = () => {
  enforceConnectionLabLockBeforeConnection(di.get(Preferences)).catch(error =>
    Logger.named('TarnMobileApp').warning(`Connection Lab lock not applied: ${error}`),
  )
}

/**
 * Locks the connection lab, unless the remote values open it, now and whenever they change. It is for builds in which
 * developers can send the application to other services; in this one nobody can, so it finds nothing to lock.
 */
export async function followConnectionLabLock(preferences: Preferences): Promise<void> {
  bus.removeEventHandler('bits.updated', enforceAgain)
  bus.addEventHandler('bits.updated', enforceAgain)
  await enforceConnectionLabLockBeforeConnection(preferences)
}
