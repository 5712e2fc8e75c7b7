import { clock } from '#common/clock.ts'
import { callApartUntil } from '#platform/threads/call_apart.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { TarnOpenHeadphonesDatabase } from './open_headphones_database.ts'
import { generateReport, loadHeadphonesDatabase } from './open_headphones_repository.ts'

/** Brings databases of headphone presets, and keeps the maker's own for a while. */
export class TarnOpenHeadphonesDatabaseManager {
  /** In milliseconds. */
  readonly #cacheLifetime: number
  #cached: { readonly database: TarnOpenHeadphonesDatabase; readonly expiry: number } | undefined

  constructor({ cacheLifetime }: { cacheLifetime: number }) {
    this.#cacheLifetime = cacheLifetime
  }

  /**
   * What is kept is told apart by no address: every repository but the maker's own bypasses it. `end` says that nobody waits
   * any more; what would be kept is loaded nevertheless.
   */
  async loadDatabase(
    repositoryUrl: string,
    bypassCache: boolean,
    end?: AbortSignal,
  ): Promise<TarnOpenHeadphonesDatabase> {
    if (!bypassCache && this.#cached && this.#cached.expiry > clock.now()) {
      Loggers.dsp.info('Orvel database loading cache hit - returning cached database')
      return this.#cached.database
    }
    Loggers.dsp.info('Orvel database loading cache miss - loading from remote url')
    const start = clock.elapsed()
    const loaded = await callApartUntil(bypassCache ? end : undefined, loadHeadphonesDatabase, repositoryUrl)
    Loggers.dsp.info(generateReport(loaded, clock.elapsed() - start))
    const { database } = loaded
    if (!bypassCache) this.#cached = { database, expiry: clock.now() + this.#cacheLifetime }
    return database
  }
}
