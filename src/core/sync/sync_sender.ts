import { clock } from '#common/clock.ts'
import { HttpContent } from '#src/connectivity/http/http_content.ts'
import { ServerUnreachableException } from '#src/connectivity/network/gate_exceptions.ts'
import type { ServerRequests } from '#src/connectivity/services/server_requests.ts'
import type { ServerResponse } from '#src/connectivity/services/server_response.ts'
import { Loggers } from '#src/logging/logging_category.ts'

const shortLimit = 30_000
const longLimit = 240_000

/** Sends synchronisations, and gives the server the time that they take it. */
export class SyncSender {
  /** The short limit has cut off an answer, and none has come within it since. */
  #longLimitHeld = false

  get longLimitHeld(): boolean {
    return this.#longLimitHeld
  }

  /** The whole library, and the rest of an answer in pieces, may always take long. */
  async post(
    requests: Pick<ServerRequests, 'post'>,
    request: { readonly token: string | null },
    { continuesPartialSync }: { continuesPartialSync: boolean },
  ): Promise<ServerResponse> {
    const hasToken = request.token !== null
    const isShort = hasToken && !continuesPartialSync && !this.#longLimitHeld
    const timeout = isShort ? shortLimit : longLimit
    Loggers.syncManager.fine(
      `/sync limit ${timeout / 1000} s (token: ${hasToken}, continuesPartialSync: ${continuesPartialSync}, longLimitHeld: ${this.#longLimitHeld})`,
    )
    const start = clock.elapsed()
    try {
      const answer = await requests.post('/sync', HttpContent.fromJson(request), { timeout })
      if (clock.elapsed() - start < shortLimit) this.#longLimitHeld = false
      return answer
    } catch (error) {
      if (isShort && error instanceof ServerUnreachableException && clock.elapsed() - start >= timeout)
        this.#longLimitHeld = true
      throw error
    }
  }
}
