import { di } from '#common/service_locator.ts'
import { phone } from '#platform/phone.ts'
import { callThread } from '#platform/threads/call.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { isMainThread, mainThread } from '#platform/threads/shared_memory.ts'
import type { ConnectivityReader } from '#src/connectivity/port/connectivity_reader.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'

const taskName = 'com.tarnhaus.lumo.background_download'
/** When nobody knows when smart downloads are to be looked at again: in seconds. */
const usualSmartPause = 12 * 60 * 60
/** When they are due and may not run: at once, the next task would be refused like the last. In seconds. */
const pauseAfterRefusal = 300

const register = threadFunction(import.meta.url, 'register', (initialDelay: number) =>
  phone.scheduler.registerOneOffTask({ uniqueName: taskName, taskName, initialDelay, needsNetwork: true }),
)

/** What the phone's scheduler runs beside the application. */
export interface BackgroundTasks {
  readonly hasBackgroundTasks: boolean
  terminateBackgroundTasks(): Promise<void>
}

/** Downloads while the application isn't on the screen, by a task of the phone's scheduler. */
export const BackgroundDownloadSupport = {
  isDisallowedByWifiPreference: ({ networkType }: Pick<ConnectivityReader, 'networkType'>): boolean =>
    di.get(PreferencesManager).downloadsPreferences.wifiOnly && networkType !== 'wifi',

  /** Whether the phone is charging doesn't matter. */
  isBackgroundDownloadPermittedByPowerSourcePrefs: (): Promise<boolean> => Promise.resolve(true),

  /** By all settings together. */
  isBackgroundDownloadPresentlyPermitted: async (
    reader: Pick<ConnectivityReader, 'networkType'>,
  ): Promise<boolean> =>
    !BackgroundDownloadSupport.isDisallowedByWifiPreference(reader) &&
    (await BackgroundDownloadSupport.isBackgroundDownloadPermittedByPowerSourcePrefs()),

  /** In whole seconds. The latest wish counts. */
  async schedule(delay = 0): Promise<void> {
    Loggers.download.info(`!!! scheduling background downloads task; delay: ${delay}`)
    await (isMainThread ? register.run(delay) : callThread(mainThread, register, delay))
  },

  /** At the end of a task. `remaining`: milliseconds until smart downloads are due. */
  scheduleSmartDownloadsUpdate: (remaining: number | undefined): Promise<void> =>
    BackgroundDownloadSupport.schedule(
      remaining === undefined ? usualSmartPause : Math.ceil(remaining / 1000) || pauseAfterRefusal,
    ),

  /** The application is on the screen again, and downloads by itself. */
  async cancelAtResume(tasks: BackgroundTasks | undefined, endConnections: () => void): Promise<void> {
    if (tasks?.hasBackgroundTasks) await tasks.terminateBackgroundTasks()
    endConnections()
    if (tasks && !di.get(PreferencesManager).downloadsPreferences.userPaused)
      await phone.scheduler.cancelByUniqueName(taskName)
  },
}
