import { ValueNotifier } from '#common/change_notifier.ts'
import {
  type DrellLumoBind,
  type DrellLumoServerSettings,
  isAcceptableDrellLumoToken,
} from './drell_lumo_settings.ts'
import type { DrellLumoSettingsStore } from './drell_lumo_settings_store.ts'

/** Keeps the settings of the automation server. No server listens yet. */
export class DrellLumoServerController {
  /** None while the application has no automation server. */
  static readonly current = new ValueNotifier<DrellLumoServerController | undefined>(undefined)

  readonly store: DrellLumoSettingsStore
  /** Made anew after every evaluation. */
  readonly settingsNotifier: ValueNotifier<DrellLumoServerSettings>
  /** Those that the server listens with. */
  readonly runningSettings: DrellLumoServerSettings | undefined

  constructor(store: DrellLumoSettingsStore) {
    this.store = store
    this.settingsNotifier = new ValueNotifier(store.read())
  }

  async attach(): Promise<void> {
    DrellLumoServerController.current.value = this
    await this.evaluate()
  }

  // Each stores a value, calls `onPersisted`, and resolves when the server goes by it.

  setEnabled(value: boolean, onPersisted: () => void): Promise<void> {
    return this.#keep(this.store.setStoredEnabled(value), onPersisted)
  }

  setPort(value: number, onPersisted: () => void): Promise<void> {
    return this.#keep(this.store.setStoredPort(value), onPersisted)
  }

  async setToken(value: string, onPersisted: () => void): Promise<void> {
    // Whoever logs the error must not log the token.
    if (!isAcceptableDrellLumoToken(value))
      throw new RangeError('must be at least 32 non-whitespace characters')
    await this.#keep(this.store.setStoredToken(value.trim()), onPersisted)
  }

  setBind(value: DrellLumoBind, onPersisted: () => void): Promise<void> {
    return this.#keep(this.store.setStoredBind(value), onPersisted)
  }

  async #keep(written: Promise<void>, onPersisted: () => void): Promise<void> {
    await written
    onPersisted()
    await this.evaluate()
  }

  /** Has the server go by the settings. */
  async evaluate(): Promise<void> {
    this.settingsNotifier.value = this.store.read()
  }
}
