import type { Car } from '#common/car.ts'
import { ValueNotifier } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import { oneByOne } from '#common/one_by_one.ts'
import { Logger } from '#src/logging/logger.ts'
import type { DrellLumoServerController } from './drell_lumo_server_controller.ts'

/** The car's screen for test runners. The application offers none; the phone has a page of its own for people. */
export const drellLumoCarScreen = new ValueNotifier<Car | undefined>(undefined)

/** Ends the server for the car's screen whenever what it was started for is another. */
export class DrellLumoCarScreenBinding {
  /** For whoever comes to serve a car's screen, at the port that the settings keep free for it. */
  server: { stop(): Promise<void> } | undefined
  readonly #inTurn = oneByOne()

  constructor({
    publishedSettings,
    recheckCount,
  }: Pick<DrellLumoServerController, 'publishedSettings' | 'recheckCount'>) {
    for (const cause of [publishedSettings, recheckCount, drellLumoCarScreen])
      cause.addListener(this.#onChange)
    this.#onChange()
  }

  readonly #onChange = (): void =>
    unawaited(
      this.#inTurn(() => this.#stop()),
      "ending the server for the car's screen",
    )

  async #stop(): Promise<void> {
    const { server } = this
    this.server = undefined
    try {
      await server?.stop()
    } catch (error) {
      Logger.named('drell_lumo').warning('Drell Lumo car-screen server failed to stop cleanly', error)
    }
  }
}
