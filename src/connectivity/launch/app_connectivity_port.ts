import { MainConnectivityPort } from '#src/connectivity/port/main_connectivity_port.ts'
import { PageStream } from '#src/connectivity/services/page_stream.ts'
import { ServerRequests } from '#src/connectivity/services/server_requests.ts'
import { LateGate } from './late_gate.ts'
import type { RootStarts } from './root_starts.ts'

/** The main thread's port to the connectivity, with the ways to ask the bound server for content. */
export class AppConnectivityPort extends MainConnectivityPort {
  readonly requests: ServerRequests
  readonly pages: PageStream
  readonly #starts: RootStarts

  constructor(starts: RootStarts) {
    super(starts)
    const { open, send } = new LateGate(starts)
    this.#starts = starts
    this.requests = new ServerRequests(() => this.probeNow(), open, send)
    this.pages = new PageStream({
      requests: this.requests,
      keypairOf: keypairId => starts.parts.vault.byId(keypairId),
      serverId: () => this.cacheScope,
    })
  }

  override view(): AppConnectivityPort {
    return new AppConnectivityPort(this.#starts)
  }
}
