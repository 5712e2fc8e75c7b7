import type { Car } from '#common/car.ts'
import { ValueNotifier } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import { oneByOne } from '#common/one_by_one.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'
import type { DrellLumoServerController } from './drell_lumo_server_controller.ts'
import { type DrellLumoServerSettings, hosts } from './drell_lumo_settings.ts'
import { DrellLumoCar } from './mounts/drell_lumo_car.ts'
import { DrellLumoServer } from './server/drell_lumo_server.ts'

const logger = Logger.named('drell_lumo')

/** Serves the car's screen at a port of its own while the phone's is served, and goes by the same settings. */
export class DrellLumoCarScreenBinding {
  /** Where it listens, if it does. */
  readonly port = new ValueNotifier<number | undefined>(undefined)
  readonly #car: Car
  readonly #inTurn = oneByOne()
  #served: { settings: DrellLumoServerSettings; server: DrellLumoServer } | undefined

  constructor(
    car: Car,
    {
      publishedSettings,
      recheckCount,
    }: Pick<DrellLumoServerController, 'publishedSettings' | 'recheckCount'>,
  ) {
    this.#car = car
    const onChange = () => {
      const settings = publishedSettings.value
      unawaited(
        this.#inTurn(() => this.#goBy(settings)),
        "serving the car's screen",
      )
    }
    publishedSettings.addListener(onChange)
    recheckCount.addListener(onChange)
    onChange()
  }

  async #goBy(wanted: DrellLumoServerSettings | undefined): Promise<void> {
    const { settings, server } = this.#served ?? {}
    if (wanted?.equals(settings) && (await server?.acceptsConnections())) return
    this.#served = undefined
    this.port.value = undefined
    await server?.stop()
    if (wanted) await this.#start(wanted)
  }

  async #start(settings: DrellLumoServerSettings): Promise<void> {
    const { token, bind, carPort } = settings
    const server = new DrellLumoServer({ token, mounts: [new DrellLumoCar(this.#car)] })
    try {
      await server.start(carPort, hosts[bind])
    } catch (error) {
      logger.severe('Drell Lumo car-screen server failed to start', error, stackOf(error))
      return
    }
    this.#served = { settings, server }
    this.port.value = server.address?.port
  }
}
