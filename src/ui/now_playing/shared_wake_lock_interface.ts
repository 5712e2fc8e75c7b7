import { phone } from '#platform/phone.ts'
import { Loggers } from '#src/logging/logging_category.ts'

const wanted = new Map<string, boolean>()

/** Keeps the screen on as long as any holder wants it. */
export const SharedWakeLockInterface = {
  async toggle(holderId: string, on: boolean): Promise<void> {
    wanted.set(holderId, on)
    await apply()
  },

  /** Forgets a holder that goes away. */
  async invalidate(holderId: string): Promise<void> {
    wanted.delete(holderId)
    await apply()
  },
}

async function apply(): Promise<void> {
  const holders = [...wanted].filter(([, on]) => on).map(([holderId]) => holderId)
  const logger = Loggers.system
  logger.info(`${holders.length > 0 ? 'Enabling' : 'Disabling'} wakelock.`)
  if (holders.length > 0) logger.info(`Clients that have activated a wakelock: ${holders.join(', ')}`)
  try {
    await phone.wakeLock.toggle(holders.length > 0)
  } catch (error) {
    // As while the battery is low.
    logger.warning('The phone refuses to change the wakelock.', error)
  }
}
