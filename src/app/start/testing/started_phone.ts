import { surviveUncaughtErrors } from '#platform/threads/current_thread.ts'
import { AppStartupProfiler } from '#src/analytics/app_startup_profiler.ts'
import { walkTo } from '#src/onboarding/testing/test_user.ts'
import { prepareStart } from '../prepare_start.ts'
import { startUp } from '../start_up.ts'

/** What the process of a phone without a screen tells about one start. */
export interface StartReport {
  /** Up to the main application. */
  readonly steps: readonly string[]
  readonly profile: readonly string[]
}

surviveUncaughtErrors()
await prepareStart()
const state = await startUp()
const steps = await walkTo(state.onboarding, 'ReadyState')
const profile = AppStartupProfiler.instance.events.map(({ name }) => name)
process.send?.({ steps, profile } satisfies StartReport)
process.once('disconnect', () => process.exit())
process.disconnect?.()
