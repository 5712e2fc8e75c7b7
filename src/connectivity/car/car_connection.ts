/*
 * Keeps the last known state of the car connection from two sources: answers to a direct question,
 * and changes that the phone reports by itself. `isConnected` falls back on that state, while
 * subscribers of `changes` hear only the reports.
 */
import { defer, type Observable, Subject } from 'rxjs'
import { carChannels } from '#platform/car/car_channels.ts'
import { MethodChannel } from '#platform/channels/method_channel.ts'
import { phone } from '#platform/phone.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { askPhone } from './ask_phone.ts'

/** Whether the phone is connected to a car. */
export class CarConnection {
  readonly #channel = new MethodChannel(carChannels.connection, phone.messenger)
  readonly #changes = new Subject<boolean>()
  #isListening = false
  /** What the phone said last; it stands in when the phone can't say. */
  #lastKnown = false

  /**
   * The handler is set at the first subscription and stays when subscribers leave; before that,
   * reports don't update the last known state.
   */
  readonly changes: Observable<boolean> = defer(() => {
    if (!this.#isListening) this.#channel.setHandler((method, argument) => this.#hear(method, argument))
    this.#isListening = true
    return this.#changes
  })

  /** May never answer. */
  async isConnected(): Promise<boolean> {
    // An answer of false replaces an earlier true, as `??` passes over only a missing one.
    this.#lastKnown = (await askPhone(this.#channel, 'isCarConnected', 'car connection')) ?? this.#lastKnown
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
