import { DirectConnection } from '#src/connectivity/direct_connection.ts'
import type { RawResponse } from '#src/connectivity/network/raw_result.ts'
import type { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import { ConnectivityBugReporting } from '#src/connectivity/services/bug_reporting.ts'
import { HttpAnalyticsService } from '#src/connectivity/services/http_analytics_service.ts'
import { HttpBitsService } from '#src/connectivity/services/http_bits_service.ts'
import { ConnectivitySupportUpload } from '#src/connectivity/services/upload_slot.ts'
import type { CloudSource } from '#src/connectivity/signed_calls.ts'
import type { CloudEndpoints } from '#src/environment/cloud_addresses.ts'
import { LateGate } from './late_gate.ts'
import type { RootStarts } from './root_starts.ts'

/** What the main thread asks the maker's services for, besides signing in and finding the server. */
export class CloudServices implements CloudSource {
  readonly cloudEndpoints: CloudEndpoints
  readonly bits: HttpBitsService
  readonly analytics: HttpAnalyticsService
  readonly bugReporting: ConnectivityBugReporting
  readonly supportUpload = new ConnectivitySupportUpload(this)
  readonly #connections: readonly DirectConnection[]
  readonly #gate: LateGate
  #isClosed = false

  constructor(starts: RootStarts) {
    const { endpoints, dependencies } = starts.parts
    const connect = (address: string) =>
      new DirectConnection(address, dependencies.isNative, () => {
        const { session, controller } = starts.current.value
        return { session: session.state, isForcedOffline: controller.state.connection.offlineMode }
      })
    const bits = connect(endpoints.bitsService)
    const analytics = connect(endpoints.analyticsService)
    this.cloudEndpoints = endpoints
    this.bits = new HttpBitsService(bits)
    this.analytics = new HttpAnalyticsService(analytics)
    this.bugReporting = new ConnectivityBugReporting(endpoints.bugReportingService)
    this.#connections = [bits, analytics]
    this.#gate = new LateGate(starts)
  }

  /** A call that the connectivity signs and lets out when it may go. */
  readonly send = async (spec: RequestSpec, signal?: AbortSignal): Promise<RawResponse> => {
    if (this.#isClosed) throw new Error('the cloud services closed')
    return this.#gate.send(spec, signal)
  }

  close(): void {
    this.#isClosed = true
    for (const connection of this.#connections) connection.close()
    this.bugReporting.close()
  }
}
