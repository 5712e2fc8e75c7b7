/*
 * Builds the properties that second-version events share, from two identifiers fixed at
 * construction, the client's build data and a time given per call.
 */
import { ClientInfo } from '#src/environment/client_info.ts'
import type { AnalyticsProperties } from './analytics_event.ts'

/** What every event of the second version says of who sends it. */
export class LumoV2Envelope {
  readonly #userId: string
  /** The bound server. */
  readonly #brokerId: string

  constructor(userId: string, brokerId: string) {
    this.#userId = userId
    this.#brokerId = brokerId
  }

  /**
   * The time comes from the caller, so one envelope can serve events of different moments.
   */
  propertiesAt(time: Date): AnalyticsProperties {
    return {
      analytics_version: 1,
      schema_version: 1,
      surface: 'lumo',
      user_id: this.#userId,
      zazido_id: this.#brokerId,
      platform: 'android',
      device_platform: 'android',
      app_version: ClientInfo.displayVersion,
      app_build: ClientInfo.machineVersion,
      app_channel: ClientInfo.branch,
      client_timestamp: time,
    }
  }
}
