import type { Core } from '#src/core/core.ts'
import { TaskFailure } from '#src/tasks/task_result.ts'
import { useDeeds } from './deeds.ts'
import { PanelButton } from './panel_button.tsx'

/** Has the library synchronised, and tells how that went. Offline this waits for the server. */
export function SyncButton({ core }: { core: Pick<Core, 'sync'> }) {
  const act = useDeeds()
  const sync = async () => {
    const result = await core.sync({ cause: 'developer' })
    if (result instanceof TaskFailure) throw new Error(result.error)
    return 'Synchronised'
  }
  return <PanelButton onTap={() => act('Synchronising', sync)}>Sync Now</PanelButton>
}
