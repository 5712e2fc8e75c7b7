import { di } from '#common/service_locator.ts'
import { disconnectOf } from '#src/connectivity/launch/connectivity_app_start.ts'
import { StoreBackgroundOpQueueManager } from '#src/database/store_background_op_queue_manager.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { Core } from './core.ts'

interface EndingParts {
  /** Nobody begins anything new from now on. */
  stopStartingNewWork(): void
  /** Removes what the whole application finds of the `Core`. */
  endServices(): Promise<void>
}

/**
 * Leaves the server, and takes the `Core` apart in the reverse of the order in which it works. A step that fails holds up
 * no other, so that nothing of this server is left for the next; the first failure is reported at the end.
 */
export async function unpairCore(
  core: Core,
  { stopStartingNewWork, endServices }: EndingParts,
): Promise<void> {
  const logger = Logger.named('Core')
  const failures: unknown[] = []
  const step = async <R>(what: string, action: () => R | Promise<R>): Promise<R | undefined> => {
    logger.info(`  ${what}`)
    try {
      return await action()
    } catch (error) {
      logger.severe(`  ${what} failed`, error, stackOf(error))
      failures.push(error)
      return undefined
    }
  }

  logger.info('unpairing')
  await step('stopping new work', stopStartingNewWork)
  const { backgroundTaskManager, downloadManager } = core
  await step('ending background tasks', () => backgroundTaskManager.terminateBackgroundTasks())
  const arePersisted = await step('persisting downloads', () => downloadManager.persistDownloadsForAppReset())
  const clearPreferences = () => di.get(PreferencesManager).clear()
  // However the application ends from now on, the next server gets neither queue nor filters of this one.
  await step('clearing prefs', clearPreferences)
  await step('unbinding the server', () => disconnectOf(core.connectivityAppStart, () => {}))
  logger.info('  the server is unbound')
  await step('notifying download manager', () => downloadManager.prepareForAppReset(arePersisted ?? false))
  await step('disposing download manager', () => downloadManager.destroy())
  await step('disposing background task manager', () => backgroundTaskManager.dispose())
  await step('disposing messaging manager', () => core.messagingManager.dispose())
  await step('disposing metadata localization change manager', () =>
    core.metadataLocalizationChangeManager.dispose(),
  )
  await step('releasing registered teardowns', () => core.disposer.disposeAll())
  await step('clearing prefs of the last steps', clearPreferences)
  await step('terminating op queues', () => StoreBackgroundOpQueueManager.disable())
  await step('removing injected dependencies', async () => {
    logger.info(`disposing core: ${core.store.directory}`)
    core.dispose()
    await endServices()
  })
  logger.info('  done')
  if (failures.length > 0) throw failures[0]
}
