import { unawaited } from '#common/failures.ts'
import type { Core } from '#src/core/core.ts'
import { coreKey } from '#src/ui/core_scope.tsx'
import { inheritedKey } from '#toolkit/tree/inherited.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { carried } from '#toolkit/views/carried.tsx'

/** Settles when the panel is closed. */
export type ShowDeveloperPanel = (context: ViewContext, core: Core) => Promise<void>

/** The root view gives it: the panel looks into everything. */
export const developerPanelKey = carried(inheritedKey<ShowDeveloperPanel>('developer panel'))

export function showDeveloperPanel(context: ViewContext): void {
  const [show, core] = [context.read(developerPanelKey), context.read(coreKey)]
  if (show && core) unawaited(show(context, core), 'showing the developer panel')
}
