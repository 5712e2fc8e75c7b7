import { ChangeNotifier, type Listenable } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import type { ApiResponse } from '#src/connectivity/services/api_response.ts'

/** A list that the server sorts and filters; it is loaded anew whenever what is asked for changes. */
export abstract class BrowserState<T, Spec extends Listenable> extends ChangeNotifier {
  readonly browserSpec: Spec
  /** Of the last load that succeeded. */
  data: T | undefined
  loading = false
  /** Of the last load. */
  error: unknown
  #latest = 0
  readonly #reload = () => unawaited(this.loadBrowserWrapper(), 'loading a browser')

  /** Loads nothing yet. */
  constructor(browserSpec: Spec) {
    super()
    this.browserSpec = browserSpec
    browserSpec.addListener(this.#reload)
  }

  protected abstract loadBrowser(): Promise<ApiResponse<T>>

  /** Never fails. When another load has begun meanwhile, this one's outcome no longer counts. */
  async loadBrowserWrapper(): Promise<void> {
    const load = ++this.#latest
    this.loading = true
    this.error = undefined
    this.notifyListeners()
    // Later, since the first load begins in a constructor, before those of subclasses have run.
    const outcome = await Promise.resolve()
      .then(() => this.loadBrowser())
      .catch(error => ({ error }))
    if (load !== this.#latest) return
    Object.assign(this, outcome)
    this.loading = false
    this.notifyListeners()
  }

  override dispose(): void {
    this.browserSpec.removeListener(this.#reload)
    super.dispose()
  }
}
