import type { CarConnection } from '#src/connectivity/car/car_connection.ts'

export type CarPlayConnectionStatus = 'connected' | 'background' | 'disconnected'

type StatusListener = (before: CarPlayConnectionStatus, status: CarPlayConnectionStatus) => void

/** The application in the car. So far it only tells when there is one. */
export class CarIntegration {
  readonly #connection: CarConnection
  #status: CarPlayConnectionStatus = 'disconnected'

  constructor(connection: CarConnection) {
    this.#connection = connection
  }

  async init(onStatusChange: StatusListener): Promise<void> {
    let isChangeSeen = false
    const report = (isConnected: boolean) => {
      const before = this.#status
      this.#status = isConnected ? 'connected' : 'disconnected'
      if (this.#status !== before) onStatusChange(before, this.#status)
    }
    this.#connection.changes.subscribe(isConnected => {
      isChangeSeen = true
      report(isConnected)
    })
    const isConnected = await this.#connection.isConnected()
    if (!isChangeSeen) report(isConnected)
  }
}
