import { LoggingCategory } from '#src/logging/logging_category.ts'
import type { CarConnection } from '../connection.ts'
import type { MediaSummary } from '../domain.ts'
import type { DownloadsSource } from './facades.ts'

/** Whether nothing but downloads can be played. A start that takes its time is trusted to find the server. */
export const isOffline = (connection: CarConnection): boolean =>
  connection === 'connecting' || connection === 'chosenOffline'

/** Keeps what can be played: all of it while there is a server, and else what is on the phone as a whole. */
export class OfflineGate {
  readonly #downloads: DownloadsSource

  constructor(downloads: DownloadsSource) {
    this.#downloads = downloads
  }

  async playableItems(
    summaries: readonly MediaSummary[],
    connection: CarConnection,
  ): Promise<readonly MediaSummary[]> {
    if (!isOffline(connection) || summaries.length === 0) return summaries
    const onPhone = await this.#onPhone(summaries.map(({ id }) => id))
    return summaries.filter(({ id }) => onPhone.has(id))
  }

  async containerPlayable(id: string, connection: CarConnection): Promise<boolean> {
    return !isOffline(connection) || (await this.#onPhone([id])).has(id)
  }

  /** Rather nothing than what might not play. */
  async #onPhone(ids: readonly string[]): Promise<ReadonlySet<string>> {
    try {
      return await this.#downloads.fullyOfflineAmong(ids)
    } catch (error) {
      LoggingCategory.androidAuto.child('repository.browse').warning('offline state unavailable', error)
      return new Set()
    }
  }
}
