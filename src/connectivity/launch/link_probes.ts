/*
 * Wires a probe runner to the root's controller, preferences and network changes, and turns its
 * findings into analytics events. The runner calls report with a record; report adds an ID, the
 * build and the phone facts, and hands the event to the sender. flushEvents has the sender send
 * what is still stored, at construction and when a caller asks, provided the bit is on. After
 * close, neither gives the sender anything more to do.
 */
import { unawaited } from '#common/failures.ts'
import {
  type AnalyticsProperties,
  type AnalyticsV2Build,
  analyticsV2Event,
  roundDownToHour,
} from '#src/analytics/analytics_event.ts'
import type { TarnLumoLinkProbeRecord } from '#src/connectivity/link_probe/probe_check.ts'
import { ProbeDiagnosticIds } from '#src/connectivity/link_probe/probe_diagnostic_ids.ts'
import { probeLogger } from '#src/connectivity/link_probe/probe_logger.ts'
import { ProbeMemory } from '#src/connectivity/link_probe/probe_memory.ts'
import { TarnLumoLinkProbeRunner } from '#src/connectivity/link_probe/probe_runner.ts'
import { readTarnLumoLinkProbeBit } from '#src/connectivity/link_probe/probe_switches.ts'
import { TarnLumoLinkRelayPassClient } from '#src/connectivity/link_probe/relay_pass_client.ts'
import { TarnLumoLink } from '#src/connectivity/link_probe/tarn_lumo_link.ts'
import type { CloudSend } from '#src/connectivity/services/cloud_calls.ts'
import { ProbeEventSender } from '#src/connectivity/services/probe_event_sender.ts'
import { ClientInfo } from '#src/environment/client_info.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import type { ConnectivityRoot } from './connectivity_root.ts'
import { resumes } from './resumes.ts'

/**
 * A function, so that ClientInfo is read at the time of a report and not when the module loads.
 */
const buildNow = (): AnalyticsV2Build => ({
  displayVersion: ClientInfo.displayVersion,
  machineVersion: ClientInfo.machineVersion,
  branch: ClientInfo.branch,
  platform: 'android',
})

/** Has the remote link probed, and tells the maker what the probes find. */
export class TarnLumoLinkProbes {
  readonly #sender: ProbeEventSender
  readonly #diagnosticIds: ProbeDiagnosticIds
  readonly #runner: TarnLumoLinkProbeRunner
  #device: Promise<AnalyticsProperties> | undefined
  #isClosed = false

  constructor({ controller, parts }: ConnectivityRoot, send: CloudSend) {
    const { endpoints, helloRecord, dependencies } = parts
    this.#sender = new ProbeEventSender(
      endpoints.analyticsService,
      () => controller.state.connection.offlineMode,
    )
    this.#diagnosticIds = new ProbeDiagnosticIds(dependencies.preferences)
    this.#runner = new TarnLumoLinkProbeRunner(
      {
        controller,
        helloRecord,
        memory: new ProbeMemory(dependencies.preferences),
        passClient: new TarnLumoLinkRelayPassClient(send, endpoints.mobileService),
        report: record => unawaited(this.report(record), 'reporting a probe'),
        link: TarnLumoLink,
      },
      { networkChanges: dependencies.network.changes, foreground: resumes },
    )
    this.#runner.start()
    this.flushEvents()
  }

  /**
   * A field, so it can be passed on as a callback and still finds its instance. The bit is asked
   * at the time of the call.
   */
  readonly flushEvents = (): void => {
    if (!this.#isClosed && readTarnLumoLinkProbeBit())
      unawaited(this.#sender.flush(), 'sending events of probes')
  }

  close(): void {
    this.#isClosed = true
    this.#runner.close()
    this.#sender.close()
  }

  /** Never fails. */
  async report({ properties, serverId, at }: TarnLumoLinkProbeRecord): Promise<void> {
    try {
      // Read once and shared by later reports; readDevice never rejects, so at worst an empty set
      // of facts is kept.
      this.#device ??= readDevice()
      // An `at` of 14:47 becomes 14:00. The properties of the probe come first, so the fields
      // after them win when names are equal.
      const event = analyticsV2Event(buildNow(), roundDownToHour(at), {
        ...properties,
        probe_diag_id: await this.#diagnosticIds.readId(serverId),
        platform: 'android',
        ...(await this.#device),
      })
      // close may have come during the awaits above.
      if (!this.#isClosed) await this.#sender.add(event)
    } catch (error) {
      probeLogger.warning(`the event of a tarn-lumo-link probe failed: ${errorNameOf(error)}`)
    }
  }
}

async function readDevice(): Promise<AnalyticsProperties> {
  try {
    // Both facts or neither: if one reading fails, the event goes out without them.
    return { hardware_model: await ClientInfo.hardwareModel(), os_version: await ClientInfo.osVersion() }
  } catch (error) {
    probeLogger.warning(`the phone facts are not known: ${errorNameOf(error)}`)
    return {}
  }
}
