import { type Logger, stackOf } from '#src/logging/logger.ts'
import { type CarConnection, isOffline } from './connection.ts'

/** Says which of the albums, playlists … have all their tracks on the phone. */
interface OfflineFacts {
  fullyOfflineAmong(ids: readonly string[]): Promise<ReadonlySet<string>>
}

/** Keeps what can be played: all of it while there is a server, and else what is on the phone as a whole. */
export class OfflineGate {
  readonly #downloads: OfflineFacts
  readonly #log: Logger

  constructor(downloads: OfflineFacts, log: Logger) {
    this.#downloads = downloads
    this.#log = log
  }

  async playableItems<Item extends { readonly id: string }>(
    items: readonly Item[],
    connection: CarConnection,
  ): Promise<readonly Item[]> {
    if (!isOffline(connection) || items.length === 0) return items
    const ids = items.map(({ id }) => id)
    const onPhone = await this.#onPhone('list', ids)
    return items.filter(({ id }) => onPhone.has(id))
  }

  async containerPlayable(id: string, connection: CarConnection): Promise<boolean> {
    return !isOffline(connection) || (await this.#onPhone('container', [id])).has(id)
  }

  /** Rather nothing than what might not play. */
  async #onPhone(what: 'list' | 'container', ids: readonly string[]): Promise<ReadonlySet<string>> {
    try {
      return await this.#downloads.fullyOfflineAmong(ids)
    } catch (error) {
      this.#log.warning(`offline ${what} state unavailable`, error, stackOf(error))
      return new Set()
    }
  }
}
