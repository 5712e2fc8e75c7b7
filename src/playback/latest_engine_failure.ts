import type { PlaybackFailure } from '#src/engine/engine_types.ts'
import { EngineFailure } from '#src/transport/transport_errors.ts'

/** What the engine said last about a request that failed, until somebody reports the failure. */
export class LatestEngineFailure {
  #kept: { readonly requestId: number; readonly failure: EngineFailure } | undefined

  keep({ requestId, debugInfo, url }: PlaybackFailure): void {
    this.#kept = { requestId, failure: EngineFailure.fromDebugInfo(debugInfo, url) }
  }

  /** Whatever is kept of another request is out of date and goes, too. */
  takeFor(requestId: number | undefined): EngineFailure | undefined {
    if (requestId === undefined) return undefined
    const kept = this.#kept
    this.#kept = undefined
    return kept?.requestId === requestId ? kept.failure : undefined
  }
}
