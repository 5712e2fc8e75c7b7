import { trustAuthority } from '#platform/http/certificates.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { AppStartupProfiler } from '#src/analytics/app_startup_profiler.ts'
import { environmentValue, loadEnvironment } from '#src/environment/env_config.ts'
import { awaitWorker } from '#src/threads/gen_isolate.ts'
import { prepareThreads } from '#src/threads/spare_threads.ts'

/** Those that a start with a known server needs for its library before its first view. */
const libraryThreads = 3

/** Loads what the first workers need, while the main thread loads its own modules. */
const becomeSpare = threadFunction(import.meta.url, 'becomeSpare', async () => {
  awaitWorker.run()
  await Promise.all([
    import('#src/database/store_model.ts'),
    import('#src/library/marks/mark_manager.ts'),
    import('#src/logging/logging.ts'),
  ])
})

/**
 * Comes before everything else: threads inherit the environment and whom this one trusts. It needs few modules, so that
 * the first threads start while this one loads the application.
 */
export async function prepareStart(): Promise<void> {
  AppStartupProfiler.instance.start()
  await loadEnvironment()
  trustAuthority(environmentValue('TRUSTED_AUTHORITY'))
  // The broker comes first, and needs nothing of the library.
  prepareThreads(1, awaitWorker)
  prepareThreads(libraryThreads, becomeSpare)
}
