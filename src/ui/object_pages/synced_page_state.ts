import type { Core } from '#src/core/core.ts'
import { ReloadableNullPageState } from '#src/ui/page_states/page_state.ts'

/** Of a page that has all it shows from the library on the phone: loading it anew synchronises that. */
export class SyncedPageState extends ReloadableNullPageState {
  constructor(core: Pick<Core, 'sync'>) {
    super(initiation => core.sync({ cause: initiation === 'interactive' ? 'pull' : 'pageLoad' }))
  }
}
