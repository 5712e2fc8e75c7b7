import { trustAuthority } from '#platform/http/certificates.ts'
import { environmentValue, loadEnvironment } from '#src/environment/env_config.ts'
import { prepareThreads } from '#src/threads/spare_threads.ts'
import { AppStartupProfiler } from './app_startup_profiler.ts'

/** Those that a start with a known server needs before its first view. */
const firstThreads = 4

/**
 * Comes before everything else: threads inherit the environment and whom this one trusts. It needs few modules, so that
 * the first threads start while this one loads the application.
 */
export async function prepareStart(): Promise<void> {
  AppStartupProfiler.instance.start()
  await loadEnvironment()
  trustAuthority(environmentValue('TRUSTED_AUTHORITY'))
  prepareThreads(firstThreads)
}
