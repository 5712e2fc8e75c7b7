import { unawaited } from '#common/failures.ts'
import type { Core } from '#src/core/core.ts'
import { PanelButton } from './panel_button.tsx'

/** Has the library synchronised. Offline this waits for the server. */
export const SyncButton = ({ core }: { core: Pick<Core, 'sync'> }) => (
  <PanelButton onTap={() => unawaited(core.sync({ cause: 'developer' }), 'synchronising')}>
    Sync Now
  </PanelButton>
)
