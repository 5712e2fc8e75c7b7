import { ChangeNotifier } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import type { DrellLumoServerController } from '#src/automation/drell_lumo_server_controller.ts'
import {
  type DrellLumoBind,
  type DrellLumoServerSettings,
  type DrellLumoSettingField,
  isAcceptableDrellLumoToken,
  ownPortFrom,
} from '#src/automation/drell_lumo_settings.ts'
import { stackOf } from '#src/logging/logger.ts'
import { TextController } from '#toolkit/views/text_input.tsx'
import { DrellLumoRollbacks, type StoredValue, sectionLogger } from './drell_lumo_rollback.ts'

/** Which fields show what is in force again, whatever a person has typed there. */
interface Refreshed {
  port?: boolean
  token?: boolean
}

/** Changes the settings of the automation server, and puts back what can't be kept. */
export class DrellLumoServerSectionState extends ChangeNotifier {
  readonly portField = new TextController()
  readonly tokenField = new TextController()
  hasPortError = false
  hasTokenError = false
  readonly #server: DrellLumoServerController
  readonly #rollbacks = new DrellLumoRollbacks()
  readonly #portSubmissions = new Map<number, Promise<void>>()
  #shownPort = ''
  #shownToken = ''

  constructor(server: DrellLumoServerController) {
    super()
    this.#server = server
    this.#showPort(server.store.read())
    this.#showToken(server.store.read())
    server.settingsNotifier.addListener(this.#follow)
  }

  override dispose(): void {
    this.#server.settingsNotifier.removeListener(this.#follow)
    this.portField.dispose()
    this.tokenField.dispose()
    super.dispose()
  }

  // — What people do —

  async submitPort(): Promise<void> {
    const port = ownPortFrom(this.portField.text)
    this.hasPortError = port === undefined
    this.notifyListeners()
    if (port === undefined) return
    const { store } = this.#server
    const running = this.#portSubmissions.get(port)
    if (running) return running
    if (port === store.storedPort) return
    const stored = { read: () => store.storedPort, write: (value: number) => store.setStoredPort(value) }
    const submission = this.#change('port', port, stored, this.#server.setPort, { port: true })
    this.#portSubmissions.set(port, submission)
    await submission.finally(() => this.#portSubmissions.delete(port))
  }

  submitToken(): void {
    const token = this.tokenField.text.trim()
    this.hasTokenError = !isAcceptableDrellLumoToken(token)
    this.notifyListeners()
    if (this.hasTokenError) return
    const { store } = this.#server
    const stored = { read: () => store.storedToken, write: (value: string) => store.setStoredToken(value) }
    const change = this.#change('token', token, stored, this.#server.setToken, { token: true })
    unawaited(change, 'a new token of the automation server')
  }

  /** A port that has been typed but not submitted holds as well. One that was set at launch is for that launch alone. */
  async setEnabled(isEnabled: boolean): Promise<void> {
    const { store } = this.#server
    if (isEnabled && !store.read().isDefineOverridden('port')) await this.submitPort()
    const stored = {
      read: () => store.storedEnabled,
      write: (value: boolean) => store.setStoredEnabled(value),
    }
    await this.#change('enabled', isEnabled, stored, this.#server.setEnabled)
  }

  setBind(bind: DrellLumoBind): void {
    const { store } = this.#server
    const stored = {
      read: () => store.storedBind,
      write: (value: DrellLumoBind) => store.setStoredBind(value),
    }
    unawaited(
      this.#change('bind', bind, stored, this.#server.setBind),
      'another reach of the automation server',
    )
  }

  async #change<T>(
    field: DrellLumoSettingField,
    value: T,
    stored: StoredValue<T>,
    set: (value: T, onPersisted: () => void) => Promise<void>,
    refreshed: Refreshed = {},
  ): Promise<void> {
    const rollback = this.#rollbacks.begin(field, stored, value)
    try {
      await set.call(this.#server, value, rollback.commit)
      rollback.complete()
    } catch (error) {
      sectionLogger.warning(`Drell server setting not applied: ${error}`, error, stackOf(error))
      if (await rollback.run()) await this.#evaluateAgain()
    }
    if (this.isDisposed) return
    const settings = this.#server.store.read()
    if (refreshed.port) this.#showPort(settings)
    if (refreshed.token || this.#isTokenUntouched) this.#showToken(settings)
    this.notifyListeners()
  }

  async #evaluateAgain(): Promise<void> {
    try {
      await this.#server.evaluate()
    } catch (error) {
      sectionLogger.warning('Drell server setting rollback evaluation failed', error, stackOf(error))
    }
  }

  // — The fields —

  /** What a person is typing stays. */
  readonly #follow = (): void => {
    const settings = this.#server.store.read()
    if (this.portField.text === this.#shownPort) this.#showPort(settings)
    if (this.#isTokenUntouched) this.#showToken(settings)
    this.notifyListeners()
  }

  get #isTokenUntouched(): boolean {
    return this.tokenField.text === this.#shownToken
  }

  #showPort({ port }: DrellLumoServerSettings): void {
    this.#shownPort = String(port)
    if (this.portField.text !== this.#shownPort) this.portField.text = this.#shownPort
  }

  /** The cursor stays where it was. */
  #showToken({ token }: DrellLumoServerSettings): void {
    const { text, selection } = this.tokenField
    this.#shownToken = token
    if (text === token) return
    this.tokenField.text = token
    if (text === '') return
    const [start, end] = [selection.start, selection.end].map(place => Math.min(place, token.length))
    this.tokenField.selection = { start: start!, end: end! }
  }
}
