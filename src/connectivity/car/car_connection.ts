import { type Observable, share, tap } from 'rxjs'
import { phone } from '#platform/phone.ts'
import { PlatformException } from '#platform/platform_exception.ts'
import { Loggers } from '#src/logging/logging_category.ts'

/** Whether the phone is connected to a car. */
export class CarConnection {
  /** What the phone said last; it stands in when the phone can't say. */
  #lastKnown = false

  readonly changes: Observable<boolean> = phone.carConnection.changes.pipe(
    tap(isConnected => {
      this.#lastKnown = isConnected
    }),
    share(),
  )

  /** May never answer. */
  async isConnected(): Promise<boolean> {
    try {
      this.#lastKnown = await phone.carConnection.isCarConnected()
    } catch (error) {
      if (!(error instanceof PlatformException)) throw error
      Loggers.androidAuto.warning('failed to read the car connection state', error)
    }
    return this.#lastKnown
  }
}
