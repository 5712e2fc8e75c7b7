import { clock } from '#common/clock.ts'
import { localDateText } from '#common/date_text.ts'
import type { JsonObject } from '#common/json_records.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { DownloadQualityLevel } from '#src/records/downloads/download_quality_level.ts'

const longestAgeMs = 300_000

export interface DownloadSizeEstimationSources {
  /** Keeps the server's last answer. */
  readonly preferences: { downloadSizeEstimation: JsonObject }
  /** None when no profile has been chosen yet. */
  selectedProfileId(): Promise<string | undefined>
  /** Bytes per second by the names of the levels. */
  fetchEstimation(profileId: string): Promise<Record<string, number>>
}

/** Knows what a second of music takes, as the server estimates it for the library, at most five minutes old. */
export class DownloadSizeEstimationHelper {
  readonly #sources: DownloadSizeEstimationSources

  constructor(sources: DownloadSizeEstimationSources) {
    this.#sources = sources
  }

  /** 0 when it isn't known. */
  async getEstimatedBytesPerSecond(level: DownloadQualityLevel): Promise<number> {
    const estimate = (await this.#getTable())[level]
    return typeof estimate === 'number' ? estimate : 0
  }

  async #getTable(): Promise<JsonObject> {
    const stored = this.#sources.preferences.downloadSizeEstimation
    const age = clock.now() - Date.parse(String(stored['timestamp']))
    if (age >= 0 && age < longestAgeMs + 1000) return stored
    try {
      return (await this.#fetchTable()) ?? stored
    } catch (error) {
      Loggers.download.warning(`error retrieving download size estimation: ${error}`)
      return stored
    }
  }

  async #fetchTable(): Promise<JsonObject | undefined> {
    const profileId = await this.#sources.selectedProfileId()
    if (profileId === undefined) return undefined
    const table = {
      ...(await this.#sources.fetchEstimation(profileId)),
      timestamp: localDateText(new Date(clock.now())),
    }
    this.#sources.preferences.downloadSizeEstimation = table
    return table
  }
}
