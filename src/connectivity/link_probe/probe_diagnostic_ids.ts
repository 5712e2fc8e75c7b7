/*
 * Gives each server a random id that stands for it in reports, and keeps these ids in the
 * preferences as one JSON object keyed by server id. `readId` loads the entries that are still
 * live, returns the known one or adds a new one, and then writes the whole object back.
 */
import { randomBytes } from 'node:crypto'
import * as z from 'zod'
import { clock } from '#common/clock.ts'
import { isoTime } from '#common/iso_time.ts'
import { jsonObject } from '#common/json_records.ts'
import type { Preferences } from '#platform/preferences/preferences.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { probeLogger } from './probe_logger.ts'
import { isWithin, storedJson } from './probe_memory.ts'

const storageKey = 'TarnLumoLinkProbe_diagnosticIds'
const lifetime = 90 * 86_400_000

const DiagnosticId = z.object({ id: z.string(), createdAt: isoTime })
type DiagnosticId = z.infer<typeof DiagnosticId>

/** 32 hexadecimal digits that nobody can guess. */
export const createRandomId = (): string => randomBytes(16).toString('hex')

/** Names servers in what is told of probes, so that nobody can tell which they are. */
export class ProbeDiagnosticIds {
  readonly #preferences: Preferences

  constructor(preferences: Preferences) {
    this.#preferences = preferences
  }

  /** The same for 90 days. */
  async readId(serverId: string): Promise<string> {
    const now = clock.now()
    const ids = this.#readLiveIds(now)
    const known = ids.get(serverId)
    // The entry is returned unchanged, so its age counts from its creation and reading doesn't
    // prolong it.
    if (known) return known.id
    const id = createRandomId()
    // Expired entries were left out on reading, so this write also removes them from the storage.
    await this.#writeIds(ids.set(serverId, { id, createdAt: new Date(now) }))
    return id
  }

  #readLiveIds(now: number): Map<string, DiagnosticId> {
    // Stored data that isn't a JSON object counts as empty, and below a single bad entry is passed
    // over without losing the others.
    const stored = Object.entries(jsonObject.safeParse(storedJson(this.#preferences, storageKey)).data ?? {})
    const ids = new Map<string, DiagnosticId>()
    for (const [serverId, value] of stored) {
      const { data } = DiagnosticId.safeParse(value)
      if (data && isWithin(lifetime, data.createdAt, now)) ids.set(serverId, data)
    }
    return ids
  }

  async #writeIds(ids: ReadonlyMap<string, DiagnosticId>): Promise<void> {
    try {
      await this.#preferences.setText(storageKey, JSON.stringify(Object.fromEntries(ids)))
    } catch (error) {
      // A failed write is only logged, and the caller still gets the new id.
      probeLogger.warning(`the write of the diagnostic ids failed: ${errorNameOf(error)}`)
    }
  }
}
