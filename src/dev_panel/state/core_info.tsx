/*
 * Shows how synchronisation and the task queue stand, with a button to start a sync. `usePolled`
 * has the lines made from the core's current fields, so the view itself subscribes to nothing.
 */
import { formatTimeAgo } from '#common/time_ago.ts'
import type { Core } from '#src/core/core.ts'
import { View } from '#toolkit/views/basic.ts'
import { ReadOut, usePolled } from '../read_out.tsx'
import { SyncButton } from '../sync_button.tsx'

type WorkingCore = Pick<Core, 'isSyncInProgress' | 'lastSuccessfulSync' | 'lastSyncDuration' | 'taskRunner'>

/**
 * Limits the names, not the count: with 12 waiting tasks the size line says 12, and ten names are
 * followed by '...'.
 */
const mostNames = 10

/** How the synchronisation is getting on, and what waits to be done in the background. */
function coreLines(core: WorkingCore): string[] {
  const { isSyncInProgress, lastSuccessfulSync, lastSyncDuration } = core
  const { currentTask, queue } = core.taskRunner.state
  const names = queue.slice(0, mostNames).map(({ name }) => name)
  // Without a successful sync both of its lines are left out. A duration of 1234.9 is shown as
  // 1234ms, a missing one as 0ms.
  return [
    `isSyncInProgress:     ${isSyncInProgress}`,
    ...(lastSuccessfulSync
      ? [
          `lastSuccessfulSync:   ${formatTimeAgo(lastSuccessfulSync).trimStart()}`,
          `lastSyncDuration:     ${Math.trunc(lastSyncDuration ?? 0)}ms`,
        ]
      : []),
    'taskRunner',
    `  state:  ${currentTask?.name ?? 'idle'}`,
    ...(queue.length > 0 ? [`  task queue size: ${queue.length}`] : []),
    `  queued: ${names.join(', ') || '(nothing)'}${queue.length > mostNames ? '...' : ''}`,
  ]
}

export const CoreDeveloperInfoView = ({ core }: { core: Core }) => (
  <View style={{ gap: 8 }}>
    <ReadOut lines={usePolled(() => coreLines(core))} />
    <SyncButton core={core} />
  </View>
)
