/*
 * Turns what a runner finds about the remote link into analytics events and passes them to a
 * `ProbeEventSender`. The constructor starts the runner with `#report` as its callback and asks
 * for a first flush; later ones go through `flushEvents`. Adding and flushing both stop once
 * `#isClosed` is set, and flushing also depends on the bit, which is read anew each time.
 */
import { unawaited } from '#common/failures.ts'
import {
  type AnalyticsProperties,
  type AnalyticsV2Build,
  analyticsV2Event,
  roundDownToHour,
} from '#src/analytics/analytics_event.ts'
import { ProbeEventSender } from '#src/analytics/probe_event_sender.ts'
import { Bits } from '#src/bits/bits.ts'
import { errorNameOf } from '#src/connectivity/error_name.ts'
import { Logger } from '#src/logging/logger.ts'
import { ClientInfo } from '../client_info.ts'
import type { ConnectivityRoot } from './connectivity_root.ts'

const logger = Logger.named('Connectivity.tarnLumoLinkProbe')

/** What one probe of the remote link has found. */
export interface TarnLumoLinkProbeRecord {
  readonly properties: AnalyticsProperties
  readonly serverId: string
  readonly at: Date
}

/** Probes the remote link to the bound server, when it sees reason to. */
export interface TarnLumoLinkProbeRunner {
  start(report: (record: TarnLumoLinkProbeRecord) => Promise<void>): void
  close(): Promise<void>
  /** Stands for the server in the events. */
  readDiagnosticId(serverId: string): Promise<string>
}

/** Whether the remote link is probed at all. */
export const readTarnLumoLinkProbeBit = (): boolean =>
  Bits.get('tarnmobile.connection.tarn_lumo_link_probe.enabled').value === true

/**
 * A function, so that `ClientInfo` is read when an event is built and not when the module loads.
 */
const buildNow = (): AnalyticsV2Build => ({
  displayVersion: ClientInfo.displayVersion,
  machineVersion: ClientInfo.machineVersion,
  branch: ClientInfo.branch,
  platform: 'android',
})

/** Tells the maker what the probes of the remote link find. */
export class TarnLumoLinkProbes {
  readonly #sender: ProbeEventSender
  readonly #runner: TarnLumoLinkProbeRunner | undefined
  /**
   * Holds the promise and not its result, so that overlapping reports share one read. `readDevice`
   * answers a failure with an empty object, which is then kept as well.
   */
  #device: Promise<AnalyticsProperties> | undefined
  #isClosed = false

  constructor({ controller, parts }: ConnectivityRoot, runner?: TarnLumoLinkProbeRunner) {
    // The arrow reads the state whenever the sender calls it, so a later change of `offlineMode`
    // is seen.
    this.#sender = new ProbeEventSender(
      parts.endpoints.analyticsService,
      () => controller.state.connection.offlineMode,
    )
    this.#runner = runner
    runner?.start(record => this.#report(record, runner))
    this.flushEvents()
  }

  readonly flushEvents = (): void => {
    if (!this.#isClosed && readTarnLumoLinkProbeBit())
      unawaited(this.#sender.flush(), 'sending events of probes')
  }

  async close(): Promise<void> {
    // Set before the first await: a report that ends while the runner closes then adds nothing to
    // the sender.
    this.#isClosed = true
    await this.#runner?.close()
    this.#sender.close()
  }

  async #report(
    { properties, serverId, at }: TarnLumoLinkProbeRecord,
    runner: TarnLumoLinkProbeRunner,
  ): Promise<void> {
    // Failures are caught and logged here, so the promise that the runner gets does not reject
    // because of a lost event.
    try {
      this.#device ??= readDevice()
      // Later keys win: the device facts replace entries of the same name in `properties`.
      const event = analyticsV2Event(buildNow(), roundDownToHour(at), {
        ...properties,
        probe_diag_id: await runner.readDiagnosticId(serverId),
        platform: 'android',
        ...(await this.#device),
      })
      // Asked only after the awaits above, since `close` may have been called meanwhile.
      if (!this.#isClosed) await this.#sender.add(event)
    } catch (error) {
      logger.warning(`the event of a tarn-lumo-link probe failed: ${errorNameOf(error)}`)
    }
  }
}

async function readDevice(): Promise<AnalyticsProperties> {
  try {
    // If either read fails, neither fact is reported.
    return { hardware_model: await ClientInfo.hardwareModel(), os_version: await ClientInfo.osVersion() }
  } catch (error) {
    logger.warning(`the phone facts are not known: ${errorNameOf(error)}`)
    return {}
  }
}
