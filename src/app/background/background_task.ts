import { phone } from '#platform/phone.ts'
import type { TaskDispatcher } from '#platform/scheduler/scheduler.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { connectivityBridgePort } from '#src/connectivity/workers/connectivity_bridge_port.ts'

/** What the phone's scheduler begins with, in a fresh thread for each task. */
export const backgroundTaskDispatcher: TaskDispatcher = threadFunction(
  import.meta.url,
  'backgroundTaskDispatcher',
  () => phone.scheduler.executeTask(backgroundTaskConnectivityMain),
)

/** Without the application there is nothing to do: only that can reach the server. */
async function backgroundTaskConnectivityMain(taskName: string): Promise<boolean> {
  const bridge = connectivityBridgePort()
  if (!bridge) return true
  const { runJoined } = await import('./background_run.ts')
  return runJoined(taskName, bridge)
}
