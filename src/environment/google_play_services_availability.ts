import { phone } from '#platform/phone.ts'

/** Whether the phone has its maker's play services: asked once, at start-up. */
export class GooglePlayServicesAvailability {
  static readonly instance = new GooglePlayServicesAvailability()

  #isAvailable: boolean | undefined

  get isInitialized(): boolean {
    return this.#isAvailable !== undefined
  }

  async initialize(): Promise<void> {
    this.#isAvailable ??= await phone.device.hasPlayServices()
  }

  get isAvailable(): boolean {
    if (this.#isAvailable === undefined) throw new Error('GooglePlayServicesAvailability not initialized')
    return this.#isAvailable
  }
}
