import { ValueNotifier } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import { oneByOne } from '#common/one_by_one.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'
import type { DrellLumoServerController } from './drell_lumo_server_controller.ts'
import type { DrellLumoServerSettings } from './drell_lumo_settings.ts'

/** What a car shows, which a test runner can have at the settings' car port. */
export interface DrellLumoCarScreen {
  /** Gives what ends it. */
  serve(settings: DrellLumoServerSettings): Promise<() => Promise<void>>
}

/** The one on offer. */
export const drellLumoCarScreen = new ValueNotifier<DrellLumoCarScreen | undefined>(undefined)

/** Serves the car's screen while the phone's is served, and anew whenever something about either has changed. */
export class DrellLumoCarScreenBinding {
  readonly #inTurn = oneByOne()
  #end: (() => Promise<void>) | undefined

  constructor({
    publishedSettings,
    recheckCount,
  }: Pick<DrellLumoServerController, 'publishedSettings' | 'recheckCount'>) {
    const onChange = () => {
      const [settings, screen] = [publishedSettings.value, drellLumoCarScreen.value]
      const change = this.#inTurn(async () => {
        await this.#stop()
        this.#end = settings && (await screen?.serve(settings))
      })
      unawaited(change, "serving the car's screen")
    }
    for (const source of [publishedSettings, recheckCount, drellLumoCarScreen]) source.addListener(onChange)
    onChange()
  }

  async #stop(): Promise<void> {
    const end = this.#end
    this.#end = undefined
    try {
      await end?.()
    } catch (error) {
      const text = 'Drell Lumo car-screen server failed to stop cleanly'
      Logger.named('drell_lumo').warning(text, error, stackOf(error))
    }
  }
}
