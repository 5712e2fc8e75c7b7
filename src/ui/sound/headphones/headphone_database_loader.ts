import { ChangeNotifier } from '#common/change_notifier.ts'
import { di } from '#common/service_locator.ts'
import type { Core } from '#src/core/core.ts'
import { TarnOpenHeadphonesDatabaseBrowser } from '#src/dsp/headphones/open_headphones_database_browser.ts'
import { withoutTrailingSlashes } from '#src/dsp/headphones/repository_address.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { defaultHeadphonePresetRepositoryUrl } from '#src/records/sound/headphone_preset_repository.ts'
import { CommonHeadphoneBehaviors } from './custom_headphone_repository.tsx'

export type LoaderCore = Pick<Core, 'openHeadphonesDatabaseManager'> & {
  readonly connectivity: Pick<Core['connectivity'], 'isOnline'>
}

const fileName = 'database_v1.jsonl'
const comparable = (url: string) => withoutTrailingSlashes(url.trim())

/** An address as people type or copy it, with or without the name of the file. */
export function repositoryUrlFrom(text: string): string {
  const url = withoutTrailingSlashes(CommonHeadphoneBehaviors.appendMissingScheme(text.trim()))
  return url.endsWith(fileName) ? url.slice(0, -fileName.length) : url
}

/** Loads the presets of the repository that the user has chosen, for one drawer and what is opened from it. */
export class HeadphoneDatabaseLoader extends ChangeNotifier {
  /** Has a database once one is loaded. */
  readonly browser = new TarnOpenHeadphonesDatabaseBrowser()
  readonly #core: LoaderCore
  readonly #preferences = di.get(PreferencesManager).dspPreferences
  #error: unknown
  /** The load that counts. */
  #running: { readonly url: string; readonly end: AbortController } | undefined

  constructor(core: LoaderCore) {
    super()
    this.#core = core
  }

  override dispose(): void {
    this.#running?.end.abort()
    super.dispose()
  }

  get isOnline(): boolean {
    return this.#core.connectivity.isOnline
  }

  get isLoading(): boolean {
    return this.#running !== undefined
  }

  /** Of the last load; "offline" where there was none for that reason. */
  get error(): unknown {
    return this.#error
  }

  get repositoryUrl(): string {
    return this.#preferences.headphoneEqCustomRepositoryUrl
  }

  get usingCustomRepository(): boolean {
    return comparable(this.repositoryUrl) !== comparable(defaultHeadphonePresetRepositoryUrl())
  }

  /** Presets that were chosen from another repository stay as they are. */
  async chooseRepository(url: string): Promise<void> {
    this.#preferences.headphoneEqCustomRepositoryUrl = url
    await this.load()
  }

  clearCustomRepository = (): Promise<void> => this.chooseRepository(defaultHeadphonePresetRepositoryUrl())

  /** To be called when the phone is online again: what could not be had may be there now. */
  async loadIfMissing(): Promise<void> {
    if (this.browser.database) this.notifyListeners()
    else await this.load()
  }

  /** Begins anew, unless this very repository is being loaded. */
  async load(): Promise<void> {
    const url = this.repositoryUrl
    if (this.#running?.url === url) return this.notifyListeners()
    this.#running?.end.abort()
    const run = this.isOnline ? { url, end: new AbortController() } : undefined
    this.#running = run
    this.#error = run ? undefined : 'offline'
    this.browser.database = undefined
    this.notifyListeners()
    if (!run) return
    const { signal } = run.end
    const manager = this.#core.openHeadphonesDatabaseManager
    try {
      const database = await manager.loadDatabase(url, this.usingCustomRepository, signal)
      if (signal.aborted) return
      this.browser.database = database
    } catch (error) {
      if (signal.aborted) return
      this.#error = error
      Loggers.dsp.warning('Error loading TarnOpenHeadphonesDatabase', error)
    }
    this.#running = undefined
    this.notifyListeners()
  }
}
