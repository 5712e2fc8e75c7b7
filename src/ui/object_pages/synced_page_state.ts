import type { Core } from '#src/core/core.ts'
import { ReloadablePageState } from '#src/ui/page_states/page_state.ts'

/** Of a page that has all it shows from the library on the phone: loading it anew synchronises that. */
export class SyncedPageState extends ReloadablePageState {
  readonly #core: Pick<Core, 'sync'>

  constructor(core: Pick<Core, 'sync'>) {
    super()
    this.#core = core
  }

  protected override reloadPage(): Promise<unknown> {
    return this.#core.sync({ cause: this.loadInitiation === 'interactive' ? 'pull' : 'pageLoad' })
  }
}
