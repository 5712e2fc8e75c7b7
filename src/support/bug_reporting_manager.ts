/*
 * Stores a report before trying to send it, so that a refused upload or a closed app doesn't lose
 * it. A new report, a network that comes back and a resumed app all start the same flush, which
 * goes through what is stored and removes what the service took. The store is shared with the rest
 * of the core and can close while an upload is under way, so the flush asks about that again after
 * each wait.
 */
import { unawaited } from '#common/failures.ts'
import type { LifecycleState } from '#platform/lifecycle/lifecycle.ts'
import type { Store } from '#platform/object_store/store.ts'
import type { CloudServices } from '#src/connectivity/launch/cloud_services.ts'
import type { MainConnectivityPort } from '#src/connectivity/port/main_connectivity_port.ts'
import { BugReportEntity, type ReportType } from '#src/database/bug_report_entity.ts'
import { environmentValue } from '#src/environment/env_config.ts'
import type { CoreDisposer } from '#src/logging/core_disposer.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { bugReportPayloadOf } from './bug_report_payload.ts'

interface ReportingCore {
  readonly store: Store
  readonly connectivity: MainConnectivityPort
  readonly connectivityAppStart: { readonly cloudServices: Pick<CloudServices, 'bugReporting'> }
  readonly disposer: CoreDisposer
}

/**
 * The order counts: stored bugs are sent before performance data.
 */
const paths: readonly [ReportType, string][] = [
  ['bug', '/api/bugs'],
  ['performance', '/api/performance'],
]

/** Sends the reports of developers and testers to the maker. Until one is taken there, it is stored. */
export class BugReportingManager {
  readonly #core: ReportingCore
  /** Otherwise nothing is reported. */
  readonly isEnabled = environmentValue('BUG_REPORTING_TOKEN') !== undefined

  constructor(core: ReportingCore) {
    this.#core = core
    // The disposer ends this subscription together with the core.
    core.disposer.subscription(
      core.connectivity.networkChanges.subscribe(type => {
        if (type !== 'none') this.#startFlush()
      }),
    )
  }

  notifyDidChangeAppLifecycleState(state: LifecycleState): void {
    // Put off until the code that announced the state has run to its end.
    if (state === 'resumed') queueMicrotask(() => this.#startFlush())
  }

  reportBug(time: Date, message: string, recentLogs: string): Promise<void> {
    return this.#report('bug', time, message, recentLogs)
  }

  /** `data`: a table of what was measured. */
  reportPerformanceData(time: Date, message: string, data: string): Promise<void> {
    return this.#report('performance', time, message, data)
  }

  async #report(type: ReportType, time: Date, message: string, text: string): Promise<void> {
    if (!this.isEnabled) return
    // The payload is made now, so it describes the connection at the time of the report and not at
    // the time of a later upload.
    const payload = await bugReportPayloadOf(this.#core.connectivity, message, text, time)
    Loggers.dbOperation.fine('Storing bug report')
    this.#core.store.box(BugReportEntity).put(new BugReportEntity({ payload, type }))
    this.#startFlush()
  }

  #startFlush(): void {
    unawaited(this.#flush(), 'sending reports')
  }

  async #flush(): Promise<void> {
    const { store, connectivityAppStart } = this.#core
    if (store.isClosed) return
    const box = store.box(BugReportEntity)
    // A snapshot: a report stored during the uploads is left to the flush that its own `#report`
    // starts.
    const reports = box.getAll()
    for (const [wanted, path] of paths) {
      // An entry without a type counts as a bug, one without a payload is sent as an empty object.
      for (const { id, type = 'bug', payload = {} } of reports) {
        if (type !== wanted) continue
        const isTaken = await connectivityAppStart.cloudServices.bugReporting.upload(path, payload)
        // Meanwhile the `Core` may have ended.
        if (store.isClosed) return
        // A refused report stays for the next flush, and the loop goes on with the others.
        if (isTaken) box.remove(id)
      }
    }
  }
}
