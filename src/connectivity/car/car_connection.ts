import { defer, type Observable, Subject } from 'rxjs'
import { carChannels } from '#platform/car/car_channels.ts'
import { MethodChannel, MissingPluginException } from '#platform/channels/method_channel.ts'
import { phone } from '#platform/phone.ts'
import { PlatformException } from '#platform/platform_exception.ts'
import { Loggers } from '#src/logging/logging_category.ts'

/** Whether the phone is connected to a car. */
export class CarConnection {
  readonly #channel = new MethodChannel(carChannels.connection, phone.messenger)
  readonly #changes = new Subject<boolean>()
  #isListening = false
  /** What the phone said last; it stands in when the phone can't say. */
  #lastKnown = false

  readonly changes: Observable<boolean> = defer(() => {
    if (!this.#isListening) this.#channel.setHandler((method, argument) => this.#hear(method, argument))
    this.#isListening = true
    return this.#changes
  })

  /** May never answer. */
  async isConnected(): Promise<boolean> {
    try {
      const answer = await this.#channel.invoke('isCarConnected')
      if (typeof answer === 'boolean') this.#lastKnown = answer
      else Loggers.androidAuto.warning(`car connection query answered ${typeof answer}, expected bool`)
    } catch (error) {
      if (error instanceof MissingPluginException)
        Loggers.androidAuto.fine('car connection channel is unimplemented on this platform')
      else if (error instanceof PlatformException)
        Loggers.androidAuto.warning('failed to read the car connection state', error)
      else throw error
    }
    return this.#lastKnown
  }

  #hear(method: string, argument: unknown): void {
    if (method !== 'carConnectionChanged')
      Loggers.androidAuto.warning(`unexpected car connection channel call: ${method}`)
    else if (typeof argument !== 'boolean')
      Loggers.androidAuto.warning(`car connection change carried ${typeof argument}, expected bool`)
    else {
      this.#lastKnown = argument
      this.#changes.next(argument)
    }
  }
}
