import { utcNow } from '#common/utc_time.ts'
import { HttpContent } from '#src/connectivity/http/http_content.ts'
import type { ServerRequests } from '#src/connectivity/services/server_requests.ts'
import { ServerAnswerException } from '#src/connectivity/services/server_response.ts'
import {
  type ContinueListeningSession,
  sessionFromJson,
  sessionToJson,
  startOf,
} from './continue_listening_session.ts'

/** The server is too old to know of continued listening. */
export class ContinueListeningUnsupported extends Error {
  override name = 'ContinueListeningUnsupported'
}

export interface ContinueListeningClientOptions {
  readonly requests: Pick<ServerRequests, 'post'>
  /** What this phone is called as a zone. */
  readonly ownZoneId: () => string
  /** Of the bound server. */
  readonly serverId: () => string | undefined
}

/** The server's part: it knows what every zone has last played. */
export class ContinueListeningClient {
  readonly #options: ContinueListeningClientOptions
  /** Servers that aren't asked again. */
  readonly #unsupported = new Set<string>()

  constructor(options: ContinueListeningClientOptions) {
    this.#options = options
  }

  /** What there is to go on with; that may be what this phone has played itself. */
  async select(profileId: string): Promise<ContinueListeningSession | undefined> {
    const zoneId = this.#options.ownZoneId()
    const data = await this.#postIfSupported('select', { profileId, zoneId, offersOwn: true })
    return sessionFromJson((data as { session?: unknown } | null | undefined)?.session)
  }

  /** Tells what this phone plays. */
  async report(profileId: string, session: ContinueListeningSession): Promise<void> {
    await this.#postIfSupported('report', {
      profileId,
      session: sessionToJson(session),
      sentAt: utcNow(),
    })
  }

  /** The user doesn't want to go on with it. */
  async dismiss(profileId: string, session: ContinueListeningSession): Promise<void> {
    await this.#post('dismiss', { profileId, zoneId: session.zoneId, startedAt: startOf(session) })
  }

  async #postIfSupported(call: string, body: object): Promise<unknown> {
    const serverId = this.#options.serverId()
    if (serverId !== undefined && this.#unsupported.has(serverId)) throw new ContinueListeningUnsupported()
    try {
      return await this.#post(call, body)
    } catch (error) {
      if (error instanceof ContinueListeningUnsupported && serverId !== undefined)
        this.#unsupported.add(serverId)
      throw error
    }
  }

  async #post(call: string, body: object): Promise<unknown> {
    try {
      return (await this.#options.requests.post(`/continue_listening/${call}`, HttpContent.fromJson(body)))
        .data
    } catch (error) {
      if (error instanceof ServerAnswerException && error.response.status === 404)
        throw new ContinueListeningUnsupported()
      throw error
    }
  }
}
